#pragma once

#include "store/card.h"
#include "store/card_store.h"

#include <QList>
#include <QObject>
#include <QSet>
#include <QTimer>

class CardSaver;

/// All cards in their order. It makes, numbers, duplicates and removes them, hands them the templates and keeps the
/// store in step. Everything that works on many cards works on this.
class CardDeck : public QObject {
    Q_OBJECT

public:
    CardDeck(const QSettings& settings, CardSaver& saver, QObject* parent = nullptr);
    ~CardDeck() override;

    const QList<Card*>& cards() const { return cards_; }
    QList<Card*> selected_cards() const;
    bool has_card(const QString& id) const { return ids_.contains(id); }

    /// New cards, hundreds in one go: one transaction, one change of the list. -1: at the end.
    QList<Card*> add_new_cards(qsizetype position, const QList<CardRecord>& records);
    QList<Card*> add_unsaved_cards(qsizetype position, const QList<CardRecord>& records);  ///< save() them soon
    void save(const QList<Card*>& cards);
    Card* duplicate(const Card& source);  ///< right below its source

    /// Cards that the store holds already; others may arrive later. Renumber when all are there.
    void append_stored_cards(const QList<StoredCard>& cards);
    void renumber();

    /// Deletes them, but for those that are in a run: whoever hears of these removes them when it has reported. false:
    /// the store could not delete the others, and they stay.
    bool remove(const QList<Card*>& cards);
    void let_go();  ///< of all cards; the store keeps them

    void set_templates(SharedTemplateList templates);

    /// What must outlive a power cut in the next second. `hold` is kept while a locked store keeps it waiting.
    void save_at_once(Card& card, const std::shared_ptr<const void>& hold = {});
    int save_all(std::chrono::milliseconds patience = patience::LONG);  ///< gives how many could not be written

signals:
    void cards_added(qsizetype position, qsizetype count);
    void running_card_unwanted(Card* card);
    void cards_removed(const QList<Card*>& cards);
    void card_changed(Card* card, Card::Changes what);
    void changed();  ///< cards, their selection or opening; once for all changes of one turn of the event loop

private:
    void insert(qsizetype position, const QList<Card*>& cards);
    void take_out(const QList<Card*>& wanted);
    QList<Card*> worth_storing(QList<Card*> cards) const;
    void on_card_changed(Card& card, Card::Changes what);
    QString unused_id();

    const QSettings& settings_;
    CardSaver& saver_;
    SharedTemplateList templates_;
    QList<Card*> cards_;
    QSet<QString> ids_;
    qint64 last_id_ = 0;
    QTimer change_timer_;
};
