#pragma once

#include "exchange/zip_archive.h"

/// Workbook in a ZIP archive (.xlsx, .xlsm, .xlsb). Its parts refer to each other by relationships, which this class
/// resolves.
class WorkbookPackage {
public:
    explicit WorkbookPackage(const QString& path);

    const QString& workbook() const { return workbook_; }  ///< name of the part that lists the sheets
    bool is_binary() const { return workbook_.endsWith(QLatin1StringView(".bin"), Qt::CaseInsensitive); }

    /// Returns the name of the workbook part of the given type, such as "sharedStrings"; empty if there is none.
    QString part_of_type(const QString& type) const;
    /// Returns the name of the part that contains the worksheet with this relationship ID; empty if the sheet is
    /// something else, such as a chart.
    QString sheet(const QString& relation_id) const;

    /// Returns a function that unpacks a part piece by piece. Each piece is valid until the next call; the last one is
    /// empty. The function throws TooLarge when the pieces exceed 2 GB.
    std::function<QByteArrayView()> pieces(const QString& part) const;
    QByteArray read(const QString& part) const;  ///< returns the whole part; empty if it doesn't exist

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
