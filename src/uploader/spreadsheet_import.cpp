#include "uploader/spreadsheet_import.h"

#include "foundation/app_config.h"
#include "queue/run_eligibility.h"
#include "store/list/card_history.h"
#include "store/list/listing_numbers.h"
#include "widgets/info_dialog.h"

#include <QLocale>
#include <QSet>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype CARDS_PER_BATCH = 50;  // few enough to keep the window responsive

/// Returns a sentence such as "#4 to #31 were uploaded on 23 Dec 2026."
QString earlier_uploads_text(const ResubmissionFinder::Resubmissions& sent, qsizetype imported) {
    if (sent.cards.isEmpty()) return {};
    QString listings = numbers_of(sent.cards);
    if (sent.cards.size() == imported) listings = u"All of them"_s;
    if (imported == 1) listings = u"It"_s;
    QString time = u"before"_s;
    if (sent.last_day.isValid()) {
        const QString day = QLocale::c().toString(sent.last_day, u"d MMM yyyy"_s);
        time = (sent.is_one_day ? u"on "_s : u"before, most recently on "_s) + day;
    }
    return u"%1 %2 uploaded %3."_s.arg(listings, sent.verb(), time);
}

/// Returns a sentence such as "#13 to #24 have the same title and image as listings that were already in the list."
QString duplicates_text(const QList<int>& numbers) {
    if (numbers.isEmpty()) return {};
    const QString fact = numbers.size() == 1
                             ? u"has the same title and image as a listing that was already in the list."_s
                             : u"have the same title and image as listings that were already in the list."_s;
    return numbers_of(numbers) + u' ' + fact;
}

/// Returns the line above the list of problems, such as "3 need attention:".
QString problems_heading(qsizetype affected, qsizetype imported) {
    if (affected == 0) return {};
    if (imported == 1) return u"It needs attention:"_s;
    return affected == 1 ? u"One needs attention:"_s : u"%1 need attention:"_s.arg(affected);
}

QString ignored_columns_text(const QStringList& columns) {
    constexpr qsizetype MAX_NAMED = 5;
    if (columns.isEmpty()) return {};
    const qsizetype others = columns.size() - MAX_NAMED;
    return u"Ignored unsupported %1: \"%2\"%3."_s.arg(
        columns.size() == 1 ? u"column"_s : u"columns"_s,
        columns.first(std::min(columns.size(), MAX_NAMED)).join(u"\", \""_s),
        others > 0 ? u" and %1 more"_s.arg(others) : QString());
}

}  // namespace

SpreadsheetImport::SpreadsheetImport(CardDeck& deck, CardHistory& history, const RunEligibility& eligibility,
                                     QWidget* page, QObject* parent)
    : QObject(parent),
      deck_(deck),
      history_(history),
      eligibility_(eligibility),
      page_(page),
      progress_dialog_(new ImportProgressDialog(page)) {
    progress_dialog_->setAttribute(Qt::WA_DeleteOnClose);
    progress_dialog_->setWindowModality(Qt::ApplicationModal);
    progress_dialog_->enable_cancel();
    // If the user cancels, deletes the import immediately, so that results arriving later are ignored.
    connect(progress_dialog_, &ImportProgressDialog::cancelled, page, [import = QPointer(this)] {
        if (import) import->discard_import();
        delete import;
    });
    connect(&card_creation_timer_, &QTimer::timeout, this, &SpreadsheetImport::process_card_creation_batch);
}

SpreadsheetImport::~SpreadsheetImport() {
    if (progress_dialog_) progress_dialog_->close();
}

void SpreadsheetImport::start(const QString& path) {
    progress_dialog_->setTitle(u"Reading Excel..."_s);
    progress_dialog_->show();
    reading_ = run_in_background(
        pools::high_priority(pools::files()), this,
        [path](const TaskControl& control) { return ExcelImportWorker(path).run(control); },
        [this](const TaskResult<ImportedSheet>& sheet) { on_import_read_finished(sheet); },
        [this](int done, int total) {
            if (progress_dialog_) progress_dialog_->update_progress(done, total, u"Reading file..."_s);
        });
}

void SpreadsheetImport::stop() { card_creation_timer_.stop(); }

/// Stops reading the file and removes the created cards. Doesn't wait for the reading thread, which an unavailable
/// network folder may block.
void SpreadsheetImport::discard_import() {
    reading_.request_stop();
    const QList<Card*> cards = created_cards();
    if (!cards.isEmpty()) deck_.remove(cards);
}

QList<Card*> SpreadsheetImport::created_cards() const {
    QList<Card*> cards;
    for (const auto& card : created_)
        if (card && deck_.has_card(card->id)) cards.append(card);
    return cards;
}

