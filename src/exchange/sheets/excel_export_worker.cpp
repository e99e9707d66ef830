#include "exchange/sheets/excel_export_worker.h"

#include "exchange/sheets/listing_columns.h"
#include "exchange/sheets/text_workbook.h"
#include "foundation/console.h"

using namespace Qt::StringLiterals;

void ExcelExportWorker::run(const TaskControl& control) const {
    if (cards_data_.isEmpty()) throw TaskFailure(TaskError::Content, u"There is no data to export."_s);
    try {
        TextWorkbook workbook(names_of(listing_columns()));
        for (const CardRecord& record : cards_data_) {
            control.throw_if_cancelled();
            workbook.add_row(row_of(listing_columns(), record));
        }
        workbook.save(save_path_);
    } catch (const TaskFailure& failure) {
        control.throw_if_cancelled();
        const QString message = u"Failed to export data to Excel: "_s + failure.error().message;
        console::print(u"[EXPORT WORKER] ERROR: "_s + message);
        throw TaskFailure(failure.error().kind, message);
    }
}
