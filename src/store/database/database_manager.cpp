#include "store/database/database_manager.h"

#include "foundation/debug_log.h"
#include "foundation/disk_progress.h"
#include "foundation/files.h"
#include "store/database/known_submissions.h"
#include "store/database/past_submission_table.h"
#include "store/database/sqlite_error.h"
#include "store/database/store_recovery.h"
#include "store/database/store_tables.h"

#include <SQLiteCpp/Backup.h>
#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

#include <QFile>
#include <QHash>
#include <QRandomGenerator>
#include <QSet>

#include <stdexcept>

using namespace Qt::StringLiterals;

namespace {

constexpr const char* INSERT =
    "INSERT OR REPLACE INTO listings (id, card_number, image_path, data_json) VALUES (?, ?, ?, ?)";

bool is_damage(const SQLite::Exception& error) {
    return primary_code(error) == SQLITE_CORRUPT || primary_code(error) == SQLITE_NOTADB;
}

/// Throws a StoreUnavailable if the file is locked or write-protected, or if the disk is full. Ignores other errors.
void throw_if_unavailable(const SQLite::Exception& error, const QString& db_path) {
    if (is_lock(error, db_path)) throw StoreLocked("Another program is using " + db_path.toStdString());
    if (primary_code(error) == SQLITE_FULL) throw StoreUnavailable("The disk is full");
    if (primary_code(error) == SQLITE_READONLY) throw StoreUnavailable("The file is write-protected");
}

void bind_text(SQLite::Statement& statement, int index, const QString& text) {
    if (text.isNull())
        statement.bind(index);
    else
        statement.bind(index, text.toStdString());
}

std::string json_text(const CardRecord& data) { return json::dump_line(data.to_json()).toStdString(); }

void insert(SQLite::Statement& statement, const QString& id, int number, const CardRecord& data) {
    statement.reset();
    bind_text(statement, 1, id);
    statement.bind(2, number);
    bind_text(statement, 3, data.image_path);
    statement.bind(4, json_text(data));
    statement.exec();
}

void exec_for_each(SQLite::Database& database, const std::string& command, const QStringList& ids) {
    SQLite::Statement statement(database, command);
    for (const QString& id : ids) {
        statement.reset();
        bind_text(statement, 1, id);
        statement.exec();
    }
}

std::optional<CardRecord> read_record(const SQLite::Column& data_json, const QString& id) {
    try {
        return CardRecord::from_json(json::parse(QByteArray::fromStdString(data_json.getString())));
    } catch (const std::exception& error) {
        log_warning(u"The stored record of %1 is damaged: %2"_s.arg(id, QString::fromUtf8(error.what())));
        return std::nullopt;
    }
}

std::string condition_for(DatabaseManager::CardSet set) {
    return set == DatabaseManager::CardSet::All ? "" : " WHERE id IN (SELECT id FROM undecided)";
}

/// Reads the part of the file's header that changes with each write: SQLite's change counter, and the random number
/// from assign_change_id(). The counter alone could be the same after different changes on two computers.
QByteArray read_state(SQLite::Database& database) {
    constexpr int OFFSET = 24;
    return store_tables::read_header(database).mid(OFFSET);
}

/// Marks the file as changed: sets SQLite's `application_id` to a random number, which read_state() can read even from
/// a locked file.
void assign_change_id(SQLite::Database& database) {
    database.exec("PRAGMA application_id = " + std::to_string(QRandomGenerator::global()->bounded(1, 0x7fffffff)));
}

bool has_moved(SQLite::Database& database) {
    int result = 0;
    sqlite3_file_control(database.getHandle(), nullptr, SQLITE_FCNTL_HAS_MOVED, &result);
    return result != 0;
}

/// Renames a file during a recovery. Throws a StoreUnavailable on failure, for example if another program has the file
/// open.
void move_database(const QString& from, const QString& to) {
    if (QString reason; !files::move(from, to, &reason))
        throw StoreUnavailable("The damaged database could not be replaced: " + reason.toStdString());
}

void throw_if_damaged(SQLite::Database& database) {
    const std::string answer = database.execAndGet("PRAGMA quick_check(1)").getString();
    if (answer == "ok") return;
    log_warning(u"The card store is damaged: "_s + QString::fromStdString(answer));
    throw SQLite::Exception("parts of the file cannot be read.", SQLITE_CORRUPT);
}

}  // namespace

