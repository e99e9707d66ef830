#pragma once

#include "store/database/store_changes.h"
#include "store/list/card.h"
#include "store/list/resubmission_finder.h"

#include <QHash>
#include <QList>
#include <QObject>
#include <QTimer>

#include <functional>
#include <map>
#include <memory>

class CardSaver;
struct StoreReplacement;

/// The list of cards. It creates, numbers, duplicates and removes them, passes the templates to them, and saves their
/// changes.
class CardDeck : public QObject {
    Q_OBJECT

public:
    CardDeck(const QSettings& settings, CardSaver& saver, QObject* parent = nullptr);
    ~CardDeck() override;

    const QList<Card*>& cards() const { return cards_; }
    QList<Card*> selected_cards() const;
    const SharedTemplateList& templates() const { return templates_; }
    qsizetype count_with_template(const QString& template_id) const;
    bool has_card(const QString& id) const { return by_id_.contains(id); }
    Card* card(const QString& id) const { return by_id_.value(id); }  ///< null if the card isn't in the list
    ResubmissionFinder& resubmission_finder() { return resubmission_finder_; }
    const ResubmissionFinder& resubmission_finder() const { return resubmission_finder_; }

    /// Inserts new cards, and saves them in one transaction. Emits cards_added() once. Position -1 appends the cards.
    QList<Card*> add_new_cards(qsizetype position, const QList<CardRecord>& records);
    /// Inserts new cards like add_new_cards(), but leaves it to the caller to save() them.
    QList<Card*> add_unsaved_cards(qsizetype position, const QList<CardRecord>& records);

    /// Saves all of the cards or none. Calls `on_done` with an empty string on success, or with the reason for the
    /// failure.
    void save(const QList<Card*>& cards, const std::function<void(const QString& problem)>& on_done = {});
    Card* duplicate(const Card& source);  ///< inserts the copy below its source

    /// Appends cards that were loaded from the store. Call renumber() after the last batch.
    void append_stored_cards(const QList<StoredCard>& cards);
    void renumber();

    /// Removes cards from the list and the store. Cards that the store can't delete return to their previous positions.
    /// For cards in a run, only emits running_card_deletion_requested(): if the run may have submitted them, they stay.
    void remove(const QList<Card*>& cards);

    /// Restores removed cards at their previous positions. Cards that are still in a run haven't been removed yet: for
    /// them, only running_card_deletion_cancelled() is emitted.
    void restore(const QStringList& ids);
    void report_not_removed(const QStringList& ids);  ///< emits removal_failed() for cards that stay in the list
    void unload();  ///< removes all cards from the list, but not from the store; discards unsaved changes

    void set_templates(SharedTemplateList templates);

    /// Records that a run is about to submit the listing, so that closing without saving keeps the content and design
    /// in `sent`. Keeps a copy of `guard` until the write has succeeded or failed, so that the run can wait for that
    /// before it submits the listing.
    void record_submission_start(const Card& card, const CardRecord& sent, const std::shared_ptr<const void>& guard);
    /// Records the outcome of a run. If `may_be_online` is true, closing without saving keeps the listing as submitted
    /// (`sent`), with the card's current status. Otherwise, the run has changed nothing on the marketplace, so this
    /// discards what record_submission_start() has recorded. Keeps a copy of `guard` until the write has ended.
    void record_run_outcome(const Card& card, const CardRecord& sent, bool may_be_online,
                            const std::shared_ptr<const void>& guard = {});

    void apply_typed_design_ids();  ///< applies Design IDs that the user has typed but not confirmed yet

signals:
    void cards_added(qsizetype position, qsizetype count);
    void running_card_deletion_requested(Card* card);
    void running_card_deletion_cancelled(Card* card);
    void cards_removed(const QList<Card*>& cards);
    void removal_failed(const QStringList& ids);
    void unloaded();
    void card_submitted(const Card* card, const CardRecord& sent);  ///< a run may have created or changed the design
    void card_changed(Card* card, Card::Changes what);
    /// The list has changed, or the selection, expanded state or design of a card. Emitted at most once in each
    /// iteration of the event loop.
    void changed();

private:
    /// A removed card, and the card that was above it in the list.
    struct RemovedCard {
        Card* card;
        const Card* previous;
    };

    void merge_store_replacement(const StoreReplacement& store);
    void insert(qsizetype position, const QList<Card*>& cards);
    void attach(Card& card);
    void detach(const QList<Card*>& cards);
    QList<Card*> put_back(const QStringList& ids);
    QList<RemovedCard> take_removed(const QStringList& ids);
    void insert_removed(const QList<RemovedCard>& restored);
    void on_card_changed(Card& card, Card::Changes what);
    QString create_id();

    const QSettings& settings_;
    CardSaver& saver_;
    SharedTemplateList templates_;
    QList<Card*> cards_;
    QHash<QString, Card*> by_id_;
    ResubmissionFinder resubmission_finder_;
    std::map<QString, RemovedCard> removed_;  ///< by card ID; kept so that these cards can return to the list
    qint64 last_id_ = 0;
    QTimer change_timer_;
};
