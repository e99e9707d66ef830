#include "store/database/database_manager.h"

#include "foundation/debug_log.h"
#include "foundation/disk_progress.h"
#include "foundation/files.h"
#include "store/database/known_submissions.h"
#include "store/database/past_submission_table.h"
#include "store/database/readable_store.h"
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

int kind_of(const SQLite::Exception& error) { return error.getErrorCode() & 0xff; }

bool is_damage(const SQLite::Exception& error) {
    return kind_of(error) == SQLITE_CORRUPT || kind_of(error) == SQLITE_NOTADB;
}

/// For what only somebody else can change: another program, or the user.
void throw_if_refused(const SQLite::Exception& error, const QString& db_path) {
    // Windows lets another program keep SQLite from so much as opening the file.
    const bool is_held = kind_of(error) == SQLITE_CANTOPEN && files::is_held(db_path);
    if (kind_of(error) == SQLITE_BUSY || is_held)
        throw StoreLocked("Another program is using " + db_path.toStdString());
    if (kind_of(error) == SQLITE_FULL) throw StoreRefused("The disk is full");
    if (kind_of(error) == SQLITE_READONLY) throw StoreRefused("The file is write-protected");
}

void bind_text(SQLite::Statement& statement, int index, const QString& text) {
    if (text.isNull())
        statement.bind(index);
    else
        statement.bind(index, text.toStdString());
}

std::string text_of(const CardRecord& data) { return json::dump_line(data.to_json()).toStdString(); }

void insert(SQLite::Statement& statement, const QString& id, int number, const CardRecord& data) {
    statement.reset();
    bind_text(statement, 1, id);
    statement.bind(2, number);
    bind_text(statement, 3, data.image_path);
    statement.bind(4, text_of(data));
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

std::string condition_for(DatabaseManager::Which which) {
    return which == DatabaseManager::Which::All ? "" : " WHERE id IN (SELECT id FROM undecided)";
}

/// What the file's header says of its state: it counts the changes, and note_change() gives each a number of its own,
/// since two computers may count alike.
QByteArray state_of(SQLite::Database& database) {
    constexpr int PLACE = 24;
    return store_tables::read_header(database).mid(PLACE);
}

/// Sets SQLite's `application_id` to a random number. state_of() reads it, also while another program holds the file.
void note_change(SQLite::Database& database) {
    database.exec("PRAGMA application_id = " + std::to_string(QRandomGenerator::global()->bounded(1, 0x7fffffff)));
}

bool has_moved(SQLite::Database& database) {
    int has_moved = 0;
    sqlite3_file_control(database.getHandle(), nullptr, SQLITE_FCNTL_HAS_MOVED, &has_moved);
    return has_moved != 0;
}

void check(SQLite::Database& database) {
    const std::string answer = database.execAndGet("PRAGMA quick_check(1)").getString();
    if (answer == "ok") return;
    log_warning(u"The check of a card store says: "_s + QString::fromStdString(answer));
    throw SQLite::Exception("parts of the file cannot be read.", SQLITE_CORRUPT);
}

}  // namespace

NewerStore::NewerStore()
    : StoreRefused("A newer version of Vantrelle has saved your listings. Please use that version.") {}

DatabaseManager::DatabaseManager(const QString& db_path, std::chrono::milliseconds patience)
    : db_path_(db_path), patience_(patience) {
    on_sound_file([this] { open(); });
}

DatabaseManager::~DatabaseManager() = default;

// --- The file --------------------------------------------------------------------------------------------------------

void DatabaseManager::open() {
    auto connection = std::make_unique<SQLite::Database>(
        db_path_.toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE, static_cast<int>(patience_.count()));
    store_tables::create(*connection);
    state_ = state_of(*connection);
    connection_ = std::move(connection);
    files::make_private(db_path_);
}

/// SQLite tells nobody.
void DatabaseManager::notice_others() {
    if (connection_ && (has_moved(*connection_) || state_of(*connection_) != state_)) reopen();
}

/// One that was away for a while, or copied, is the same as before.
void DatabaseManager::reopen() {
    const QByteArray known = state_;
    const bool was_known = std::exchange(is_known_, false);  // should it prove damaged now
    files::restore_folder(db_path_);
    open();
    if (state_ == known)
        is_known_ = was_known;
    else
        tell_replacement();
}

void DatabaseManager::tell_replacement(const QString& damaged_file) {
    is_known_ = false;
    try {
        if (when_replaced_) when_replaced_(damaged_file);
    } catch (...) {
        state_ = {};  // it counts as another one still
        throw;
    }
}

