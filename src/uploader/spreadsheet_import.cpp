#include "uploader/spreadsheet_import.h"

#include "foundation/app_config.h"
#include "store/list/card_history.h"
#include "store/list/listing_numbers.h"
#include "widgets/info_dialog.h"

#include <QLocale>
#include <QSet>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype CARDS_A_TURN = 50;  // so that the window goes on answering

/// "#4 to #31 were uploaded on 23 Dec 2026."
QString told_sent(const EarlierListings::Repeated& sent, qsizetype imported) {
    if (sent.cards.isEmpty()) return {};
    const QString who = imported == 1                   ? u"It"_s
                        : sent.cards.size() == imported ? u"All of them"_s
                                                        : numbers_of(sent.cards);
    const QString day = QLocale::c().toString(sent.last_day, u"d MMM yyyy"_s);
    const QString when = !sent.last_day.isValid() ? u"before"_s
                         : sent.is_one_day        ? u"on "_s + day
                                                  : u"before, last on "_s + day;
    return u"%1 %2 uploaded %3."_s.arg(who, sent.verb(), when);
}

/// "#13 to #24 have the same title and picture as listings that were already in the list."
QString same_as_existing(const QList<int>& numbers) {
    if (numbers.isEmpty()) return {};
    const QString what = numbers.size() == 1
                             ? u"has the same title and picture as a listing that was already in the list."_s
                             : u"have the same title and picture as listings that were already in the list."_s;
    return numbers_of(numbers) + u' ' + what;
}

QString told_left_out(const QStringList& columns) {
    constexpr qsizetype MOST_NAMED = 5;
    if (columns.isEmpty()) return {};
    const qsizetype others = columns.size() - MOST_NAMED;
    return u"Left out, because the import can't use %1: \"%2\"%3."_s.arg(
        columns.size() == 1 ? u"this column"_s : u"these columns"_s,
        columns.first(std::min(columns.size(), MOST_NAMED)).join(u"\", \""_s),
        others > 0 ? u" and %1 more"_s.arg(others) : QString());
}

}  // namespace

SpreadsheetImport::SpreadsheetImport(CardDeck& deck, CardHistory& history, QWidget* page, QObject* parent)
    : QObject(parent), deck_(deck), history_(history), page_(page), progress_dialog_(new ImportProgressDialog(page)) {
    progress_dialog_->setAttribute(Qt::WA_DeleteOnClose);
    progress_dialog_->setWindowModality(Qt::ApplicationModal);
    progress_dialog_->offer_cancel();
    // Deleted at once: what it still waits for must not reach it.
    connect(progress_dialog_, &ImportProgressDialog::cancelled, page, [import = QPointer(this)] {
        if (import) import->take_back();
        delete import;
    });
    connect(&card_creation_timer_, &QTimer::timeout, this, &SpreadsheetImport::process_card_creation_batch);
}

SpreadsheetImport::~SpreadsheetImport() {
    if (progress_dialog_) progress_dialog_->close();
}

void SpreadsheetImport::start(const QString& path) {
    progress_dialog_->set_title(u"Reading Excel..."_s);
    progress_dialog_->show();
    reading_ = run_in_background(
        pools::ahead_in(pools::files()), this,
        [path](const TaskControl& control) { return ExcelImportWorker(path).run(control); },
        [this](const TaskResult<ImportedSheet>& sheet) { on_import_read_finished(sheet); },
        [this](int done, int total) {
            if (progress_dialog_) progress_dialog_->update_progress(done, total, u"Reading file..."_s);
        });
}

void SpreadsheetImport::stop() { card_creation_timer_.stop(); }

/// The reader may hang, such as in a folder on a network that has gone: nobody waits for it.
void SpreadsheetImport::take_back() {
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
        left_out_columns_ = sheet->left_out_columns;
        if (progress_dialog_) {
            progress_dialog_->set_title(u"Processing..."_s);
            progress_dialog_->update_progress(0, int(sheet->listings.size()), u"Preparing to create listings..."_s);
        }
        return card_creation_timer_.start(0);
    }
    deleteLater();
    if (progress_dialog_) progress_dialog_->close();
    if (sheet)
        InfoDialog::announce(
            page_, u"Import Complete"_s, u"The selected Excel file is empty or could not be read."_s,
            {.details = u"\"Download Template\" gives you a sheet with the columns that the import knows."_s});
    else if (sheet.error().kind != TaskError::Cancelled)  // the program ends
        InfoDialog::announce(page_, u"Import Error"_s, u"An error occurred:"_s,
                             {.details = u"An error occurred during Excel import: "_s + sheet.error().message,
                              .icon_name = u"fa5s.times-circle"_s,
                              .icon_color = AppConfig::DANGER_COLOR});
}

void SpreadsheetImport::process_card_creation_batch() {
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
void SpreadsheetImport::save_created_cards() {
    card_creation_timer_.stop();
    deck_.save(created_cards(), [this, alive = QPointer(this)](const QString& problem) {
        if (!alive) return;
        deck_.earlier_listings().read([this, alive, problem] {
            if (alive) review_import(problem);
        });
    });
}

/// Who is told now need not find out from the marketplace.
void SpreadsheetImport::review_import(const QString& problem) {
    const QList<Card*> cards = created_cards();
    const QSet<const Card*> imported(cards.begin(), cards.end());
    QList<CardRecord> earlier;
    for (const Card* const card : deck_.cards())
        if (!imported.contains(card)) earlier.append(card->record());
    QList<StoredCard> listings;
    for (const Card* const card : cards) listings.append({card->id, card->number(), card->record()});
    const QList<int> repeated = import_review::repeated(earlier, listings);
    const SharedTemplateList templates = deck_.templates();
    run_in_background(
        pools::ahead_in(pools::files()), this,
        [listings, templates] { return import_review::complaints(listings, *templates); },
        [this, repeated, problem](const TaskResult<import_review::Complaints>& complaints) {
            finish_import(complaints ? *complaints : import_review::Complaints(), repeated, problem);
        });
}

void SpreadsheetImport::finish_import(const import_review::Complaints& complaints, const QList<int>& repeated,
                                      const QString& problem) {
    deleteLater();
    if (progress_dialog_) progress_dialog_->close();
    const QList<Card*> cards = created_cards();
    history_.note_import(cards);
    const qsizetype count = cards.size();
    QStringList message{count == 1 ? u"One listing imported."_s : u"%1 listings imported."_s.arg(count)};
    message.append(told_sent(deck_.earlier_listings().find_repeated(cards, EarlierListings::Template::Any), count));
    message.append(same_as_existing(repeated));
    message.append(told_left_out(left_out_columns_));
    if (complaints.listing_count > 0)
        message.append(complaints.listing_count == 1 ? u"One needs a look:"_s
                                                     : u"%1 need a look:"_s.arg(complaints.listing_count));
    message.removeAll(QString());
    if (message.size() == 1) message = {u"Successfully imported and created %1 new listings."_s.arg(count)};
    QStringList details = complaints.lines;
    if (!problem.isEmpty())
        details.prepend(u"They could not be written to the database yet. This is tried again by itself.\n\nError: "_s +
                        problem);
    InfoDialog::announce(page_, u"Import Successful"_s, message.join(u'\n'), {.details = details.join(u'\n')});
}
