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

    /// Why a small file of this kind is of no use. Empty: it is whole.
    QString damage_of(const QByteArray& bytes) const;
};
const QList<BackupItem>& backup_items();

/// Makes a backup out of a copy of the card store, in the copy's place: a restore takes it like any other. Gives its
/// path, nothing when the copy has gone. Throws a TaskFailure, and then the copy stays.
QString pack_copied_cards(const QString& copy, const TaskControl& control);

/// Packs chosen items into a ZIP archive. Those whose small file can't be read or is damaged are left out.
class Backup {
public:
    /// Takes the small files as they are now: the user may go on working while the rest is packed. The private settings
    /// stay on this computer.
    Backup(const QList<BackupItem>& items, const QStringList& private_settings);

    const QList<BackupItem>& left_out() const { return left_out_; }

    /// Replaces an older archive only when the new one is complete. Throws a TaskFailure.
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
