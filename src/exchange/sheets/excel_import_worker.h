#pragma once

#include "foundation/background_task.h"
#include "store/records/card_record.h"

#include <QList>
#include <QStringList>

struct ImportedSheet {
    QList<CardRecord> listings;    ///< one for each row
    QStringList left_out_columns;  ///< what stands there is of no use to the import
};

/// Reads the listings of a spreadsheet, with their images taken out of archives beside it where the rows name them.
/// Throws a TaskFailure that says why there are none.
class ExcelImportWorker {
public:
    explicit ExcelImportWorker(const QString& filepath) : filepath_(filepath) {}

    /// Reports the rows read so far. Without listings when the sheet has no rows.
    ImportedSheet run(const TaskControl& control) const;

private:
    const QString filepath_;
};
