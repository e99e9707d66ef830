#pragma once

#include "foundation/background_task.h"
#include "store/records/card_record.h"

#include <QList>

/// Writes listings into a new workbook that the import reads back. It replaces an older file of that name only when
/// it is complete and can be read again. Throws a TaskFailure that says why there is no workbook.
class ExcelExportWorker {
public:
    ExcelExportWorker(const QList<CardRecord>& cards_data, const QString& save_path)
        : cards_data_(cards_data), save_path_(save_path) {}

    void run(const TaskControl& control) const;

private:
    const QList<CardRecord> cards_data_;
    const QString save_path_;
};

/// Gives a new workbook its place and name if it can be read; else it is removed. Throws a TaskFailure.
void put_readable_workbook(const QString& fresh, const QString& path, const TaskControl& control);
