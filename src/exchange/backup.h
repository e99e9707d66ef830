#pragma once

#include "foundation/background_task.h"

#include <QByteArray>
#include <QList>
#include <QStringList>

/// File or folder of the user's data that can be backed up. It has the same name in the backup as in the data folder.
struct BackupItem {
    enum Kind { Cards, Prices, Colors, Templates, Settings, BrowserProfile };

    QString name;  ///< name shown to the user
    QString path;
    Kind kind;

    QString file_name() const;

    /// Roughly checks `bytes`, the content of this item's file. Returns a description of the damage; empty if none was
    /// found. Not supported for Cards and BrowserProfile.
    QString find_damage(const QByteArray& bytes) const;
};
const QList<BackupItem>& backup_items();

/// Packs `copy`, a copy of the card database, into a backup archive in the same folder, deletes the copy, and returns
/// the archive's path. If the copy doesn't exist, returns the path of the archive from an earlier call, or an empty
/// string if there is none. On failure, keeps the copy and throws a TaskFailure.
QString convert_copy_to_backup(const QString& copy, const TaskControl& control);

/// Backup of the chosen items in a ZIP archive. Leaves out prices, colors, templates or settings whose file can't be
/// used.
class Backup {
public:
    /// Reads prices, colors, templates and settings immediately, so that later changes to them don't affect the
    /// backup. Leaves out the settings named in `private_settings`, and throws a TaskFailure if that fails.
    Backup(const QList<BackupItem>& items, const QStringList& private_settings);

    const QList<BackupItem>& left_out() const { return left_out_; }

    /// Writes the archive, which replaces an existing one only once it is complete. Throws a TaskFailure on failure.
    void write(const QString& archive, const TaskControl& control) const;

private:
    struct SmallFile {
        QString name;
        QByteArray bytes;
    };
    QList<SmallFile> small_files_;
    QList<BackupItem> left_out_;
    QString cards_file_;
    QString profile_folder_;
};
