#pragma once

#include "store/list/card_deck.h"
#include "store/list/listing_numbers.h"
#include "store/records/step_order.h"

#include <QList>
#include <QObject>
#include <QStringList>

#include <functional>

/// Undo history of the latest bulk actions, imports, deletions and texts from online services. Steps are undone newest
/// first. GUI thread only.
class CardHistory : public QObject {
    Q_OBJECT

public:
    explicit CardHistory(CardDeck& deck, QObject* parent = nullptr);

    using Edit = std::function<void(Card&)>;

    /// Applies an edit to the cards still in the list. "%1" in the description stands for them: "Title replaced in %1."
    void apply(const QList<Card*>& cards, const QString& description, const Edit& edit);

    /// Reserves the number of an undo step for texts that are being requested from an online service. Whatever the user
    /// does before the texts arrive then counts as newer.
    int reserve_text_step() { return pending_text_step_ = order_.next(); }
    /// Applies an edit that fills in texts from an online service. `number` is the result of reserve_text_step().
    void apply_texts(int number, Card& card, const QString& description, const Edit& edit);

    void remove(const QList<Card*>& cards);
    void record_import(const QList<Card*>& cards);  ///< call this after adding the cards

    /// Call this when the user has added a card by hand, so that take_undo_confirmation() takes that into account.
    /// Manual edits of existing cards are recorded automatically.
    void record_manual_edit() { order_.record_manual_edit(); }

    bool can_undo() const { return newest_step() >= 0; }

    /// Call this before undo() when the user presses Ctrl+Z. If, since the newest step, the user has edited something
    /// by hand or requested texts that haven't arrived yet, returns that step's description: the user must then confirm
    /// the undo by pressing Ctrl+Z again. Otherwise returns null. Each edit or request is reported only once, so the
    /// call for the second Ctrl+Z returns null.
    QString take_undo_confirmation();

    /// Undoes the newest step, but keeps values that have since been changed again. Skips changes to cards that are in
    /// a run: they stay in the step, so that they can be undone later.
    void undo();

signals:
    void undo_available(const QString& description);  ///< describes the newest step; empty if nothing can be undone
    /// Emitted after an undo, and if the newest step is a deletion that failed for all of its cards. `outcome` is the
    /// message for the user. `next` describes the step that another undo would revert; it is empty if there is none.
    void message_ready(const QString& outcome, const QString& next);
    /// Emitted when the latest message must be updated, because a listing that it names has a new number. `message` is
    /// the new text; `next` is the new description of the next step to undo, or empty if the message doesn't mention
    /// one.
    void message_changed(const QString& message, const QString& next);

private:
    struct ChangedCard {
        QString id;
        CardRecord before;  ///< empty for an imported card
        CardRecord after;
        bool was_uploaded = false;    ///< whether the card was uploaded with values that this step had changed
        bool has_new_design = false;  ///< whether the card was uploaded as a different design after this step
    };
    struct Step {
        enum Kind { Change, Removal, Import };

        Kind kind;
        int number;
        ListingMessage description;
        QList<ChangedCard> cards = {};
        QStringList removed = {};
        QStringList queued = {};  ///< IDs of the removed cards that were in the queue
    };

    void apply_edit(const Edit& edit, const QList<Card*>& cards, const QString& description, int number);
    void add(const Step& step);
    void on_removal_failed(const QStringList& ids);
    void announce_undo(const ListingMessage& description);
    void announce_outcome(const ListingMessage& outcome, const ListingMessage& next);
    ListingMessage advance_to_next_step();
    qsizetype newest_step() const;
    bool is_removed(const QString& id) const;
    bool can_undo_step(const Step& step) const;
    ListingMessage undo_change(Step& step);
    ListingMessage undo_removal(const Step& step);
    ListingMessage undo_import(const Step& step);
    void record_submission(const Card& card, const CardRecord& sent);

    CardDeck& deck_;
    QList<Step> steps_;
    StepOrder order_;
    ListingMessage message_;  ///< latest message about a change or an undo
    ListingMessage next_;  ///< description of the next step to undo if the latest message mentions it; otherwise empty
    /// Number of the undo step that is reserved for the texts last requested from an online service.
    /// take_undo_confirmation() resets it to 0, so that it reports a request at most once.
    int pending_text_step_ = 0;
    bool is_applying_ = false;
};
