#pragma once

#include "foundation/background_task.h"
#include "store/records/card_record.h"

#include <QList>

/// Export of listings to a workbook. Replaces an existing file only once the new workbook has been written and checked
/// by put_readable_workbook(). Throws a TaskFailure on failure.
class ExcelExportWorker {
public:
    ExcelExportWorker(const QList<CardRecord>& cards_data, const QString& save_path)
        : cards_data_(cards_data), save_path_(save_path) {}

    void run(const TaskControl& control) const;

private:
    const QList<CardRecord> cards_data_;
    const QString save_path_;
};

/// Checks that the workbook `new_file` is readable, or only too large for the import, and moves it to `path`. On
/// failure, deletes `new_file` and throws a TaskFailure.
void put_readable_workbook(const QString& new_file, const QString& path, const TaskControl& control);
