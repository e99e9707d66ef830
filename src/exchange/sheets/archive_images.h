#pragma once

#include "exchange/zip_archive.h"
#include "foundation/background_task.h"

#include <QHash>

#include <map>
#include <memory>

/// Images that a spreadsheet names by their file name only, and that lie in ZIP archives beside it. Each is unpacked
/// when it is first asked for, into a folder beside the spreadsheet.
class ArchiveImages {
public:
    /// Looks which archive holds which of the wanted names.
    ArchiveImages(const QString& spreadsheet, const QStringList& wanted_names, const TaskControl& control);

    QString resolve(const QString& name);  ///< the image's path; null when there is none

private:
    struct Entry {
        QString archive;
        qsizetype member;
    };
    QString extract(const Entry& entry, const QString& name);

    const TaskControl& control_;
    QString target_folder_;
    std::map<QString, std::unique_ptr<ZipArchive>> archives_;
    QHash<QString, Entry> index_;
    QHash<QString, QString> extracted_;
};

QString build_renamed_filename(const QString& original_name);  ///< one that every system can store
