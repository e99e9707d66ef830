#pragma once

#include "queue/queue_tally.h"
#include "store/list/card.h"

#include <QList>
#include <QPointer>
#include <QString>

/// Row of the queue monitor.
struct QueueRow {
    QPointer<Card> card;
    QString order = {};    ///< "Now" for the running card, otherwise its position in the queue
    QString listing = {};  ///< such as "#3 • Summer Tee"
    QString mode;
    QString markets;
    QString status;
    bool is_running = false;

    bool operator==(const QueueRow&) const = default;
};

/// Content of the queue monitor.
struct QueueOverview {
    QList<QueueRow> rows;
    QueueTally tally;

    /// `is_edit_mode` tells whether the run edits an existing design. `card.is_edit_mode()` doesn't: it is also true
    /// once the marketplace has accepted a new listing.
    void add_running(Card& card, bool is_edit_mode, const QString& markets);
    void add_waiting(Card& card, const QString& markets);
};