/// The new file is complete before it takes the damaged one's place: a full disk must not cost rows.
void DatabaseManager::recover() {
    const QString fresh = readable_copy_of(db_path_);
    const QString damaged = files::damaged_name(db_path_);
    copy_readable_store(db_path_, fresh);
    connection_.reset();  // some systems rename no open file
    const bool is_replaced = files::move(db_path_, damaged) && files::move(fresh, db_path_);
    if (is_replaced) {
        for (const QString& journal : {u"-journal"_s, u"-wal"_s, u"-shm"_s})
            if (QFile::exists(db_path_ + journal)) files::move(db_path_ + journal, damaged + journal);
        log_warning(u"The card store was damaged and is now %1"_s.arg(damaged));
        set_aside_file_ = damaged;
    } else {
        files::move(damaged, db_path_);
    }
    open();
    if (!is_replaced) throw std::runtime_error("The damaged card store cannot be replaced: " + db_path_.toStdString());
    tell_replacement(damaged);
}

void DatabaseManager::on_sound_file(const std::function<void()>& action) {
    try {
        notice_others();
        action();
    } catch (const SQLite::Exception& error) {
        // Perhaps its drive was away for a moment. And a file that was write-protected when SQLite opened it stays so
        // for this connection.
        const bool may_work_anew = connection_ && (kind_of(error) == SQLITE_IOERR || kind_of(error) == SQLITE_READONLY);
        if (!may_work_anew) throw_if_refused(error, db_path_);
        if (!is_damage(error) && !may_work_anew) throw;
        try {
            may_work_anew ? reopen() : recover();
            action();
        } catch (const SQLite::Exception& second) {
            throw_if_refused(second, db_path_);
            // So SQLite calls a quota that is used up.
            if (second.getExtendedErrorCode() == SQLITE_IOERR_WRITE) throw StoreRefused("The disk takes no more data");
            throw;
        }
    }
}

void DatabaseManager::in_transaction(const std::function<void()>& action) {
    on_sound_file([&] {
        SQLite::Transaction transaction(connection());
        const int changes = connection().getTotalChanges();
        action();
        if (connection().getTotalChanges() != changes) note_change(connection());
        transaction.commit();
        state_ = state_of(connection());
        disk_progress::note_write();
    });
}

SQLite::Database& DatabaseManager::connection() {
    if (!connection_) throw std::logic_error("The card store is closed.");
    return *connection_;
}

void DatabaseManager::check() {
    on_sound_file([this] {
        reopen();  // the old connection may still remember pages as they were
        ::check(connection());
    });
}

void DatabaseManager::close() { connection_.reset(); }

// --- Writing ---------------------------------------------------------------------------------------------------------

void DatabaseManager::write(const StoreChanges& changes) {
    in_transaction([&] { carry_out(changes); });
}

void DatabaseManager::write_once(const QList<StoreChanges>& changes, const QByteArray& state) {
    in_transaction([&] {
        const bool is_another = is_known_ && state != state_;
        for (const StoreChanges& each : changes) {
            if (knows_mark(each.mark)) continue;
            carry_out(is_another ? with_newer_facts(each) : each);
            exec_for_each(connection(), "INSERT INTO known_marks (mark) VALUES (?)", {each.mark});
        }
    });
}

bool DatabaseManager::knows_mark(const QString& mark) {
    SQLite::Statement row(connection(), "SELECT 1 FROM known_marks WHERE mark = ?");
    bind_text(row, 1, mark);
    return row.executeStep();
}

/// Without a condition, SQLite would write an empty table, too: on a full disk a change that changes nothing would
/// fail.
void DatabaseManager::clear_table(const std::string& name) { connection().exec("DELETE FROM " + name + " WHERE TRUE"); }

/// Whoever has made the changes has not heard yet what the file says of the same listings.
StoreChanges DatabaseManager::with_newer_facts(StoreChanges changes) {
    QStringList ids;
    for (const StoredCard& card : std::as_const(changes.cards)) ids.append(card.id);
    const OnlineFacts facts = facts_that_stay(changes.cards, {.listings = read_rows(ids)});
    QHash<QString, CardRecord> newer;
    for (const StoredCard& card : facts.listings) newer.insert(card.id, *card.data);
    for (StoredCard& card : changes.cards)
        if (newer.contains(card.id)) card.data = newer.value(card.id);
    changes.traces += facts.traces;
    return changes;
}

void DatabaseManager::carry_out(const StoreChanges& told) {
    const StoreChanges changes = is_known_ ? told : with_newer_facts(told);
    if (changes.is_start) {
        if (is_end_noted()) restore_undecided();
        clear_table("deleted");
    }
    const QStringList unknown = restore(changes.restored);
    if (!changes.keeps_all) remember(changes);
    put(changes.cards);
    count_as_kept(unknown);
    for (const SentCard& card : changes.sent) note(card);
    take_back_traces(changes);
    trace_table::add(connection(), changes.traces);
    remove(changes.deleted);
    renumber(changes.order);
    if (changes.keeps_all) clear_table("undecided");
    if (changes.ends_without_saving) connection().exec("INSERT OR IGNORE INTO discarded_session VALUES (1)");
}

