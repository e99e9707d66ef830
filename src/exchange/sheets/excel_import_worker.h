#pragma once

#include "foundation/background_task.h"
#include "store/card_record.h"

#include <QList>

/// Reads the listings of a spreadsheet: one for each row, with its images taken out of archives beside it where the
/// rows name them. Throws a TaskFailure that says why there are none.
class ExcelImportWorker {
public:
    explicit ExcelImportWorker(const QString& filepath) : filepath_(filepath) {}

    /// Reports the rows read so far. Empty when the sheet has none.
    QList<CardRecord> run(const TaskControl& control) const;

private:
    const QString filepath_;
};
