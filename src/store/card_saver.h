#pragma once

#include "store/card_store.h"

#include <QObject>
#include <QTimer>

#include <map>

/// Gathers the records that cards announce and writes them together, so that a hundred changes at once are one
/// transaction. What could not be written stays announced and goes along with the next save that works.
class CardSaver : public QObject {
    Q_OBJECT

public:
    explicit CardSaver(DatabaseManager& store, QObject* parent = nullptr);

    void announce(const QString& card_id, int card_number, const CardRecord& record);
    void forget(const QString& card_id);  ///< drops what is announced of a card that leaves the list
    bool flush();                         ///< writes now; false when it failed
    void close();                         ///< writes what is announced, then closes the store

signals:
    void failed(const QString& reason);

private:
    DatabaseManager& store_;
    std::map<QString, StoredCard> announced_;
    QTimer timer_;
};
