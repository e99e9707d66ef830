#pragma once

#include "exchange/zip_archive.h"
#include "foundation/background_task.h"

#include <QHash>

#include <map>
#include <memory>

/// Images in ZIP archives in the folder of a spreadsheet, which refers to them only by file name. Each image is
/// unpacked on first use, into a folder beside the spreadsheet.
class ArchiveImages {
public:
    /// Searches a few ZIP archives beside the spreadsheet for the given file names.
    ArchiveImages(const QString& spreadsheet, const QStringList& wanted_names, const TaskControl& control);

    QString resolve(const QString& name);  ///< returns the path of the unpacked image; null if none could be unpacked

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

QString build_renamed_filename(const QString& original_name);  ///< returns a name that is valid on every system
