#pragma once

#include "foundation/background_task.h"
#include "store/records/card_record.h"

#include <QList>
#include <QStringList>

struct ImportedSheet {
    QList<CardRecord> listings;    ///< one for each row
    QStringList left_out_columns;  ///< names of columns that contain data but are not imported
};

/// Import of the listings in a spreadsheet. If the sheet has columns for edit URLs and for file names of images,
/// unpacks these images from ZIP archives in the spreadsheet's folder.
class ExcelImportWorker {
public:
    explicit ExcelImportWorker(const QString& filepath) : filepath_(filepath) {}

    /// Reads the listings and reports the number of finished rows as progress. Throws a TaskFailure on failure, for
    /// example if none of a filled sheet's column names is known.
    ImportedSheet run(const TaskControl& control) const;

private:
    const QString filepath_;
};
