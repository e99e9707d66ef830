#pragma once

#include "automation/run/run_failure.h"
#include "queue/queue_message.h"
#include "store/list/card.h"

#include <QList>
#include <QPointer>

#include <functional>

/// Reports of failed runs. Each report is written to the Automation Log, but only some open a dialog: otherwise, a
/// hundred failed cards could open a hundred dialogs. A dialog appears for each failure that pauses the queue, for the
/// first missing login or unstartable browser in each queue, and for the first other failure since the program started.
/// Cancelled runs open none. Listings that may have been submitted are reported together by on_queue_finished().
class FailureReports {
public:
    /// Callback that shows a message. `cards` contains the cards whose final outcome the message reports. It is empty
    /// if the message is about a pause of the queue, because the failed card then runs again.
    using OnMessage = std::function<void(const QueueMessage& message, const QList<Card*>& cards)>;

    explicit FailureReports(OnMessage on_message) : on_message_(std::move(on_message)) {}

    void report(Card* card, const RunFailure& failure);  ///< `card` is null if it was deleted
    void add_differing(Card* card) { differing_.append(card); }
    /// Omits these cards from the message that on_queue_finished() shows. Call this when cards are deleted.
    void forget(const QList<Card*>& cards);
    /// Omits the card from the listings that on_queue_finished() reports as possibly submitted. Call this when another
    /// message reports the card.
    void omit_unconfirmed(Card* card);

    /// Shows a message that names the listings that may have been submitted, and those that look different on the
    /// marketplace than submitted. Shows nothing if there are none.
    void on_queue_finished();

private:
    const OnMessage on_message_;
    QList<QPointer<Card>> unconfirmed_;
    QList<QPointer<Card>> differing_;
    /// Whether a message about a failure of the kind LoginMissing or BrowserNotStarted has been shown. Reset when the
    /// queue has finished, since users may fix the setup and try again.
    bool has_shown_setup_help_ = false;
    /// Whether a message about another failed run has been shown since the program started. Further ones open no
    /// dialog. Messages about a paused queue don't count.
    bool has_shown_error_ = false;
};