NewerStore::NewerStore()
    : StoreUnavailable("Your listings were saved by a newer version of Vantrelle. Please use that version.") {}

DatabaseManager::DatabaseManager(const QString& db_path, std::chrono::milliseconds timeout)
    : db_path_(db_path), timeout_(timeout) {
    run_with_recovery([this] { open(); });
    is_closed_ = false;
}

DatabaseManager::~DatabaseManager() = default;

// --- The file --------------------------------------------------------------------------------------------------------

/// Opens the file, and creates it if it is missing. If a recovery has moved a damaged file away, but not put the new
/// one in its place, does that first.
void DatabaseManager::open() {
    if (const QString fresh = recovery_copy_path(db_path_); !QFile::exists(db_path_) && QFile::exists(fresh))
        move_database(fresh, db_path_);
    auto connection = std::make_unique<SQLite::Database>(
        db_path_.toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE, static_cast<int>(timeout_.count()));
    store_tables::create(*connection);
    state_ = read_state(*connection);
    connection_ = std::move(connection);
    files::make_private(db_path_);
}

/// Reopens the file if another program has replaced it or changed its content, or if a failed recovery has left it
/// closed.
void DatabaseManager::reopen_if_necessary() {
    if (is_closed_) return;
    if (!connection_ || has_moved(*connection_) || read_state(*connection_) != state_) reopen();
}

/// Reopens the file. Calls `on_replaced_` if its contents have changed.
void DatabaseManager::reopen() {
    const QByteArray previous_state = state_;
    const bool was_merged = std::exchange(is_merged_, false);  // reset first, so that it stays false if open() throws
    files::recreate_folder(db_path_);
    open();
    if (state_ == previous_state)
        is_merged_ = was_merged;
    else
        report_replacement();
}

/// Calls `on_replaced_`. Forgets the damaged file only if the call succeeds, so that a repeated call receives it, too.
void DatabaseManager::report_replacement() {
    is_merged_ = false;
    try {
        const QString damaged_file = unreported_damaged_file_;
        if (on_replaced_) on_replaced_(damaged_file);
        unreported_damaged_file_.clear();
    } catch (...) {
        state_ = {};  // differs from any file's state, so that the next operation calls on_replaced_ again
        throw;
    }
}

/// Replaces a damaged file with a new one that contains the readable rows. Moves the damaged file only when the new one
/// is complete, so that no rows are lost if the disk is full. If either can't be moved, a later operation tries again.
void DatabaseManager::recover() {
    const QString damaged = files::damaged_copy_path(db_path_);
    recover_card_store(db_path_, recovery_copy_path(db_path_));
    connection_.reset();  // Windows can't rename a file that SQLite has open
    move_database(db_path_, damaged);
    for (const QString& journal : {u"-journal"_s, u"-wal"_s, u"-shm"_s})
        if (QFile::exists(db_path_ + journal)) files::move(db_path_ + journal, damaged + journal);
    log_warning(u"The card store was damaged. The damaged file was kept as %1"_s.arg(damaged));
    preserved_file_ = unreported_damaged_file_ = damaged;
    open();
    report_replacement();
}

void DatabaseManager::run_with_recovery(const std::function<void()>& action) {
    try {
        reopen_if_necessary();
        action();
    } catch (const SQLite::Exception& error) {
        // Reopening helps if the drive was unavailable for a moment. It also helps if the file is no longer
        // write-protected, since SQLite checks the protection only when it opens the file.
        const bool may_reopen =
            connection_ && (primary_code(error) == SQLITE_IOERR || primary_code(error) == SQLITE_READONLY);
        if (!may_reopen) throw_if_unavailable(error, db_path_);
        if (!may_reopen && !is_damage(error)) throw;
        try {
            if (may_reopen)
                reopen();
            else
                recover();
            action();
        } catch (const SQLite::Exception& second) {
            throw_if_unavailable(second, db_path_);
            // SQLite reports an exhausted disk quota as a write error.
            if (second.getExtendedErrorCode() == SQLITE_IOERR_WRITE)
                throw StoreUnavailable("The disk cannot be written to. Your disk quota may be used up");
            throw;
        }
    }
}

