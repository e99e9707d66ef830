#pragma once

#include "store/records/card_record.h"
#include "store/records/past_submission.h"

#include <QList>
#include <QString>
#include <QStringList>

#include <optional>

struct StoredCard {
    QString id;
    int number = 0;
    std::optional<CardRecord> data;  ///< nullopt if the stored record is damaged
};

/// A step in the submission of a listing. It is kept even if the user closes without saving.
struct SubmissionEvent {
    enum Stage {
        Started,      ///< the run is about to click the submit button: the design may be online from now on
        MayBeOnline,  ///< the run has changed or confirmed the design on the marketplace, or may have
        NotSubmitted  ///< the run changed nothing on the marketplace
    };

    QString id;
    Stage stage;
    CardRecord data;  ///< the listing as submitted, with its status and edit URL; unused for NotSubmitted
};

/// Changes to the store, which are written in one transaction, in the order of the members.
struct StoreChanges {
    /// ID of these changes in the pending-changes file, by which the store recognizes changes that it has already
    /// applied. Empty for changes that are written directly to the store.
    QString batch_id;

    /// Whether these are the first changes since the program started or since StoreWorker::reopen(). If the user closed
    /// the program without saving last time, the store first rolls back that session.
    bool is_start = false;

    QStringList undeleted;    ///< IDs of deleted cards that the user has restored; `cards` contains their records
    QList<StoredCard> cards;  ///< new and changed cards, each with its record
    QList<SubmissionEvent> submissions;
    QList<PastSubmission> past_submissions;  ///< summaries of earlier submissions, to be added to the store
    QStringList deleted;
    QStringList order;  ///< IDs of all cards in the list, in order; if empty, the stored order stays

    /// Whether to keep all changes of the session so far, even if the user later closes without saving.
    bool keeps_session = false;

    /// Whether the user is closing the program without saving. The store only records this: the session is rolled back
    /// by DatabaseManager::roll_back_session() or, at the latest, before the next session's first changes.
    bool discards_session = false;

    bool is_empty() const;

    /// Records that the user has restored deleted cards. If these changes still contain the deletion of a card, removes
    /// that deletion instead.
    void undelete(const QStringList& ids);

    /// Adds later changes to these. If they must be applied separately, adds none and returns false.
    bool merge(const StoreChanges& later);

    Json to_json() const;
    static StoreChanges from_json(const Json& changes);  ///< throws a std::exception if the JSON is invalid
};