void DatabaseManager::save_card(const QString& card_id, int card_number, const CardRecord& data) {
    save_many_cards({{card_id, card_number, data}});
}

void DatabaseManager::save_many_cards(const QList<StoredCard>& cards) {
    if (!cards.isEmpty()) in_transaction([&] { put(cards); });
}

/// What the cards in the list are before this change, unless that is known already.
void DatabaseManager::remember(const StoreChanges& changes) {
    QStringList ids = changes.order;
    for (const StoredCard& card : changes.cards) ids.append(card.id);
    exec_for_each(connection(),
                  "INSERT OR IGNORE INTO undecided (id, card_number, image_path, data_json) "
                  "SELECT ?1, card_number, image_path, data_json "
                  "FROM (SELECT 1) LEFT JOIN listings ON id = ?1",
                  ids);
}

void DatabaseManager::put(const QList<StoredCard>& cards) {
    SQLite::Statement statement(connection(), INSERT);
    for (const StoredCard& card : cards) {
        if (!card.data) throw std::invalid_argument("A card without a record cannot be stored.");
        insert(statement, card.id, card.number, *card.data);
    }
}

void DatabaseManager::note(const SentCard& sent) {
    const bool is_certain = sent.outcome == SentCard::Arrived;
    SQLite::Statement statement(connection(), is_certain ? "UPDATE undecided SET sent_json = NULL, data_json = ?2, "
                                                           "image_path = ?3, card_number = coalesce(card_number, 0) "
                                                           "WHERE id = ?1"
                                                         : "UPDATE undecided SET sent_json = ?2 WHERE id = ?1");
    bind_text(statement, 1, sent.id);
    if (sent.outcome != SentCard::NeverArrived) statement.bind(2, text_of(sent.data));
    if (is_certain) bind_text(statement, 3, sent.data.image_path);
    statement.exec();
}

/// They count as what they were: kept, or not decided yet.
QStringList DatabaseManager::restore(const QStringList& ids) {
    SQLite::Statement known(connection(),
                            "SELECT 1 FROM deleted WHERE id = ?1 UNION ALL "
                            "SELECT 1 FROM undecided WHERE id = ?1");
    QStringList unknown;
    for (const QString& id : ids) {
        known.reset();
        bind_text(known, 1, id);
        if (!known.executeStep()) unknown.append(id);
    }
    exec_for_each(connection(), "INSERT OR IGNORE INTO undecided SELECT * FROM deleted WHERE id = ?", ids);
    exec_for_each(connection(), "DELETE FROM deleted WHERE id = ?", ids);
    return unknown;
}

/// Those that their deletion has left. Others tell of what was sent before a restore, or on another computer.
void DatabaseManager::take_back_traces(const StoreChanges& changes) {
    const QSet<QString> restored(changes.restored.begin(), changes.restored.end());
    QList<EarlierListing> back;
    for (const StoredCard& card : changes.cards)
        if (const auto listing = restored.contains(card.id) ? EarlierListing::of(card.id, *card.data) : std::nullopt)
            back.append(*listing);
    trace_table::remove(connection(), back);
}

/// Of a store that was replaced since the deletion: rather one too many than one too few.
void DatabaseManager::count_as_kept(const QStringList& ids) {
    exec_for_each(connection(),
                  "INSERT OR REPLACE INTO undecided "
                  "SELECT id, card_number, image_path, data_json, NULL FROM listings WHERE id = ?",
                  ids);
}

void DatabaseManager::remove(const QStringList& ids) {
    leave_traces(ids);
    exec_for_each(connection(),
                  "INSERT OR REPLACE INTO deleted SELECT * FROM undecided WHERE id = ?1 UNION ALL "
                  "SELECT id, card_number, image_path, data_json, NULL FROM listings WHERE id = ?1 "
                  "AND NOT EXISTS (SELECT 1 FROM undecided WHERE id = ?1)",
                  ids);
    // Row by row: one statement with all ids would fail as a whole beyond SQLite's limit of parameters.
    for (const char* const table : {"listings", "undecided"})
        exec_for_each(connection(), "DELETE FROM " + std::string(table) + " WHERE id = ?", ids);
}

