#pragma once

#include "store/list/card_deck.h"
#include "store/list/listing_numbers.h"
#include "store/records/step_order.h"

#include <QList>
#include <QObject>
#include <QStringList>

#include <functional>

/// What tools and services have done to the cards since the program's start, so that it can be taken back as a whole,
/// the newest first. GUI thread only.
class CardHistory : public QObject {
    Q_OBJECT

public:
    explicit CardHistory(CardDeck& deck, QObject* parent = nullptr);

    using Tool = std::function<void(Card&)>;

    /// Uses a tool on each of the cards. `what` tells it, "%1" stands for the cards: "Title replaced in %1."
    void change(const QList<Card*>& cards, const QString& what, const Tool& tool);

    /// The same for texts of a service. Their step has its number from when they were asked for: what is done until
    /// they come is newer.
    int expect_texts() { return expected_texts_ = order_.next(); }
    void take_texts(int number, Card& card, const QString& what, const Tool& tool);

    void remove(const QList<Card*>& cards);
    void note_import(const QList<Card*>& cards);  ///< which it has just brought into the list

    void note_by_hand() { order_.note_by_hand(); }  ///< what the cards themselves don't tell: a new one

    bool can_undo() const { return newest_step() >= 0; }

    /// What Ctrl+Z would take back although something was done by hand since. The user hears of it, and presses again.
    /// Null: there is nothing to ask.
    QString ask_first();

    /// Takes back what was told last, or nothing. Puts back only what is still as the tool has left it. Cards in a run
    /// wait for another undo.
    void undo();

signals:
    void done(const QString& what);  ///< and can be taken back; empty: there is nothing any more
    void told(const QString& outcome, const QString& next);     ///< and what another undo would take back, if anything
    void renumbered(const QString& said, const QString& next);  ///< the same once more: a listing has another number

private:
    struct Changed {
        QString id;
        CardRecord before;  ///< a new card had nothing
        CardRecord after;
        bool went_online = false;     ///< since, with what the tool has made of it
        bool has_new_design = false;  ///< it was uploaded since, as another design than it had
    };
    struct Step {
        enum Kind { Change, Removal, Import };

        Kind kind;
        int number;
        ListingMessage what;
        QList<Changed> cards = {};
        QStringList removed = {};
        QStringList queued = {};  ///< of these: they waited for their turn
    };

    void use(const Tool& tool, const QList<Card*>& cards, const QString& what, int number);
    void add(const Step& step);
    void note_stayed(const QStringList& ids);
    void tell_done(const ListingMessage& what);
    void tell_outcome(const ListingMessage& outcome, const ListingMessage& next);
    ListingMessage find_next();
    qsizetype newest_step() const;
    bool is_removed(const QString& id) const;
    bool can_take_back(const Step& step) const;
    ListingMessage take_back_change(Step& step);
    ListingMessage take_back_removal(const Step& step);
    ListingMessage take_back_import(const Step& step);
    void note_sent(const Card& card, const CardRecord& sent);

    CardDeck& deck_;
    QList<Step> steps_;
    StepOrder order_;
    ListingMessage said_;     ///< last
    ListingMessage next_;     ///< named beside it, or asked about since
    int expected_texts_ = 0;  ///< the latest step that awaits some; 0: the user knows
    bool uses_tool_ = false;
};