void DatabaseManager::run_in_transaction(const std::function<void()>& action) {
    run_with_recovery([&] {
        SQLite::Transaction transaction(connection());
        const int changes = connection().getTotalChanges();
        action();
        if (connection().getTotalChanges() != changes) {
            store_tables::set_format(connection());
            assign_change_id(connection());
        }
        transaction.commit();
        state_ = read_state(connection());
        disk_progress::record_write();
    });
}

SQLite::Database& DatabaseManager::connection() {
    if (!connection_) throw std::logic_error("The card store is closed.");
    return *connection_;
}

void DatabaseManager::repair_if_damaged() {
    run_with_recovery([this] {
        reopen();  // the old connection's cache may contain undamaged pages, which would hide the damage
        throw_if_damaged(connection());
    });
}

void DatabaseManager::close() {
    connection_.reset();
    is_closed_ = true;
}

// --- Writing ---------------------------------------------------------------------------------------------------------

void DatabaseManager::write(const StoreChanges& changes) {
    run_in_transaction([&] { apply(changes); });
}

void DatabaseManager::apply_pending(const QList<StoreChanges>& batches, const QByteArray& state) {
    run_in_transaction([&] {
        // If another program has written to the store while these changes were pending, they must not overwrite newer
        // submissions in it. While `is_merged_` is false, apply() ensures that by itself.
        const bool has_changed_since = is_merged_ && state != state_;
        for (const StoreChanges& batch : batches) {
            if (is_batch_applied(batch.batch_id)) continue;
            apply(has_changed_since ? with_newer_submissions(batch) : batch);
            exec_for_each(connection(), "INSERT INTO known_marks (mark) VALUES (?)", {batch.batch_id});
        }
    });
}

bool DatabaseManager::is_batch_applied(const QString& batch_id) {
    SQLite::Statement row(connection(), "SELECT 1 FROM known_marks WHERE mark = ?");
    bind_text(row, 1, batch_id);
    return row.executeStep();
}

/// Deletes all rows of a table. Without `WHERE TRUE`, SQLite would write to the file even if the table is empty, which
/// fails on a full disk.
void DatabaseManager::clear_table(const std::string& name) { connection().exec("DELETE FROM " + name + " WHERE TRUE"); }

/// Copies newer submissions from the file into the changes, so that writing the changes doesn't overwrite them.
StoreChanges DatabaseManager::with_newer_submissions(StoreChanges changes) {
    QStringList ids;
    for (const StoredCard& card : std::as_const(changes.cards)) ids.append(card.id);
    const KnownSubmissions merged = merge_submissions(changes.cards, {.listings = read_rows(ids)});
    QHash<QString, CardRecord> newer;
    for (const StoredCard& card : merged.listings) newer.insert(card.id, *card.data);
    for (StoredCard& card : changes.cards)
        if (newer.contains(card.id)) card.data = newer.value(card.id);
    changes.past_submissions += merged.past;
    return changes;
}

void DatabaseManager::apply(const StoreChanges& requested) {
    const StoreChanges changes = is_merged_ ? requested : with_newer_submissions(requested);
    if (changes.is_start) {
        if (is_session_discarded()) restore_snapshots();
        clear_table("deleted");
    }
    const QStringList without_snapshot = undelete_snapshots(changes.undeleted);
    if (!changes.keeps_session) take_snapshots(changes);
    write_rows(changes.cards);
    snapshot_current_state(without_snapshot);
    for (const SubmissionEvent& event : changes.submissions) apply_submission(event);
    remove_restored_submissions(changes);
    past_submission_table::add(connection(), changes.past_submissions);
    remove(changes.deleted);
    renumber(changes.order);
    if (changes.keeps_session) clear_table("undecided");
    if (changes.discards_session) connection().exec("INSERT OR IGNORE INTO discarded_session VALUES (1)");
}

