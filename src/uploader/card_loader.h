#pragma once

#include "store/card_store.h"

#include <QObject>
#include <QStringList>
#include <QTimer>

#include <deque>

class CardList;

/// Turns stored cards into cards of the list, a few in each turn of the event loop, so that the window goes on
/// answering.
class CardLoader : public QObject {
    Q_OBJECT

public:
    explicit CardLoader(CardList& list, QObject* parent = nullptr);

    void start(const QList<StoredCard>& cards);
    void stop();

signals:
    void progress(int processed, int total);
    void finished(const QStringList& problems);  ///< one line for each card that could not be read

private:
    void process_batch();
    void load(const StoredCard& card);

    CardList& list_;
    std::deque<StoredCard> waiting_;
    int total_ = 0;
    QStringList problems_;
    QTimer timer_;
};
