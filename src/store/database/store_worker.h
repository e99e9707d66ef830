#pragma once

#include "store/database/database_manager.h"
#include "store/database/known_submissions.h"
#include "store/database/pending_changes.h"

#include <QMultiHash>

#include <memory>

/// File that has replaced the store's previous file, for example because another program has written it, or because the
/// previous file was damaged.
struct StoreReplacement {
    QString damaged_file = {};  ///< path of the preserved damaged file; empty if there was no damage
    /// Path of a copy of the new file, made if writing the card list to that file would lose texts, templates or
    /// pictures. Otherwise empty.
    QString copy = {};
    KnownSubmissions submissions = {};
};

/// Result of a job for the card store.
struct StoreReport {
    bool is_saved = false;    ///< the job has succeeded, or its changes are in the pending-changes file
    bool is_pending = false;  ///< the changes are only in the pending-changes file
    bool is_locked = false;   ///< another program has locked the store or its pending-changes file
    bool is_newer = false;    ///< a newer version of the program has written the file; see NewerStore
    bool can_retry = false;   ///< the store can't be used, but may be usable later; see StoreUnavailable
    bool was_opened = false;  ///< the store has been opened at least once since the program started
    /// Reason why the store could not be used; empty on success. Also set if the changes were written to the
    /// pending-changes file instead.
    QString problem = {};

    QList<StoreReplacement> replaced = {};  ///< replacements of the store's file since the last report, oldest first
    int file_number = 0;                    ///< number of replacements reported so far; identifies the current file
    /// False after the store's file has been replaced, until write() receives a card list into which the new file's
    /// submissions have been merged.
    bool is_merged = true;
    QString preserved_file = {};    ///< path of the preserved damaged store; empty if there is none
    bool has_lost_pending = false;  ///< the pending-changes file was damaged, so its changes are lost
    int rows = 0;                   ///< number of stored cards; 0 if the store could not be used
    int session_rows = 0;           ///< number of cards in DatabaseManager::CardSet::Session
};

/// Runs jobs for the card store, and blocks until they end. Reports failures instead of throwing them. If the store is
/// still locked after a short timeout, writes the changes to the pending-changes file instead, so that nothing is lost
/// and later jobs aren't delayed.
class StoreWorker {
public:
    explicit StoreWorker(const QString& path);

    /// Writes the changes. `merged_file` is the StoreReport::file_number of the latest file whose submissions have been
    /// merged into the card list; 0 if the store's file was never replaced. If another file has replaced the store
    /// since, submissions in that file take precedence over older ones in the changes.
    StoreReport write(StoreChanges changes, int merged_file = 0);
    StoreReport reset_snapshots();    ///< see DatabaseManager::reset_snapshots()
    StoreReport check_if_replaced();  ///< sets StoreReport::replaced if the store's file has been replaced
    StoreReport repair_if_damaged();  ///< see DatabaseManager::repair_if_damaged()
    StoreReport close();              ///< closes the store: all later jobs fail until reopen()
    StoreReport reopen();

    /// Closes the store when the program ends. If the user has chosen not to save, first rolls back the session.
    StoreReport end();

    struct IdsReport : StoreReport {
        QStringList ids;
    };
    IdsReport card_ids(DatabaseManager::CardSet set);
    struct CardsReport : StoreReport {
        QList<StoredCard> cards;
    };
    CardsReport load_cards(const QStringList& ids);
    struct SubmissionsReport : StoreReport {
        QList<PastSubmission> listings;
    };
    SubmissionsReport past_submissions();

private:
    DatabaseManager& open();
    template <typename Report = StoreReport, typename Action>
    Report attempt(Action action);
    void remember_texts(const QList<StoredCard>& cards);
    bool would_lose_texts(const StoredCard& card) const;
    void on_file_replaced(const QString& damaged_file);
    QString preserve_copy() const;

    const QString path_;
    std::unique_ptr<DatabaseManager> store_;
    /// By card ID: results of entered_fingerprint() for each version that was loaded, written or preserved in a copy.
    QMultiHash<QString, Fingerprint> known_texts_;
    QList<StoreReplacement> replaced_;
    int file_number_ = 0;
    int merged_file_ = 0;
    bool is_closed_ = false;
    PendingChanges pending_;
    bool was_opened_ = false;
    bool has_written_ = false;
};