void DatabaseManager::save_card(const QString& card_id, int card_number, const CardRecord& data) {
    save_many_cards({{card_id, card_number, data}});
}

void DatabaseManager::save_many_cards(const QList<StoredCard>& cards) {
    if (!cards.isEmpty()) run_in_transaction([&] { write_rows(cards); });
}

/// Takes a snapshot of each card in `cards` and `order` before they are written, unless the card already has one.
void DatabaseManager::take_snapshots(const StoreChanges& changes) {
    QStringList ids = changes.order;
    for (const StoredCard& card : changes.cards) ids.append(card.id);
    exec_for_each(connection(),
                  "INSERT OR IGNORE INTO undecided (id, card_number, image_path, data_json) "
                  "SELECT ?1, card_number, image_path, data_json "
                  "FROM (SELECT 1) LEFT JOIN listings ON id = ?1",
                  ids);
}

void DatabaseManager::write_rows(const QList<StoredCard>& cards) {
    SQLite::Statement statement(connection(), INSERT);
    for (const StoredCard& card : cards) {
        if (!card.data) throw std::invalid_argument("A card without a record cannot be stored.");
        insert(statement, card.id, card.number, *card.data);
    }
}

/// Updates the card's snapshot, so that closing without saving keeps a submission that may be online.
void DatabaseManager::apply_submission(const SubmissionEvent& event) {
    const bool may_be_online = event.stage == SubmissionEvent::MayBeOnline;
    SQLite::Statement statement(connection(), may_be_online ? "UPDATE undecided SET sent_json = NULL, data_json = ?2, "
                                                              "image_path = ?3, card_number = coalesce(card_number, 0) "
                                                              "WHERE id = ?1"
                                                            : "UPDATE undecided SET sent_json = ?2 WHERE id = ?1");
    bind_text(statement, 1, event.id);
    if (event.stage != SubmissionEvent::NotSubmitted) statement.bind(2, json_text(event.data));
    if (may_be_online) bind_text(statement, 3, event.data.image_path);
    statement.exec();
}

/// Moves snapshots from the table `deleted` to `undecided`, for cards whose deletion the user has undone. A snapshot
/// holds a card's state before its unsaved changes. Closing without saving restores the snapshots in `undecided`, so it
/// has the same result as if the cards had never been deleted. Returns the IDs of cards that have no snapshot.
QStringList DatabaseManager::undelete_snapshots(const QStringList& ids) {
    SQLite::Statement snapshot(connection(),
                               "SELECT 1 FROM deleted WHERE id = ?1 UNION ALL "
                               "SELECT 1 FROM undecided WHERE id = ?1");
    QStringList without_snapshot;
    for (const QString& id : ids) {
        snapshot.reset();
        bind_text(snapshot, 1, id);
        if (!snapshot.executeStep()) without_snapshot.append(id);
    }
    exec_for_each(connection(), "INSERT OR IGNORE INTO undecided SELECT * FROM deleted WHERE id = ?", ids);
    exec_for_each(connection(), "DELETE FROM deleted WHERE id = ?", ids);
    return without_snapshot;
}

/// Removes a card's submission from the archive of past submissions if the user has undone the card's deletion, since
/// the card's record contains the submission again. Keeps the card's other archived submissions, for example those made
/// on another computer or before a backup was restored.
void DatabaseManager::remove_restored_submissions(const StoreChanges& changes) {
    const QSet<QString> restored(changes.undeleted.begin(), changes.undeleted.end());
    QList<PastSubmission> submissions;
    for (const StoredCard& card : changes.cards)
        if (const auto listing =
                restored.contains(card.id) ? PastSubmission::from_record(card.id, *card.data) : std::nullopt)
            submissions.append(*listing);
    past_submission_table::remove(connection(), submissions);
}

