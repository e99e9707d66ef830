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
struct ReplacedStore;

/// All cards in their order. It makes, numbers, duplicates and removes them, hands them the templates and keeps the
/// store in step. Everything that works on many cards works on this.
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
    Card* card(const QString& id) const { return by_id_.value(id); }  ///< null: it is not in the list
    EarlierListings& earlier_listings() { return earlier_listings_; }
    const EarlierListings& earlier_listings() const { return earlier_listings_; }

    /// New cards, hundreds in one go: one transaction, one change of the list. -1: at the end.
    QList<Card*> add_new_cards(qsizetype position, const QList<CardRecord>& records);
    QList<Card*> add_unsaved_cards(qsizetype position, const QList<CardRecord>& records);  ///< save() them soon

    /// All of them or none. `done` hears when they are safe, or why they aren't.
    void save(const QList<Card*>& cards, const std::function<void(const QString& problem)>& done = {});
    Card* duplicate(const Card& source);  ///< right below its source

    /// Cards that the store holds already; others may arrive later. Renumber when all are there.
    void append_stored_cards(const QList<StoredCard>& cards);
    void renumber();

    /// They leave the list at once, but for those that are in a run: whoever hears of these removes them when it has
    /// reported. Cards that the store cannot delete come back to their places.
    void remove(const QList<Card*>& cards);

    /// Removed cards, at their places again, and as they were. Those that are still in their run may stay.
    void bring_back(const QStringList& ids);
    void tell_stays(const QStringList& ids);  ///< removed cards that could not go, whatever the reason
    void let_go();                            ///< of all cards; the store keeps them

    void set_templates(SharedTemplateList templates);

    /// The last click of a run comes next: from now on the listing may be online as `sent` says, which knows its
    /// design, too. `hold` is kept until that is known even after a power cut.
    void begin_submission(const Card& card, const CardRecord& sent, const std::shared_ptr<const void>& hold);
    /// The card's outcome tells what became of it. Otherwise the run has changed nothing on the marketplace.
    void end_run(const Card& card, const CardRecord& sent, bool may_be_online,
                 const std::shared_ptr<const void>& hold = {});

    void apply_typed_design_ids();  ///< those that nobody has confirmed yet

signals:
    void cards_added(qsizetype position, qsizetype count);
    void running_card_unwanted(Card* card);
    void running_card_wanted(Card* card);  ///< after all
    void cards_removed(const QList<Card*>& cards);
    void removal_failed(const QStringList& ids);
    void all_let_go();
    void card_sent(const Card* card, const CardRecord& sent);  ///< which is or may be online now
    void card_changed(Card* card, Card::Changes what);
    void changed();  ///< cards, their selection, opening or design; once for all changes of one turn of the event loop

private:
    /// A card that has left, and the one that stood before it.
    struct Gone {
        Card* card;
        const Card* neighbour;
    };

    void join_with(const ReplacedStore& store);
    void insert(qsizetype position, const QList<Card*>& cards);
    void take_in(Card& card);
    void take_out(const QList<Card*>& cards);
    QList<Card*> put_back(const QStringList& ids);
    QList<Gone> take_gone(const QStringList& ids);
    void put_in_place(const QList<Gone>& returning);
    void on_card_changed(Card& card, Card::Changes what);
    QString unused_id();

    const QSettings& settings_;
    CardSaver& saver_;
    SharedTemplateList templates_;
    QList<Card*> cards_;
    QHash<QString, Card*> by_id_;
    EarlierListings earlier_listings_;
    std::map<QString, Gone> gone_;  ///< they may come back until the program ends
    qint64 last_id_ = 0;
    QTimer change_timer_;
};
