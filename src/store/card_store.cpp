#include "store/card_store.h"

#include "foundation/debug_log.h"
#include "foundation/files.h"

#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

#include <QFile>

#include <stdexcept>

using namespace Qt::StringLiterals;

namespace {

constexpr const char* CREATE =
    "CREATE TABLE IF NOT EXISTS listings ("
    "id TEXT PRIMARY KEY, card_number INTEGER, image_path TEXT, data_json TEXT)";
constexpr const char* INSERT =
    "INSERT OR REPLACE INTO listings (id, card_number, image_path, data_json) VALUES (?, ?, ?, ?)";

int kind_of(const SQLite::Exception& error) { return error.getErrorCode() & 0xff; }

bool is_damage(const SQLite::Exception& error) {
    return kind_of(error) == SQLITE_CORRUPT || kind_of(error) == SQLITE_NOTADB;
}

void bind_text(SQLite::Statement& statement, int index, const QString& text) {
    if (text.isNull())
        statement.bind(index);
    else
        statement.bind(index, text.toStdString());
}

void insert(SQLite::Statement& statement, const QString& id, int number, const CardRecord& data) {
    statement.reset();
    bind_text(statement, 1, id);
    statement.bind(2, number);
    bind_text(statement, 3, data.image_path);
    statement.bind(4, json::dump_line(data.to_json()).toStdString());
    statement.exec();
}

std::optional<CardRecord> read_record(const SQLite::Column& data_json, const QString& id) {
    try {
        return CardRecord::from_json(json::parse(QByteArray::fromStdString(data_json.getString())));
    } catch (const std::exception& error) {
        log_warning(u"The stored record of %1 is damaged: %2"_s.arg(id, QString::fromUtf8(error.what())));
        return std::nullopt;
    }
}

/// Copies every row that can still be read, from both ends, since damage in the middle stops a read.
void copy_readable_rows(const QString& damaged, SQLite::Database& fresh) {
    for (const char* order : {"ASC", "DESC"}) {
        try {
            SQLite::Database old(damaged.toStdString(), SQLite::OPEN_READONLY);
            SQLite::Statement rows(old, "SELECT id, card_number, image_path, data_json FROM listings ORDER BY rowid " +
                                            std::string(order));
            SQLite::Statement copy(fresh,
                                   "INSERT OR IGNORE INTO listings (id, card_number, image_path, data_json) "
                                   "VALUES (?, ?, ?, ?)");
            while (rows.executeStep()) {
                copy.reset();
                copy.bind(1, rows.getColumn(0).getString());
                copy.bind(2, rows.getColumn(1).getInt());
                copy.bind(3, rows.getColumn(2).getString());
                copy.bind(4, rows.getColumn(3).getString());
                copy.exec();
            }
            return;
        } catch (const SQLite::Exception& error) {
            // What may work later must not leave cards behind now.
            if (kind_of(error) == SQLITE_FULL || kind_of(error) == SQLITE_BUSY) throw;
        }
    }
}

}  // namespace

DatabaseManager::DatabaseManager(const QString& db_path, std::chrono::milliseconds patience)
    : db_path_(db_path), patience_(patience) {
    on_sound_file([this] { open(); });
}

DatabaseManager::~DatabaseManager() = default;

void DatabaseManager::set_patience(std::chrono::milliseconds patience) {
    patience_ = patience;
    if (connection_) connection_->setBusyTimeout(static_cast<int>(patience.count()));
}

void DatabaseManager::open() {
    auto connection = std::make_unique<SQLite::Database>(
        db_path_.toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE, static_cast<int>(patience_.count()));
    connection->exec(CREATE);
    connection_ = std::move(connection);
    files::make_private(db_path_);
}

/// Whoever holds a file open that was deleted or replaced, or whose drive was away for a moment, can never write again.
bool DatabaseManager::find_again(const SQLite::Exception& error) {
    const bool is_gone = error.getExtendedErrorCode() == SQLITE_READONLY_DBMOVED || !QFile::exists(db_path_);
    if (!connection_ || (!is_gone && kind_of(error) != SQLITE_IOERR)) return false;
    files::restore_folder(db_path_);
    open();
    if (is_gone) note_replacement({});
    return true;
}