/// Takes a snapshot of each card's current state, so that closing without saving keeps the card as it is. Necessary if
/// the user has undone a deletion, but the card's snapshot was lost, for example because another program has replaced
/// the store. Otherwise, the card would count as new, and closing without saving would delete it.
void DatabaseManager::snapshot_current_state(const QStringList& ids) {
    exec_for_each(connection(),
                  "INSERT OR REPLACE INTO undecided "
                  "SELECT id, card_number, image_path, data_json, NULL FROM listings WHERE id = ?",
                  ids);
}

void DatabaseManager::remove(const QStringList& ids) {
    archive_submissions(ids);
    exec_for_each(connection(),
                  "INSERT OR REPLACE INTO deleted SELECT * FROM undecided WHERE id = ?1 UNION ALL "
                  "SELECT id, card_number, image_path, data_json, NULL FROM listings WHERE id = ?1 "
                  "AND NOT EXISTS (SELECT 1 FROM undecided WHERE id = ?1)",
                  ids);
    // Each row is deleted separately, because SQLite limits the number of parameters in a statement.
    for (const char* const table : {"listings", "undecided"})
        exec_for_each(connection(), "DELETE FROM " + std::string(table) + " WHERE id = ?", ids);
}

/// Archives the submissions of listings before they are deleted. Otherwise, importing the listings again could publish
/// them twice.
void DatabaseManager::archive_submissions(const QStringList& ids) {
    QList<PastSubmission> submissions;
    for (const StoredCard& card : read_rows(ids))
        if (const auto listing = card.data ? PastSubmission::from_record(card.id, *card.data) : std::nullopt)
            submissions.append(*listing);
    past_submission_table::add(connection(), submissions);
}

void DatabaseManager::renumber(const QStringList& order) {
    SQLite::Statement statement(connection(),
                                "UPDATE listings SET card_number = ?1 WHERE id = ?2 AND card_number <> ?1");
    int number = 0;
    for (const QString& id : order) {
        statement.reset();
        statement.bind(1, ++number);
        bind_text(statement, 2, id);
        statement.exec();
    }
}

// --- Reading ---------------------------------------------------------------------------------------------------------

QStringList DatabaseManager::card_ids(CardSet set) {
    QStringList ids;
    run_with_recovery([&] {
        ids.clear();
        SQLite::Statement rows(connection(),
                               "SELECT id FROM listings" + condition_for(set) + " ORDER BY card_number ASC, rowid ASC");
        while (rows.executeStep()) ids.append(QString::fromStdString(rows.getColumn(0).getString()));
    });
    return ids;
}

QList<StoredCard> DatabaseManager::load_cards(const QStringList& ids) {
    QList<StoredCard> cards;
    run_with_recovery([&] { cards = read_rows(ids); });
    return cards;
}

QList<StoredCard> DatabaseManager::read_rows(const QStringList& ids) {
    QList<StoredCard> cards;
    SQLite::Statement row(connection(), "SELECT card_number, data_json FROM listings WHERE id = ?");
    for (const QString& id : ids) {
        row.reset();
        bind_text(row, 1, id);
        if (row.executeStep()) cards.append({id, row.getColumn(0).getInt(), read_record(row.getColumn(1), id)});
    }
    return cards;
}

/// Parses only rows that may contain a submission, since parsing all rows would take too long.
QList<PastSubmission> DatabaseManager::past_submissions() {
    QList<PastSubmission> listings;
    run_with_recovery([&] {
        listings = past_submission_table::read(connection());
        SQLite::Statement rows(connection(),
                               "SELECT id, data_json FROM listings WHERE instr(data_json, '\"sent_at\"') "
                               "OR instr(data_json, '\"may_be_submitted\"') OR instr(data_json, '\"Success\"')");
        while (rows.executeStep()) {
            const QString id = QString::fromStdString(rows.getColumn(0).getString());
            const std::optional<CardRecord> record = read_record(rows.getColumn(1), id);
            if (const auto listing = record ? PastSubmission::from_record(id, *record) : std::nullopt)
                listings.append(*listing);
        }
    });
    return listings;
}

QList<PastSubmission> DatabaseManager::archived_submissions() {
    QList<PastSubmission> submissions;
    run_with_recovery([&] { submissions = past_submission_table::read(connection()); });
    return submissions;
}

