#include "uploader/spreadsheet_actions.h"

#include "exchange/sheets/excel_export_worker.h"
#include "exchange/sheets/excel_import_worker.h"
#include "exchange/sheets/import_review.h"
#include "exchange/sheets/import_template.h"
#include "foundation/app_config.h"
#include "foundation/background_task.h"
#include "foundation/clock.h"
#include "store/card_history.h"
#include "widgets/desktop.h"
#include "widgets/info_dialog.h"

#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>
#include <QUrl>

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype CARDS_A_TURN = 50;  // so that the window goes on answering

QString new_workbook(const QString& folder, const QString& name) {
    return QDir(folder).filePath(name + clock_time::name_stamp(clock_time::now()) + u".xlsx"_s);
}

QString saved_to(const QString& path) { return u"File saved to:\n"_s + QDir::toNativeSeparators(path); }

InfoOptions success(const QString& details) {
    return {.details = details, .icon_name = u"fa5s.check-circle"_s, .icon_color = AppConfig::SUCCESS_COLOR};
}

/// The program ends, and nobody waits for the answer.
bool was_cancelled(const TaskError& error) { return error.kind == TaskError::Cancelled; }

}  // namespace

SpreadsheetActions::SpreadsheetActions(CardDeck& deck, CardHistory& history, QWidget* page)
    : QObject(page), deck_(deck), history_(history), page_(page) {
    connect(&card_creation_timer_, &QTimer::timeout, this, &SpreadsheetActions::process_card_creation_batch);
}

void SpreadsheetActions::stop() { card_creation_timer_.stop(); }

