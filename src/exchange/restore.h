#pragma once

#include "exchange/backup.h"
#include "store/database/known_submissions.h"

#include <QSettings>

#include <functional>

/// Replaces the user's data with the contents of a backup: either all intact items or none of them.
namespace restore {

/// Callback that adds this computer's own values, such as the stored login, to restored settings.
using AdaptSettings = std::function<void(QSettings& restored)>;

/// Result of unpacking the chosen items. Only the items in `intact` can replace the current data.
struct UnpackedBackup {
    QList<BackupItem> intact;
    QList<BackupItem> missing;
    QList<BackupItem> damaged;
    QList<BackupItem> newer;  ///< items that a newer version of the program saved in an unknown format
};

/// Unpacks the chosen items into a separate folder and checks them, without changing the current data. Throws a
/// TaskFailure on failure, and also if no item is intact.
UnpackedBackup unpack(const QString& archive, const QList<BackupItem>& items, const AdaptSettings& adapt,
                      const TaskControl& control);

/// Copies the submissions recorded in the current card database to the one unpacked from the backup, because restoring
/// a backup doesn't change which designs are online. Also copies `unsaved`, the submissions that could not be written
/// to the current database. The current database must not be open. On failure, deletes all files unpacked from the
/// backup and throws a TaskFailure.
void merge_known_submissions(const KnownSubmissions& unsaved);

/// Replaces the user's current files with those unpacked from the backup. The program must have closed all of these
/// files. On failure, puts the current files back and throws a TaskFailure.
void replace_files();

/// Returns whether a restore has failed or was interrupted, and some of the previous data has not been put back yet.
bool is_rollback_pending();

/// Puts the previous data back if the program ended while replace_files() was running. Must be called before anything
/// reads the user's data. Throws a TaskFailure on failure.
void roll_back_interrupted_restore();

/// Deletes the folders of finished restores, which can take a long time. Doesn't disturb a restore that is running.
void remove_leftovers();

}  // namespace restore
