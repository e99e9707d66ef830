#pragma once

#include "queue/queue_message.h"
#include "queue/run_failure.h"
#include "store/list/card.h"

#include <QList>
#include <QPointer>

#include <functional>

/// Tells the user why a card failed. Every failure goes into the automation log. A message tells only the first one: a
/// run of a hundred cards would open a hundred dialogs.
class FailureReports {
public:
    /// Shows a message. `cards` are those whose outcomes it reports; a card that runs again has none yet.
    using Tell = std::function<void(const QueueMessage& message, const QList<Card*>& cards)>;

    explicit FailureReports(Tell tell) : tell_(std::move(tell)) {}

    void report(Card* card, const RunFailure& failure);  ///< null: a card that has gone
    void add_differing(Card* card) { differing_.append(card); }
    void forget(const QList<Card*>& cards);  ///< which have left the list
    void forget_unproven(Card* card);        ///< the user knows it

    /// Names the listings that may have been submitted, and those that the marketplace shows otherwise.
    void end_run();

private:
    const Tell tell_;
    QList<QPointer<Card>> unproven_;
    QList<QPointer<Card>> differing_;
    bool is_help_told_ = false;   ///< once a run: what users can set right, they try again
    bool is_error_told_ = false;  ///< once in the queue's life; each card shows its own failure, too
};
