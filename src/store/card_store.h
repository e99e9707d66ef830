#pragma once

#include "store/card_record.h"

#include <QList>
#include <QString>
#include <QStringList>

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>

namespace SQLite {
class Database;
class Exception;
}  // namespace SQLite

/// A card as the store takes and gives it. A row whose record is damaged comes back without one.
struct StoredCard {
    QString id;
    int number = 0;
    std::optional<CardRecord> data;
};

/// How long the store waits for another program that holds its file.
namespace patience {
inline constexpr std::chrono::milliseconds UNNOTICED{50};  ///< while the user works; it can be tried again
inline constexpr std::chrono::milliseconds SHORT{500};     ///< for an answer that the user has asked for
inline constexpr std::chrono::milliseconds LONG{5000};     ///< at the program's start and end, which can't try again
}  // namespace patience

/// Another program holds the store's file. The store has waited for it as long as it was told, and would again.
class StoreLocked : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// The cards between two runs: one SQLite file with one row for each card. GUI thread only. Every write is one
/// transaction; every failure is thrown (std::exception) and leaves the file as it was. A file that SQLite calls
/// damaged is set aside and a new one made; rows that can still be read are taken over. One that has gone is made anew.
class DatabaseManager {
public:
    explicit DatabaseManager(const QString& db_path, std::chrono::milliseconds patience = patience::LONG);
    ~DatabaseManager();

    void set_patience(std::chrono::milliseconds patience);

    void save_card(const QString& card_id, int card_number, const CardRecord& data);
    void save_many_cards(const QList<StoredCard>& cards);  ///< each with its data
    QStringList card_ids();                                ///< by number, equal numbers in the order they were stored
    QList<StoredCard> load_cards(const QStringList& ids);  ///< those of them that are there
    QList<StoredCard> load_cards() { return load_cards(card_ids()); }
    void delete_card(const QString& card_id);
    void delete_multiple_cards(const QStringList& card_ids);
    void update_card_numbers(const QStringList& card_id_order_list, int first = 1);  ///< in the list's order
    void close();  ///< harmless when closed; nothing reopens it

    /// Where a damaged file went; empty when there was none.
    const QString& set_aside_file() const { return set_aside_file_; }

    /// How often a new file, which lacks cards, has taken the place of one that was damaged or had gone.
    int replacements() const { return replacements_; }

private:
    void open();
    void recover();
    bool find_again(const SQLite::Exception& error);
    void note_replacement(const QString& set_aside_file);
    void on_sound_file(const std::function<void()>& action);  ///< again when the file had to be replaced
    void write(const std::function<void()>& action);          ///< as one transaction
    SQLite::Database& connection();
    QList<StoredCard> read_rows(const QStringList& ids);

    const QString db_path_;
    std::chrono::milliseconds patience_;
    QString set_aside_file_;
    int replacements_ = 0;
    std::unique_ptr<SQLite::Database> connection_;
};