void SpreadsheetImport::on_import_read_finished(const TaskResult<ImportedSheet>& sheet) {
    if (sheet && !sheet->listings.isEmpty()) {
        card_creation_queue_ = sheet->listings;
        ignored_columns_ = sheet->left_out_columns;
        if (progress_dialog_) {
            progress_dialog_->setTitle(u"Processing..."_s);
            progress_dialog_->update_progress(0, int(sheet->listings.size()), u"Preparing to create listings..."_s);
        }
        card_creation_timer_.start(0);
        return;
    }
    deleteLater();
    if (progress_dialog_) progress_dialog_->close();
    if (sheet)
        InfoDialog::show_deferred(page_, u"Import Complete"_s,
                                  u"The selected Excel file is empty or could not be read."_s,
                                  {.details = u"\"Download Template\" creates a sheet with the supported columns."_s});
    else if (sheet.error().kind != TaskError::Cancelled)  // a cancelled task means that the program is closing
        InfoDialog::show_deferred(page_, u"Import Error"_s, u"An error occurred:"_s,
                                  {.details = u"An error occurred during Excel import: "_s + sheet.error().message,
                                   .icon_name = u"fa5s.times-circle"_s,
                                   .icon_color = AppConfig::DANGER_COLOR});
}

void SpreadsheetImport::process_card_creation_batch() {
    if (card_creation_queue_.isEmpty()) {
        save_created_cards();
        return;
    }
    const QList<CardRecord> batch = card_creation_queue_.first(std::min(card_creation_queue_.size(), CARDS_PER_BATCH));
    card_creation_queue_.remove(0, batch.size());
    for (Card* const card : deck_.add_unsaved_cards(-1, batch)) created_.append(card);
    if (progress_dialog_) {
        const auto total = int(created_.size() + card_creation_queue_.size());
        progress_dialog_->update_progress(int(created_.size()), total,
                                          u"Creating listing %1 of %2..."_s.arg(created_.size()).arg(total));
    }
}

/// Saves all created cards in one transaction, so that the store never holds only a part of the workbook. Then checks
/// the cards for duplicates and errors.
void SpreadsheetImport::save_created_cards() {
    card_creation_timer_.stop();
    deck_.save(created_cards(), [this, alive = QPointer(this)](const QString& save_error) {
        if (!alive) return;
        deck_.resubmission_finder().read([this, alive, save_error] {
            if (alive) review_import(save_error);
        });
    });
}

/// Checks the imported listings for duplicates and errors, so that the user can correct them before uploading.
void SpreadsheetImport::review_import(const QString& save_error) {
    const QList<Card*> cards = created_cards();
    const QSet<const Card*> imported(cards.begin(), cards.end());
    QList<CardRecord> existing;
    for (const Card* const card : deck_.cards())
        if (!imported.contains(card)) existing.append(card->record());
    QList<StoredCard> listings;
    QHash<int, QStringList> missing_parts;
    for (const Card* const card : cards) {
        listings.append({card->id, card->number(), card->record()});
        missing_parts.insert(card->number(), eligibility_.missing_parts(*card));
    }
    const QList<int> duplicates = import_review::find_duplicates(existing, listings);
    const SharedTemplateList templates = deck_.templates();
    run_in_background(
        pools::high_priority(pools::files()), this,
        [listings, templates, missing_parts] {
            return import_review::find_problems(listings, *templates, import_review::FOLDER_TIMEOUT_MS, missing_parts);
        },
        [this, duplicates, save_error](const TaskResult<import_review::ImportProblems>& problems) {
            finish_import(problems ? *problems : import_review::ImportProblems(), duplicates, save_error);
        });
}

void SpreadsheetImport::finish_import(const import_review::ImportProblems& problems, const QList<int>& duplicates,
                                      const QString& save_error) {
    deleteLater();
    if (progress_dialog_) progress_dialog_->close();
    const QList<Card*> cards = created_cards();
    history_.record_import(cards);
    const qsizetype count = cards.size();
    QStringList message{count == 1 ? u"One listing imported."_s : u"%1 listings imported."_s.arg(count)};
    message.append(earlier_uploads_text(
        deck_.resubmission_finder().find_resubmissions(cards, ResubmissionFinder::TemplateMatch::Any), count));
    message.append(duplicates_text(duplicates));
    message.append(ignored_columns_text(ignored_columns_));
    message.append(problems_heading(problems.listing_count, count));
    message.removeAll(QString());
    if (message.size() == 1) message = {u"Successfully imported and created %1 new listings."_s.arg(count)};
    QStringList details = problems.lines;
    if (!save_error.isEmpty())
        details.prepend(
            u"The import could not be written to the database yet. Saving will be retried automatically.\n\nError: "_s +
            save_error);
    InfoDialog::show_deferred(page_, u"Import Successful"_s, message.join(u'\n'), {.details = details.join(u'\n')});
}
