#include "exchange/sheets/excel_export_worker.h"

#include "exchange/sheets/listing_columns.h"
#include "exchange/sheets/text_workbook.h"
#include "foundation/console.h"

using namespace Qt::StringLiterals;

namespace {

QStringList row_of(const CardRecord& record) {
    QStringList row{record.image_path, record.second_image_path, record.template_name, record.edit_url};
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : SHEET_FIELDS) row.append(record.texts.text(language, field).trimmed());
    return row;
}

}  // namespace

void ExcelExportWorker::run(const TaskControl& control) const {
    if (cards_data_.isEmpty()) throw TaskFailure(TaskError::Content, u"There is no data to export."_s);
    try {
        TextWorkbook workbook(listing_columns());
        for (const CardRecord& record : cards_data_) {
            control.throw_if_cancelled();
            workbook.add_row(row_of(record));
        }
        workbook.save(save_path_);
    } catch (const TaskFailure& failure) {
        control.throw_if_cancelled();
        const QString message = u"Failed to export data to Excel: "_s + failure.error().message;
        console::print(u"[EXPORT WORKER] ERROR: "_s + message);
        throw TaskFailure(failure.error().kind, message);
    }
}
