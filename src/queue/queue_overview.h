#pragma once

#include "queue/queue_tally.h"
#include "store/list/card.h"

#include <QList>
#include <QPointer>
#include <QString>

/// A card as the queue monitor lists it.
struct QueueRow {
    QPointer<Card> card;
    QString order = {};    ///< "Now" for the running card, else its place in the queue
    QString listing = {};  ///< "#3 • Summer Tee"
    QString mode;
    QString markets;
    QString status;
    bool is_running = false;

    bool operator==(const QueueRow&) const = default;
};

/// What the queue monitor shows.
struct QueueOverview {
    QList<QueueRow> rows;
    RunTally tally;

    void add_running(Card& card, const QString& markets);
    void add_waiting(Card& card, const QString& markets);
};
