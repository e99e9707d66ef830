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
    enum class Start { RunAll, SingleListing };

    void begin(Start start);
    void add(const QList<Card*>& cards);
    void forget(const QList<Card*>& cards);                 ///< which have left the list
    void note(const Card& card, const CardStatus& status);  ///< which counts when it is final
    void leave_out(const Card& card);                       ///< since its image file is not there
    void note_reported(const QList<Card*>& cards);          ///< another message has just shown their outcomes

    int total() const { return static_cast<int>(outcomes_.size()); }
    int count(CardStatus::Kind outcome) const;

    /// False if the user has cancelled all listings one by one, or another message has reported the only one.
    bool is_worth_telling() const;

    /// Returns the cards that the message at the run's end is about: all, or the only one that the user has run.
    QList<Card*> cards_to_report(QList<Card*> cards) const;

    /// "3 succeeded, 1 failed, 2 skipped"
    QString text() const;

    /// For the run's end: what there is to look at, and which of these cards were left out and still are.
    QueueMessage message(const QString& to_look_at, const QList<Card*>& cards) const;

private:
    bool has_single_listing() const { return start_ == Start::SingleListing && total() == 1; }

    Start start_ = Start::RunAll;
    QHash<QString, CardStatus::Kind> outcomes_;  ///< by the cards' ids; None: not yet
    QSet<QString> given_up_;                     ///< also those that had arrived before
    QHash<QString, QString> lost_images_;        ///< of listings that were left out, by their ids
    QSet<QString> reported_;                     ///< ids of cards whose outcomes another message has shown
};