int DatabaseManager::count(CardSet set) {
    int count = 0;
    run_with_recovery(
        [&] { count = connection().execAndGet("SELECT count(*) FROM listings" + condition_for(set)).getInt(); });
    return count;
}

// --- Snapshots -------------------------------------------------------------------------------------------------------

bool DatabaseManager::has_discarded_session() {
    bool is_discarded = false;
    run_with_recovery([&] { is_discarded = is_session_discarded(); });
    return is_discarded;
}

bool DatabaseManager::is_session_discarded() {
    return connection().execAndGet("SELECT count(*) FROM discarded_session").getInt() > 0;
}

void DatabaseManager::roll_back_session() {
    run_in_transaction([this] { restore_snapshots(); });
}

/// Restores each card from its snapshot, and deletes new cards. If a run may have submitted a card after its snapshot
/// was taken, restores the submitted version instead.
void DatabaseManager::restore_snapshots() {
    SQLite::Statement submitted(connection(),
                                "SELECT undecided.id, coalesce(listings.card_number, 0), undecided.sent_json "
                                "FROM undecided LEFT JOIN listings USING (id) WHERE sent_json IS NOT NULL");
    QList<StoredCard> maybe_online;
    while (submitted.executeStep()) {
        const QString id = QString::fromStdString(submitted.getColumn(0).getString());
        if (auto data = read_record(submitted.getColumn(2), id))
            maybe_online.append({id, submitted.getColumn(1).getInt(), data});
    }
    connection().exec(
        "DELETE FROM listings WHERE id IN "
        "(SELECT id FROM undecided WHERE data_json IS NULL AND sent_json IS NULL);"
        "INSERT OR REPLACE INTO listings (id, card_number, image_path, data_json) "
        "SELECT id, card_number, image_path, data_json FROM undecided "
        "WHERE data_json IS NOT NULL AND sent_json IS NULL;"
        "DELETE FROM undecided");
    write_rows(maybe_online);
    clear_table("discarded_session");
}

void DatabaseManager::reset_snapshots() {
    run_in_transaction([this] {
        connection().exec(
            "INSERT OR REPLACE INTO undecided (id, card_number, image_path, data_json) "
            "SELECT id, card_number, image_path, data_json FROM listings WHERE id IN (SELECT id FROM undecided)");
    });
}

// --- Copies ----------------------------------------------------------------------------------------------------------

void copy_card_store(const QString& db_path, const QString& copy) {
    QFile::remove(copy);
    SQLite::Database target(copy.toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE);
    {
        SQLite::Database source(db_path.toStdString(), SQLite::OPEN_READONLY, 5000);
        // If another program has locked the store, SQLite's backup copies nothing, but doesn't throw.
        if (SQLite::Backup(target, source).executeStep() != SQLITE_DONE)
            throw StoreLocked("Another program is using " + db_path.toStdString());
    }
    store_tables::throw_if_newer(target);
    throw_if_damaged(target);
    store_tables::drop_session(target);
}

QString backup_copy_path(const QString& db_path) { return db_path + u".backup"_s; }

void remove_leftovers_of_card_store(const QString& db_path) {
    QFile::remove(backup_copy_path(db_path));
    // Without the store, the recovery copy is no leftover: it contains the listings, and DatabaseManager will open it.
    if (QFile::exists(db_path)) QFile::remove(recovery_copy_path(db_path));
}

void require_valid_card_store(const QString& db_path) {
    // Opened for writing, because a read-only connection leaves journal files behind if the database is in WAL mode.
    SQLite::Database database(db_path.toStdString(), SQLite::OPEN_READWRITE);
    store_tables::throw_if_newer(database);
    throw_if_damaged(database);
    if (!database.tableExists("listings")) throw std::runtime_error("it contains no listings.");
    // The program creates no triggers, and one in an untrusted file could delete all listings at the next save.
    if (database.execAndGet("SELECT count(*) FROM sqlite_master WHERE type = 'trigger'").getInt() > 0)
        throw std::runtime_error("it contains database triggers.");
}
