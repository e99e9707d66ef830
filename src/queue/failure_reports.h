#pragma once

#include "queue/queue_message.h"
#include "queue/run_failure.h"
#include "store/list/card.h"

#include <QList>
#include <QPointer>

#include <functional>

/// Reports of failed runs. Every failure is written to the Automation Log. Each failure that pauses the queue also
/// shows a message. A missing login or browser is reported once each time the queue runs, and of all other failures
/// only the first since the program started: otherwise, a hundred failed cards could open a hundred dialogs.
class FailureReports {
public:
    /// Callback that shows a message. `cards` are those whose final outcome the message reports; empty if they will run
    /// again.
    using OnMessage = std::function<void(const QueueMessage& message, const QList<Card*>& cards)>;

    explicit FailureReports(OnMessage on_message) : on_message_(std::move(on_message)) {}

    void report(Card* card, const RunFailure& failure);  ///< `card` is null if it was deleted
    void add_differing(Card* card) { differing_.append(card); }
    void forget(const QList<Card*>& cards);  ///< excludes deleted cards from the final message
    void forget_unconfirmed(Card* card);  ///< omits the card from the final message, since another message reports it

    /// Shows the user which listings may have been submitted, and which ones differ on the marketplace from what was
    /// submitted.
    void on_queue_finished();

private:
    const OnMessage on_message_;
    QList<QPointer<Card>> unconfirmed_;
    QList<QPointer<Card>> differing_;
    /// Whether a message about a missing login or browser has been shown. Reset when the queue has finished, since
    /// users may fix the setup and try again.
    bool has_shown_setup_help_ = false;
    /// Whether a message about a failed run has been shown. Messages about a missing login or browser, or about a
    /// paused queue, don't count. Never reset, since each card also shows its own failure.
    bool has_shown_error_ = false;
};
