#pragma once

#include "foundation/files.h"
#include "store/database/database_manager.h"

#include <utility>

QString waiting_changes_file(const QString& store_path);

/// What a locked store has to learn once it is free, in a file beside it: a program that ended before would otherwise
/// forget what its user typed, and publish again what is online already.
class WaitingChanges {
public:
    explicit WaitingChanges(const QString& store_path);

    /// Reads the file once. Throws a StoreLocked while another program holds it, and a NewerStore when a newer version
    /// has written it.
    void read();

    /// After those that wait already. `store_state` is the store's as it was last seen; empty: nobody has seen it.
    bool keep(const StoreChanges& changes, const QByteArray& store_state, QString& problem);
    void move_into(DatabaseManager& store);  ///< throws StoreRefused when that has to wait

    /// Whether the file was damaged: what waited in it is missing, and stays so; told once.
    bool was_lost() { return std::exchange(was_lost_, false); }

private:
    bool write(QString& problem);

    UserFile file_;
    bool is_read_ = false;
    bool was_lost_ = false;
    QList<StoreChanges> changes_;
    QByteArray store_state_;  ///< when the first of them came
};
