#pragma once

#include "store/database/store_changes.h"
#include "store/records/past_submission.h"

#include <QByteArray>

#include <chrono>
#include <functional>
#include <memory>
#include <stdexcept>
#include <utility>

namespace SQLite {
class Database;
}  // namespace SQLite

/// Failure that may be temporary, such as a locked or write-protected file or a full disk. The same operation may
/// succeed later.
class StoreUnavailable : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// Thrown if the store or its pending-changes file can't be used, probably because another program has locked it.
class StoreLocked : public StoreUnavailable {
public:
    using StoreUnavailable::StoreUnavailable;
};

/// Thrown if a newer version of the program has written the file in a format that this version must not change.
class NewerStore : public StoreUnavailable {
public:
    NewerStore();
};

/// The SQLite file that holds the cards, one per row. Every write is one transaction, which has no effect if it fails.
/// Failures are thrown as a std::exception. If the file is damaged, it is preserved under another name and replaced
/// with a new one that contains the readable rows. A missing or emptied file is created again.
///
/// Unless StoreChanges::keeps_session is set, write() keeps snapshots of the cards' previous state in a second table,
/// see roll_back_session(). A third table holds submissions, which remain if their listings are deleted or changed.
///
/// Another program may replace or modify the file, for example to synchronize two computers. The new file may lack
/// cards and contain newer submissions. A callback therefore runs before the new file is used, so that the program can
/// merge these submissions into its card list; see set_on_replaced(). Until mark_merged() is called, write() doesn't
/// overwrite newer submissions in the file.
class DatabaseManager {
public:
    explicit DatabaseManager(const QString& db_path, std::chrono::milliseconds timeout = std::chrono::seconds(5));
    ~DatabaseManager();

    void write(const StoreChanges& changes);

    /// Writes batches of pending changes in one transaction. Skips batches that it has already written before. `state`
    /// is the value that state() had when the first of the changes became pending, or empty if unknown. If the store
    /// may have changed since, keeps newer submissions in it.
    void apply_pending(const QList<StoreChanges>& batches, const QByteArray& state);

    /// Saves cards without taking snapshots of their previous state. roll_back_session() therefore keeps the new state,
    /// except for cards that already had a snapshot.
    void save_many_cards(const QList<StoredCard>& cards);
    void save_card(const QString& card_id, int card_number, const CardRecord& data);

    enum class CardSet {
        All,
        /// Only cards with a snapshot. write() takes one before it first adds, changes or numbers a card, and removes
        /// these snapshots if StoreChanges::keeps_session is set.
        Session
    };
    /// Returns the IDs, sorted by card number. Cards with the same number are in the order of their rows.
    QStringList card_ids(CardSet set = CardSet::All);
    QList<StoredCard> load_cards(const QStringList& ids);  ///< skips unknown IDs
    QList<StoredCard> load_cards() { return load_cards(card_ids()); }
    QList<PastSubmission> past_submissions();      ///< archived submissions, and those in the cards' records
    QList<PastSubmission> archived_submissions();  ///< submissions that remain if their listings are deleted
    int count(CardSet set);

    /// Returns whether the user closed the program without saving, and the changes have not been rolled back yet.
    bool has_discarded_session();
    void roll_back_session();  ///< undoes changes to cards that have a snapshot, but keeps their submissions
    /// Overwrites the existing snapshots with the cards' current state, so that a later rollback restores that state.
    void reset_snapshots();
    /// Reads the whole file. If it is damaged, replaces it with a new file that contains the readable rows.
    void repair_if_damaged();
    void close();  ///< closes the file: later reads and writes throw

    /// Path of the preserved copy of a damaged file; empty if there is none.
    const QString& preserved_file() const { return preserved_file_; }

    /// Called when the store's file has been replaced, or changed by another program. `damaged_file` is the path under
    /// which the old file is preserved if it was damaged; otherwise empty.
    using OnReplaced = std::function<void(const QString& damaged_file)>;
    /// Sets a callback that runs when the file was replaced or changed, before it is used. If the callback throws, it
    /// runs again before the file is used the next time.
    void set_on_replaced(OnReplaced callback) { on_replaced_ = std::move(callback); }
    void mark_merged() { is_merged_ = true; }  ///< call this after merging the file's submissions into the card list
    const QByteArray& state() const { return state_; }  ///< part of the file's header that changes with each write

private:
    void open();
    void recover();
    void reopen_if_necessary();
    void reopen();
    void report_replacement();
    /// Runs the action. If it fails because the file is damaged, replaces the file and runs the action again. If an
    /// open file is write-protected or has an I/O error, reopens it and runs the action again.
    void run_with_recovery(const std::function<void()>& action);
    void run_in_transaction(const std::function<void()>& action);
    SQLite::Database& connection();

    void apply(const StoreChanges& changes);
    StoreChanges with_newer_submissions(StoreChanges changes);
    bool is_batch_applied(const QString& batch_id);
    bool is_session_discarded();
    void restore_snapshots();
    void clear_table(const std::string& name);
    void take_snapshots(const StoreChanges& changes);
    void apply_submission(const SubmissionEvent& event);
    void write_rows(const QList<StoredCard>& cards);
    QStringList undelete_snapshots(const QStringList& ids);
    void remove_restored_submissions(const StoreChanges& changes);
    void snapshot_current_state(const QStringList& ids);
    void remove(const QStringList& ids);
    void archive_submissions(const QStringList& ids);
    void renumber(const QStringList& order);
    QList<StoredCard> read_rows(const QStringList& ids);

    const QString db_path_;
    const std::chrono::milliseconds timeout_;
    QString preserved_file_;
    QString unreported_damaged_file_;               ///< preserved file to pass to on_replaced_ until a call succeeds
    std::unique_ptr<SQLite::Database> connection_;  ///< null while the file is closed, also by a failed recovery
    bool is_closed_ = true;                         ///< false from the end of the constructor until close()
    QByteArray state_;
    bool is_merged_ = true;  ///< false from the replacement of the file until mark_merged()
    OnReplaced on_replaced_;
};

/// Copies a card store, except for session data such as snapshots. Throws a std::exception on failure, for example if
/// the store is locked or the copy is damaged.
void copy_card_store(const QString& db_path, const QString& copy);

QString backup_copy_path(const QString& db_path);  ///< path of the temporary copy that goes into a backup

/// Removes temporary copies that were left beside the store. If the store is missing, keeps the recovery copy.
void remove_leftovers_of_card_store(const QString& db_path);

/// Throws if the file is damaged, contains no listings table or contains database triggers. Throws a NewerStore if this
/// version of the program doesn't support its format.
void require_valid_card_store(const QString& db_path);
