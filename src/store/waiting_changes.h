#pragma once

#include "foundation/files.h"
#include "store/card_store.h"

/// What a locked store has to learn once it is free, in a file beside it: a program that ended before would otherwise
/// forget what its user typed, and publish again what is online already.
class WaitingChanges {
public:
    explicit WaitingChanges(const QString& store_path);

    void read();  ///< once; throws StoreLocked while another program holds the file
    bool keep(const StoreChanges& changes, QString& problem);  ///< after those that wait already
    void move_into(DatabaseManager& store);                    ///< throws StoreRefused when that has to wait

private:
    bool write(QString& problem);

    UserFile file_;
    bool is_read_ = false;
    QList<StoreChanges> changes_;
};
