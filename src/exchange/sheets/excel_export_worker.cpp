/*
 * Writes the listings to a workbook next to the target, with ".new" added to its name, and reads
 * that file back before it takes the target's place. If writing or reading fails, the existing
 * file stays as it was.
 */
#include "exchange/sheets/excel_export_worker.h"

#include "exchange/sheets/listing_columns.h"
#include "exchange/sheets/sheet_reader.h"
#include "exchange/sheets/text_workbook.h"
#include "foundation/console.h"
#include "foundation/files.h"

#include <QFile>

using namespace Qt::StringLiterals;

void ExcelExportWorker::run(const TaskControl& control) const {
    if (cards_data_.isEmpty()) throw TaskFailure(TaskError::Content, u"There is no data to export."_s);
    try {
        TextWorkbook workbook(names_of(listing_columns()));
        for (const CardRecord& record : cards_data_) {
            control.throw_if_cancelled();
            workbook.add_row(row_of(listing_columns(), record));
        }
        const QString new_file = save_path_ + u".new"_s;
        workbook.save(new_file);
        put_readable_workbook(new_file, save_path_, control);
    } catch (const TaskFailure& failure) {
        // If the task was cancelled in the meantime, this leaves the handler before the failure is
        // logged and reported as an export error.
        control.throw_if_cancelled();
        const QString message = u"Failed to export data to Excel: "_s + failure.error().message;
        console::print(u"[EXPORT WORKER] ERROR: "_s + message);
        throw TaskFailure(failure.error().kind, message);
    }
}

void put_readable_workbook(const QString& new_file, const QString& path, const TaskControl& control) {
    try {
        // The inner handler ends before the move, so a workbook that is too large still reaches
        // `path`, while other failures skip the move.
        try {
            read_sheet(new_file, control);
        } catch (const TooLarge&) {  // not an error: the exported workbook is valid, but too large for the import
        }
        QString reason;
        if (!files::move(new_file, path, &reason)) throw TaskFailure(TaskError::File, reason);
    } catch (const TaskFailure&) {
        QFile::remove(new_file);
        throw;
    }
}
