#pragma once

#include "queue/queue_message.h"
#include "store/list/card.h"

#include <QHash>
#include <QList>
#include <QSet>
#include <QString>

/// What has become of one run's listings so far. It stays until the next run begins.
class RunTally {
public:
    void begin();
    void add(const QList<Card*>& cards);
    void forget(const QList<Card*>& cards);                 ///< which have left the list
    void note(const Card& card, const CardStatus& status);  ///< which counts when it is final
    void leave_out(const Card& card);                       ///< since its image file is not there

    int total() const { return static_cast<int>(outcomes_.size()); }
    int count(CardStatus::Kind outcome) const;
    bool is_worth_telling() const;  ///< not when the user has given up all of it, listing by listing

    /// "3 succeeded, 1 failed, 2 skipped"
    QString text() const;

    /// For the run's end: what there is to look at, and which of all cards were left out and still are.
    QueueMessage message(const QString& to_look_at, const QList<Card*>& cards) const;

private:
    QHash<QString, CardStatus::Kind> outcomes_;  ///< by the cards' ids; None: not yet
    QSet<QString> given_up_;                     ///< also those that had arrived before
    QHash<QString, QString> lost_images_;        ///< of listings that were left out, by their ids
};
