#pragma once

#include "foundation/background_task.h"
#include "store/card_record.h"

#include <QList>

/// Writes listings into a new workbook that the import reads back. It replaces an older file of that name only when
/// it is complete. Throws a TaskFailure that says why there is no workbook.
class ExcelExportWorker {
public:
    ExcelExportWorker(const QList<CardRecord>& cards_data, const QString& save_path)
        : cards_data_(cards_data), save_path_(save_path) {}

    void run(const TaskControl& control) const;

private:
    const QList<CardRecord> cards_data_;
    const QString save_path_;
};
