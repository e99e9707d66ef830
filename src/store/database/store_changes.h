#pragma once

#include "store/records/card_record.h"
#include "store/records/past_submission.h"

#include <QList>
#include <QString>
#include <QStringList>

#include <optional>

/// A card as the store takes and gives it. A row whose record is damaged comes back without one.
struct StoredCard {
    QString id;
    int number = 0;
    std::optional<CardRecord> data;
};

/// What a run has made of a listing on the marketplace. Closing without saving cannot take that back.
struct SentCard {
    enum Outcome {
        Begins,       ///< its last click comes next: from now on the design may be online
        Arrived,      ///< or nobody knows
        NeverArrived  ///< the listing is again what it was before the run
    };

    QString id;
    Outcome outcome;
    CardRecord data;  ///< as it was sent, with its status and address
};

/// What the store has to learn of the cards. It is written as a whole or not at all, in the order of the members.
struct StoreChanges {
    /// Of what has waited in a file beside the store. With a known one it is in the store already, and newer texts may
    /// have followed.
    QString mark;

    /// The program has started: what its last end had no time to take back goes back before anything else.
    bool is_start = false;

    QStringList restored;     ///< deleted since the start, and back again: they are among the cards, too
    QList<StoredCard> cards;  ///< new and changed ones, each with its data
    QList<SentCard> sent;
    QList<EarlierListing> traces;  ///< of others that were sent, and that the store may have lost
    QStringList deleted;
    QStringList order;  ///< of all cards in the list, when that has changed

    /// What is in the list stays, whatever the user says when closing.
    bool keeps_all = false;

    /// The user closes without saving: all that no close has decided on yet goes back, after the last run has reported.
    bool ends_without_saving = false;

    bool is_empty() const;

    /// Deleted cards are wanted again. What has not been deleted yet just stays.
    void bring_back(const QStringList& ids);

    /// Takes what came later into this one. false: that would change what becomes of the cards.
    bool take_in(const StoreChanges& later);

    Json to_json() const;
    static StoreChanges from_json(const Json& changes);  ///< throws std::exception when the shape is wrong
};
