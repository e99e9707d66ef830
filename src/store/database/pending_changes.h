#pragma once

#include "foundation/files.h"
#include "store/database/database_manager.h"

#include <utility>

QString pending_changes_path(const QString& store_path);

/// Changes that can't be written to the store yet, for example because another program has locked it. They are kept in
/// a file beside the store until they can be applied, so that nothing is lost if the program ends first.
class PendingChanges {
public:
    explicit PendingChanges(const QString& store_path);

    /// Reads the file, unless it has already been read. Throws a StoreLocked if the file exists but can't be read, and
    /// a NewerStore if this version of the program doesn't support its format.
    void read();

    /// Appends changes to the pending ones. `store_state` is the last known DatabaseManager::state(), or empty if
    /// unknown. Returns false and sets `problem` if the pending-changes file can't be read or written.
    bool add(const StoreChanges& changes, const QByteArray& store_state, QString& problem);
    /// Writes the changes to the store, then deletes the file. Throws a StoreUnavailable if the caller must try again
    /// later.
    void apply_to(DatabaseManager& store);

    /// Returns whether changes were lost because the file was damaged. Returns true only once for each loss.
    bool take_loss_flag() { return std::exchange(has_loss_, false); }

private:
    bool write(QString& problem);

    UserFile file_;
    bool is_read_ = false;
    bool has_loss_ = false;
    QList<StoreChanges> changes_;
    QByteArray store_state_;  ///< DatabaseManager::state() when the first of the changes was added
};
