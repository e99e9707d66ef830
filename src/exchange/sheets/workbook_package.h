#pragma once

#include "exchange/zip_archive.h"

/// The parts of a workbook that is a ZIP archive (.xlsx, .xlsm, .xlsb), found by what each part says of the others.
class WorkbookPackage {
public:
    explicit WorkbookPackage(const QString& path);

    const QString& workbook() const { return workbook_; }  ///< the name of the part with the list of the sheets
    bool is_binary() const { return workbook_.endsWith(QLatin1StringView(".bin"), Qt::CaseInsensitive); }

    /// Parts that the workbook refers to, by the last word of their type: "sharedStrings", "styles". Empty: none.
    QString part_of_type(const QString& type) const;
    QString sheet(const QString& relation_id) const;  ///< empty for what is no worksheet, such as a chart

    /// A part while it is unpacked, as ZipArchive gives it. Ends the import of a file that goes on for too long.
    std::function<QByteArrayView()> pieces(const QString& part) const;
    QByteArray read(const QString& part) const;  ///< whole; empty for an empty name

private:
    struct Relation {
        QString id;
        QString type;
        QString target;
    };
    QList<Relation> relations_of(const QString& part) const;

    const ZipArchive archive_;
    QString workbook_;
    QList<Relation> relations_;
};