/// An import that brings a deleted listing back would have its design online twice.
void DatabaseManager::leave_traces(const QStringList& ids) {
    QList<EarlierListing> sent;
    for (const StoredCard& card : read_rows(ids))
        if (const auto listing = card.data ? EarlierListing::of(card.id, *card.data) : std::nullopt)
            sent.append(*listing);
    trace_table::add(connection(), sent);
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

QStringList DatabaseManager::card_ids(Which which) {
    QStringList ids;
    on_sound_file([&] {
        ids.clear();
        SQLite::Statement rows(
            connection(), "SELECT id FROM listings" + condition_for(which) + " ORDER BY card_number ASC, rowid ASC");
        while (rows.executeStep()) ids.append(QString::fromStdString(rows.getColumn(0).getString()));
    });
    return ids;
}

QList<StoredCard> DatabaseManager::load_cards(const QStringList& ids) {
    QList<StoredCard> cards;
    on_sound_file([&] { cards = read_rows(ids); });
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

/// Only rows that may tell of a submission are worth the time to read them.
QList<EarlierListing> DatabaseManager::earlier_listings() {
    QList<EarlierListing> listings;
    on_sound_file([&] {
        listings = trace_table::read(connection());
        SQLite::Statement rows(connection(),
                               "SELECT id, data_json FROM listings WHERE instr(data_json, '\"sent_at\"') "
                               "OR instr(data_json, '\"may_be_submitted\"') OR instr(data_json, '\"Success\"')");
        while (rows.executeStep()) {
            const QString id = QString::fromStdString(rows.getColumn(0).getString());
            const std::optional<CardRecord> record = read_record(rows.getColumn(1), id);
            if (const auto listing = record ? EarlierListing::of(id, *record) : std::nullopt) listings.append(*listing);
        }
    });
    return listings;
}

QList<EarlierListing> DatabaseManager::traces() {
    QList<EarlierListing> traces;
    on_sound_file([&] { traces = trace_table::read(connection()); });
    return traces;
}

int DatabaseManager::count(Which which) {
    int count = 0;
    on_sound_file(
        [&] { count = connection().execAndGet("SELECT count(*) FROM listings" + condition_for(which)).getInt(); });
    return count;
}

// --- What a close decides --------------------------------------------------------------------------------------------

bool DatabaseManager::has_ended_without_saving() {
    bool has_ended = false;
    on_sound_file([&] { has_ended = is_end_noted(); });
    return has_ended;
}

bool DatabaseManager::is_end_noted() {
    return connection().execAndGet("SELECT count(*) FROM discarded_session").getInt() > 0;
}

void DatabaseManager::take_back() {
    in_transaction([this] { restore_undecided(); });
}

void DatabaseManager::restore_undecided() {
    SQLite::Statement sent(connection(),
                           "SELECT undecided.id, coalesce(listings.card_number, 0), undecided.sent_json "
                           "FROM undecided LEFT JOIN listings USING (id) WHERE sent_json IS NOT NULL");
    QList<StoredCard> maybe_online;
    while (sent.executeStep()) {
        const QString id = QString::fromStdString(sent.getColumn(0).getString());
        if (auto data = read_record(sent.getColumn(2), id)) maybe_online.append({id, sent.getColumn(1).getInt(), data});
    }
    connection().exec(
        "DELETE FROM listings WHERE id IN "
        "(SELECT id FROM undecided WHERE data_json IS NULL AND sent_json IS NULL);"
        "INSERT OR REPLACE INTO listings (id, card_number, image_path, data_json) "
        "SELECT id, card_number, image_path, data_json FROM undecided "
        "WHERE data_json IS NOT NULL AND sent_json IS NULL;"
        "DELETE FROM undecided");
    put(maybe_online);
    clear_table("discarded_session");
}

void DatabaseManager::keep_as_they_are() {
    in_transaction([this] {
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
        // Of a store that another program keeps locked it copies nothing, and does not throw.
        if (SQLite::Backup(target, source).executeStep() != SQLITE_DONE)
            throw StoreLocked("Another program is using " + db_path.toStdString());
    }
    store_tables::throw_if_newer(target);
    check(target);
    store_tables::drop_session(target);
}

QString copy_of_card_store(const QString& db_path) { return db_path + u".backup"_s; }

void remove_leftovers_of_card_store(const QString& db_path) {
    for (const QString& file : {readable_copy_of(db_path), copy_of_card_store(db_path)}) QFile::remove(file);
}

void check_card_store(const QString& db_path) {
    // A reader would leave journals of its own behind, where the database has such a mode.
    SQLite::Database database(db_path.toStdString(), SQLite::OPEN_READWRITE);
    store_tables::throw_if_newer(database);
    check(database);
    if (!database.tableExists("listings")) throw std::runtime_error("it holds no listings.");
    // The store has none. A stranger's could delete all listings with the next one that is saved.
    if (database.execAndGet("SELECT count(*) FROM sqlite_master WHERE type = 'trigger'").getInt() > 0)
        throw std::runtime_error("it holds commands.");
}
