#pragma once

#include "queue/queue_message.h"
#include "store/list/card.h"

#include <QHash>
#include <QList>
#include <QSet>
#include <QString>

/// Outcomes of the listings in the current or latest queue.
class QueueTally {
public:
    enum class Start { RunAll, SingleListing };

    void begin(Start start);
    void add(const QList<Card*>& cards);
    void forget(const QList<Card*>& cards);  ///< excludes cards that were deleted or removed from the queue
    void record(const Card& card, const CardStatus& status);  ///< records an added card's outcome if `status` is final
    void record_missing_image(const Card& card);
    void record_reported(const QList<Card*>& cards);  ///< call this when a message shows the cards' outcomes

    int total() const { return static_cast<int>(outcomes_.size()); }
    int count(CardStatus::Kind outcome) const;

    /// Returns whether to show a summary when the queue has finished. That is unnecessary if all listings were
    /// cancelled or removed, or if the user ran a single listing whose outcome a message has already shown.
    bool is_worth_reporting() const;

    /// Returns those of `cards` that the summary at the end of the queue covers: all, or only the one that the user ran
    /// individually.
    QList<Card*> cards_to_report(QList<Card*> cards) const;

    /// Returns a summary, such as "3 succeeded, 1 failed, 2 skipped".
    QString text() const;

    /// Returns the message that summarizes a finished queue. `cards_to_check` is a text about cards that the user
    /// should check. The message also lists those of `cards` that were skipped because of a missing image file, if they
    /// still need this file.
    QueueMessage message(const QString& cards_to_check, const QList<Card*>& cards) const;

private:
    bool has_single_listing() const { return start_ == Start::SingleListing && total() == 1; }

    Start start_ = Start::RunAll;
    QHash<QString, CardStatus::Kind> outcomes_;  ///< outcomes by card ID; None until the outcome is final
    QSet<QString> cancelled_;                    ///< IDs of cancelled cards, even if their upload still succeeded
    QHash<QString, QString> missing_images_;     ///< missing files of skipped listings, by card ID
    QSet<QString> reported_;                     ///< IDs of cards whose outcomes a message has already shown
};
