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

/// Only somebody else can change it: the disk is full, or the file is write-protected. The same works later.
class StoreRefused : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// Another program holds the store's file. The store has waited for it as long as it was told, and would again.
class StoreLocked : public StoreRefused {
public:
    using StoreRefused::StoreRefused;
};

/// A later version of the program has made the file. This version can't read it, and must not change it.
class NewerStore : public StoreRefused {
public:
    NewerStore();
};

/// The cards between two runs: one SQLite file with a row for each card. Every write is one transaction; every failure
/// is thrown (std::exception) and leaves the file as it was. A file that SQLite calls damaged is set aside and a new
/// one made; rows that can still be read are taken over. One that has gone, or that somebody emptied, is made anew.
///
/// A second table remembers what the cards in the list were like before the user worked on them, until a close decides
/// what becomes of that work: kept, or taken back. Another one remembers listings that were sent and have gone.
///
/// When others have put another file in its place, or written into it, that one may lack any of the cards, and know
/// more of their designs. So whoever watches is told before anything more is read or written; and until the list knows
/// that file, too, no older knowledge goes over a newer one.
class DatabaseManager {
public:
    explicit DatabaseManager(const QString& db_path, std::chrono::milliseconds patience = std::chrono::seconds(5));
    ~DatabaseManager();

    void write(const StoreChanges& changes);

    /// What has waited in a file beside the store, all of it in one piece, but for what has a known mark. `state` is
    /// the store's when that began to wait.
    void write_once(const QList<StoreChanges>& changes, const QByteArray& state);
    void save_card(const QString& card_id, int card_number, const CardRecord& data);  ///< for good
    void save_many_cards(const QList<StoredCard>& cards);                             ///< the same, each with its data

    enum class Which { All, Undecided };
    QStringList card_ids(Which which = Which::All);        ///< by number, equal numbers in the order they were stored
    QList<StoredCard> load_cards(const QStringList& ids);  ///< those of them that are there
    QList<StoredCard> load_cards() { return load_cards(card_ids()); }
    QList<EarlierListing> earlier_listings();  ///< those that are there, and the traces of others
    QList<EarlierListing> traces();
    int count(Which which);

    bool has_ended_without_saving();  ///< and take_back() has not followed yet
    void take_back();                 ///< all cards that no close has decided on: they are as they were before
    void keep_as_they_are();          ///< the same cards; a new file does not know what they were before
    void check();                     ///< reads all of the file; damage is dealt with as anywhere else
    void close();                     ///< harmless when closed; nothing reopens it

    /// Where a damaged file went; empty when there was none.
    const QString& set_aside_file() const { return set_aside_file_; }

    /// Hears when the file is another one, and where a damaged one went. What it throws keeps anything from being
    /// written, and it hears of that file again.
    using Watcher = std::function<void(const QString& damaged_file)>;
    void when_replaced(Watcher watcher) { when_replaced_ = std::move(watcher); }
    void count_as_known() { is_known_ = true; }         ///< the list has taken over what it says
    const QByteArray& state() const { return state_; }  ///< another one after each change, whoever made it

private:
    void open();
    void recover();
    void notice_others();
    void reopen();
    void tell_replacement(const QString& damaged_file = {});
    void on_sound_file(const std::function<void()>& action);  ///< again when the file had to be replaced
    void in_transaction(const std::function<void()>& action);
    SQLite::Database& connection();

    void carry_out(const StoreChanges& changes);
    StoreChanges with_newer_facts(StoreChanges changes);
    bool knows_mark(const QString& mark);
    bool is_end_noted();
    void restore_undecided();
    void clear_table(const std::string& name);
    void remember(const StoreChanges& changes);
    void note(const SentCard& sent);
    void put(const QList<StoredCard>& cards);
    QStringList restore(const QStringList& ids);  ///< gives those that it knows nothing of
    void take_back_traces(const StoreChanges& changes);
    void count_as_kept(const QStringList& ids);
    void remove(const QStringList& ids);
    void leave_traces(const QStringList& ids);
    void renumber(const QStringList& order);
    QList<StoredCard> read_rows(const QStringList& ids);

    const QString db_path_;
    const std::chrono::milliseconds patience_;
    QString set_aside_file_;
    std::unique_ptr<SQLite::Database> connection_;
    QByteArray state_;
    bool is_known_ = true;  ///< by the list
    Watcher when_replaced_;
};

/// A copy of a card store for a backup, as it is at one moment: checked, and with nothing left to be decided. Throws a
/// std::exception.
void copy_card_store(const QString& db_path, const QString& copy);

QString copy_of_card_store(const QString& db_path);  ///< where it lies while the backup is made

/// Removes what a program that was killed has left beside the store.
void remove_leftovers_of_card_store(const QString& db_path);

/// Throws when SQLite finds the file damaged or when it holds no listings, and a NewerStore when a newer version of the
/// program has made it.
void check_card_store(const QString& db_path);