void DatabaseManager::note_replacement(const QString& set_aside_file) {
    ++replacements_;
    set_aside_file_ = set_aside_file;
}

/// The new file is complete before it takes the damaged one's place: a full disk must not cost rows.
void DatabaseManager::recover() {
    const QString fresh = db_path_ + u".new"_s;
    const QString damaged = files::damaged_name(db_path_);
    QFile::remove(fresh);
    {
        SQLite::Database database(fresh.toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE);
        SQLite::Transaction transaction(database);
        database.exec(CREATE);
        copy_readable_rows(db_path_, database);
        transaction.commit();
    }
    connection_.reset();  // some systems rename no open file
    const bool is_replaced = files::move(db_path_, damaged) && files::move(fresh, db_path_);
    if (is_replaced) {
        for (const QString& journal : {u"-journal"_s, u"-wal"_s, u"-shm"_s})
            if (QFile::exists(db_path_ + journal)) files::move(db_path_ + journal, damaged + journal);
        log_warning(u"The card store was damaged and is now %1"_s.arg(damaged));
        note_replacement(damaged);
    } else {
        files::move(damaged, db_path_);
    }
    open();
    if (!is_replaced) throw std::runtime_error("The damaged card store cannot be replaced: " + db_path_.toStdString());
}

void DatabaseManager::on_sound_file(const std::function<void()>& action) {
    try {
        action();
    } catch (const SQLite::Exception& error) {
        // Windows lets another program keep SQLite from so much as opening the file.
        const bool is_held = kind_of(error) == SQLITE_CANTOPEN && files::is_held(db_path_);
        if (kind_of(error) == SQLITE_BUSY || is_held)
            throw StoreLocked("Another program is using " + db_path_.toStdString());
        if (kind_of(error) == SQLITE_FULL) throw std::runtime_error("The disk is full");
        if (is_damage(error))
            recover();
        else if (!find_again(error))
            throw;
        action();
    }
}

void DatabaseManager::write(const std::function<void()>& action) {
    on_sound_file([&] {
        SQLite::Transaction transaction(connection());
        action();
        transaction.commit();
    });
}

SQLite::Database& DatabaseManager::connection() {
    if (!connection_) throw std::logic_error("The card store is closed.");
    return *connection_;
}

void DatabaseManager::save_card(const QString& card_id, int card_number, const CardRecord& data) {
    save_many_cards({{card_id, card_number, data}});
}

void DatabaseManager::save_many_cards(const QList<StoredCard>& cards) {
    if (cards.isEmpty()) return;
    write([&] {
        SQLite::Statement statement(connection(), INSERT);
        for (const StoredCard& card : cards) {
            if (!card.data) throw std::invalid_argument("A card without a record cannot be stored.");
            insert(statement, card.id, card.number, *card.data);
        }
    });
}

QStringList DatabaseManager::card_ids() {
    QStringList ids;
    on_sound_file([&] {
        ids.clear();
        SQLite::Statement rows(connection(), "SELECT id FROM listings ORDER BY card_number ASC, rowid ASC");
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

void DatabaseManager::delete_card(const QString& card_id) { delete_multiple_cards({card_id}); }

void DatabaseManager::delete_multiple_cards(const QStringList& card_ids) {
    // Row by row: one statement with all ids would fail as a whole beyond SQLite's limit of parameters.
    write([&] {
        SQLite::Statement statement(connection(), "DELETE FROM listings WHERE id = ?");
        for (const QString& id : card_ids) {
            statement.reset();
            bind_text(statement, 1, id);
            statement.exec();
        }
    });
}

void DatabaseManager::update_card_numbers(const QStringList& card_id_order_list, int first) {
    write([&] {
        SQLite::Statement statement(connection(),
                                    "UPDATE listings SET card_number = ?1 WHERE id = ?2 AND card_number <> ?1");
        int number = first;
        for (const QString& id : card_id_order_list) {
            statement.reset();
            statement.bind(1, number++);
            bind_text(statement, 2, id);
            statement.exec();
        }
    });
}

void DatabaseManager::close() { connection_.reset(); }
