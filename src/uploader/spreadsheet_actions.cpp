#include "uploader/spreadsheet_actions.h"

#include "exchange/sheets/excel_export_worker.h"
#include "exchange/sheets/import_template.h"
#include "foundation/app_config.h"
#include "foundation/background_task.h"
#include "foundation/clock.h"
#include "store/list/card_deck.h"
#include "uploader/spreadsheet_import.h"
#include "widgets/desktop.h"
#include "widgets/info_dialog.h"

#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace {

QString new_workbook_path(const QString& folder, const QString& name) {
    return QDir(folder).filePath(name + clock_time::readable_timestamp(clock_time::now()) + u".xlsx"_s);
}

QString saved_file_text(const QString& path) { return u"File saved to:\n"_s + QDir::toNativeSeparators(path); }

InfoOptions success_options(const QString& details) {
    return {.details = details, .icon_name = u"fa5s.check-circle"_s, .icon_color = AppConfig::SUCCESS_COLOR};
}

/// Returns whether the task was cancelled. This only happens when the program closes, so no message is needed.
bool was_cancelled(const TaskError& error) { return error.kind == TaskError::Cancelled; }

}  // namespace

SpreadsheetActions::SpreadsheetActions(CardDeck& deck, CardHistory& history, const RunEligibility& eligibility,
                                       QWidget* page)
    : QObject(page), deck_(deck), history_(history), eligibility_(eligibility), page_(page) {}

void SpreadsheetActions::stop() {
    for (auto* const import : findChildren<SpreadsheetImport*>()) import->stop();
}

void SpreadsheetActions::show_failure(const QString& title, const QString& message, const QString& details,
                                      const QString& icon_name) const {
    InfoDialog::show_deferred(page_, title, message,
                              {.details = details, .icon_name = icon_name, .icon_color = AppConfig::DANGER_COLOR});
}

// --- Import ----------------------------------------------------------------------------------------------------------

void SpreadsheetActions::start_import_process(const QString& file_path) {
    const QString path = !file_path.isEmpty()
                             ? file_path
                             : desktop().open_file({.parent = page_,
                                                    .title = u"Select Excel File"_s,
                                                    .filter = u"Excel Files (*.xlsx *.xls *.xlsm *.xlsb)"_s});
    if (path.isEmpty()) return;
    if (!QFileInfo(path).isFile()) {
        InfoDialog::show_message(page_, u"Import Error"_s, u"The selected file could not be found."_s,
                                 {.icon_name = u"fa5s.times-circle"_s, .icon_color = AppConfig::DANGER_COLOR});
        return;
    }
    auto* const import = new SpreadsheetImport(deck_, history_, eligibility_, page_, this);
    import->start(path);
}

// --- Export ----------------------------------------------------------------------------------------------------------

void SpreadsheetActions::start_export_process() {
    if (deck_.selected_cards().isEmpty()) {
        InfoDialog::show_message(page_, u"No Listings Selected"_s,
                                 u"Please select the listings you want to export by checking the box on each card."_s);
        return;
    }
    const QString folder =
        desktop().choose_folder({.parent = page_, .title = u"Select Folder to Save Exported File"_s});
    if (folder.isEmpty()) return;

    QList<CardRecord> records;
    for (const Card* const card : deck_.selected_cards()) records.append(card->record());
    const QString path = new_workbook_path(folder, u"Vantrelle_Export_"_s);
    run_in_background(
        pools::high_priority(pools::files()), this,
        [records, path](const TaskControl& control) { ExcelExportWorker(records, path).run(control); },
        [this, path, count = records.size()](const TaskResult<>& result) {
            if (result)
                InfoDialog::show_deferred(page_, u"Export Successful"_s,
                                          u"%1 selected listings have been exported."_s.arg(count),
                                          success_options(saved_file_text(path)));
            else if (!was_cancelled(result.error()))
                show_failure(u"Export Failed"_s, u"An error occurred while writing the Excel file."_s,
                             result.error().message);
        });
}

// --- Import template -------------------------------------------------------------------------------------------------

void SpreadsheetActions::download_template_file() {
    const QString folder =
        desktop().choose_folder({.parent = page_,
                                 .title = u"Select Folder to Save Template"_s,
                                 .start = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation)});
    if (folder.isEmpty()) return;
    const QString path = new_workbook_path(folder, u"Vantrelle_Import_Template_"_s);
    run_in_background(
        pools::high_priority(pools::files()), this, [path] { write_import_template(path); },
        [this, folder, path](const TaskResult<>& result) {
            if (result) {
                desktop().open_link(QUrl::fromLocalFile(folder));
                InfoDialog::show_deferred(page_, u"Success"_s, u"Template created successfully."_s,
                                          success_options(saved_file_text(path)));
                return;
            }
            const QString reason = u"\n\nError: "_s + result.error().message;
            if (result.error().kind == TaskError::Permission)
                show_failure(u"Permission Denied"_s, u"Could not save the template file in the selected folder."_s,
                             u"Please choose a different folder where you have write permissions, such as your "
                             "'Documents' or 'Downloads' folder."_s +
                                 reason,
                             u"fa5s.ban"_s);
            else if (result.error().kind == TaskError::File)
                show_failure(
                    u"File System Error"_s, u"A problem occurred while trying to save the file."_s,
                    u"The disk might be full, the path could be invalid, or the file might be in use by another "
                    "program (like Microsoft Excel)."_s +
                        reason,
                    u"fa5s.hdd"_s);
            else
                show_failure(u"An Unexpected Error Occurred"_s,
                             u"Something went wrong while creating the template file."_s,
                             u"This was an unexpected issue. Please report this error to the developer to help improve "
                             "the application."_s +
                                 reason,
                             u"fa5s.exclamation-triangle"_s);
        });
}
