#pragma once

#include "foundation/background_task.h"

#include <QByteArray>
#include <QList>
#include <QStringList>

/// A file or folder of the user's data that a backup can hold. It has the same name there as in the data folder.
struct BackupItem {
    enum Kind { Cards, Prices, Colors, Templates, Settings, BrowserProfile };

    QString name;  ///< as people call it
    QString path;
    Kind kind;

    QString file_name() const;
};
const QList<BackupItem>& backup_items();

/// Packs chosen items into a ZIP archive.
class Backup {
public:
    /// Takes the small files as they are now: the user may go on working while the rest is packed. The private settings
    /// stay on this computer.
    Backup(const QList<BackupItem>& items, const QStringList& private_settings);

    /// Replaces an older archive only when the new one is complete. Throws a TaskFailure.
    void write(const QString& archive, const TaskControl& control) const;

private:
    struct SmallFile {
        QString name;
        QByteArray bytes;
    };
    QList<SmallFile> small_files_;
    QString cards_file_;
    QString profile_folder_;
};