void SpreadsheetActions::show_failure(const QString& title, const QString& message, const QString& details,
                                      const QString& icon_name) const {
    InfoDialog::announce(page_, title, message,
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

    auto* const ring = new ImportProgressDialog(page_);
    ring->setAttribute(Qt::WA_DeleteOnClose);
    ring->setWindowModality(Qt::ApplicationModal);
    ring->set_title(u"Reading Excel..."_s);
    ring->show();
    run_in_background(
        pools::ahead_in(pools::files()), this,
        [path](const TaskControl& control) { return ExcelImportWorker(path).run(control); },
        [this, ring = QPointer(ring)](TaskResult<QList<CardRecord>> records) {
            if (records && !records->isEmpty()) return on_import_read_finished(*records, ring);
            if (ring) ring->close();
            if (!records && was_cancelled(records.error())) return;
            if (!records)
                return show_failure(u"Import Error"_s, u"An error occurred:"_s,
                                    u"An error occurred during Excel import: "_s + records.error().message);
            InfoDialog::announce(
                page_, u"Import Complete"_s, u"The selected Excel file is empty or could not be read."_s,
                {.details = u"\"Download Template\" gives you a sheet with the columns that the import knows."_s});
        },
        [ring = QPointer(ring)](int done, int total) {
            if (ring) ring->update_progress(done, total, u"Reading file..."_s);
        });
}

/// Records that come while others still become cards join them, under one ring.
void SpreadsheetActions::on_import_read_finished(const QList<CardRecord>& records, ImportProgressDialog* ring) {
    if (progress_dialog_) progress_dialog_->close();
    progress_dialog_ = ring;
    if (progress_dialog_) {
        progress_dialog_->set_title(u"Processing..."_s);
        progress_dialog_->update_progress(0, int(records.size()), u"Preparing to create listings..."_s);
    }
    card_creation_queue_ += records;
    card_creation_timer_.start(0);
}

void SpreadsheetActions::process_card_creation_batch() {
    if (card_creation_queue_.isEmpty()) return save_created_cards();
    const QList<CardRecord> batch = card_creation_queue_.first(std::min(card_creation_queue_.size(), CARDS_A_TURN));
    card_creation_queue_.remove(0, batch.size());
    for (Card* const card : deck_.add_unsaved_cards(-1, batch)) created_.append(card);
    if (progress_dialog_) {
        const auto total = int(created_.size() + card_creation_queue_.size());
        progress_dialog_->update_progress(int(created_.size()), total,
                                          u"Creating listing %1 of %2..."_s.arg(created_.size()).arg(total));
    }
}

/// Together, so that a workbook is in the store as a whole or not at all.
void SpreadsheetActions::save_created_cards() {
    card_creation_timer_.stop();
    QList<Card*> cards;
    for (const auto& card : created_)
        if (card && deck_.has_card(card->id)) cards.append(card);
    created_.clear();
    history_.note_import(cards);
    deck_.save(cards, [this, alive = QPointer(this),
                       saved = QList<QPointer<Card>>(cards.begin(), cards.end())](const QString& problem) {
        if (!alive) return;
        QList<Card*> present;
        for (const auto& card : saved)
            if (card && deck_.has_card(card->id)) present.append(card);
        review_import(present, problem);
    });
}

/// Who is told now need not find out from the marketplace.
void SpreadsheetActions::review_import(const QList<Card*>& cards, const QString& problem) {
    const QSet<const Card*> imported(cards.begin(), cards.end());
    QList<CardRecord> earlier;
    for (const Card* const card : deck_.cards())
        if (!imported.contains(card)) earlier.append(card->record());
    QList<StoredCard> listings;
    QList<CardRecord> records;
    for (const Card* const card : cards) {
        listings.append({card->id, card->number(), card->record()});
        records.append(card->record());
    }
    const qsizetype repeated = import_review::count_repeated(earlier, records);
    const SharedTemplateList templates = deck_.templates();
    run_in_background(
        pools::ahead_in(pools::files()), this,
        [listings, templates] { return import_review::complaints(listings, *templates); },
        [this, count = cards.size(), repeated, problem](const TaskResult<QStringList>& complaints) {
            finish_import(count, complaints ? *complaints : QStringList(), repeated, problem);
        });
}

void SpreadsheetActions::finish_import(qsizetype count, const QStringList& complaints, qsizetype repeated,
                                       const QString& problem) {
    if (progress_dialog_ && !card_creation_timer_.isActive()) progress_dialog_->close();
    QString message = u"Successfully imported and created %1 new listings."_s.arg(count);
    if (repeated > 0 || !complaints.isEmpty())
        message = count == 1 ? u"One listing imported."_s : u"%1 listings imported."_s.arg(count);
    if (repeated > 0) message += u" In the list already, with the same title and picture: %1."_s.arg(repeated);
    if (!complaints.isEmpty())
        message += complaints.size() == 1 ? u" One needs a look:"_s : u" %1 need a look:"_s.arg(complaints.size());
    QStringList details = complaints;
    if (!problem.isEmpty())
        details.prepend(u"They could not be written to the database yet. This is tried again by itself.\n\nError: "_s +
                        problem);
    InfoDialog::announce(page_, u"Import Successful"_s, message, {.details = details.join(u'\n')});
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
    const QString path = new_workbook(folder, u"Vantrelle_Export_"_s);
    run_in_background(
        pools::ahead_in(pools::files()), this,
        [records, path](const TaskControl& control) { ExcelExportWorker(records, path).run(control); },
        [this, path, count = records.size()](const TaskResult<>& result) {
            if (result)
                InfoDialog::announce(page_, u"Export Successful"_s,
                                     u"%1 selected listings have been exported."_s.arg(count), success(saved_to(path)));
            else if (!was_cancelled(result.error()))
                show_failure(u"Export Failed"_s, u"An error occurred while writing the Excel file."_s,
                             result.error().message);
        });
}

// --- The sample ------------------------------------------------------------------------------------------------------

void SpreadsheetActions::download_template_file() {
    const QString folder =
        desktop().choose_folder({.parent = page_,
                                 .title = u"Select Folder to Save Template"_s,
                                 .start = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation)});
    if (folder.isEmpty()) return;
    const QString path = new_workbook(folder, u"Vantrelle_Import_Template_"_s);
    run_in_background(
        pools::ahead_in(pools::files()), this, [path] { write_import_template(path); },
        [this, folder, path](const TaskResult<>& result) {
            if (result) {
                desktop().open_link(QUrl::fromLocalFile(folder));
                InfoDialog::announce(page_, u"Success"_s, u"Template created successfully."_s, success(saved_to(path)));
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
