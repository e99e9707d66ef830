#pragma once

#include "foundation/files.h"
#include "store/card_store.h"

#include <utility>

QString waiting_changes_file(const QString& store_path);

/// What a locked store has to learn once it is free, in a file beside it: a program that ended before would otherwise
/// forget what its user typed, and publish again what is online already.
class WaitingChanges {
public:
    explicit WaitingChanges(const QString& store_path);

    void read();  ///< once; throws StoreLocked while another program holds the file
    bool keep(const StoreChanges& changes, QString& problem);  ///< after those that wait already
    void move_into(DatabaseManager& store);                    ///< throws StoreRefused when that has to wait

    /// Whether the file was damaged: what waited in it is missing, and stays so; told once.
    bool was_lost() { return std::exchange(was_lost_, false); }

private:
    bool write(QString& problem);

    UserFile file_;
    bool is_read_ = false;
    bool was_lost_ = false;
    QList<StoreChanges> changes_;
};
