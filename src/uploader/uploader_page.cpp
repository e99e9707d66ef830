#include "uploader/uploader_page.h"

#include "exchange/backup.h"
#include "foundation/app_config.h"
#include "foundation/app_paths.h"
#include "foundation/console.h"
#include "foundation/debug_log.h"
#include "foundation/icon_cache.h"
#include "queue/automation_queue.h"
#include "store/records/store_settings.h"
#include "uploader/app_context.h"
#include "uploader/bulk_actions.h"
#include "uploader/bulk_copy_bar.h"
#include "uploader/card_list.h"
#include "uploader/excel_drop.h"
#include "uploader/queue_dialogs.h"
#include "uploader/queue_monitor.h"
#include "uploader/spreadsheet_actions.h"
#include "uploader/uploader_footer.h"
#include "uploader/uploader_toolbar.h"
#include "widgets/confirm_dialog.h"
#include "widgets/custom_message_box.h"
#include "widgets/empty_state_widget.h"
#include "widgets/file_actions_button.h"
#include "widgets/focus.h"
#include "widgets/import_progress_dialog.h"
#include "widgets/info_dialog.h"
#include "widgets/owned_dialog.h"
#include "widgets/text_fields.h"
#include "widgets/toggle_switch.h"
#include "widgets/undo_line.h"

#include <QDir>
#include <QPushButton>
#include <QStackedWidget>
#include <QVBoxLayout>

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// Copies of other texts than those in the list, until somebody has read of them: the program may be closing.
const Setting<QStringList> UNREAD_COPIES{"UNREAD_LISTING_COPIES", {}};

const QString HOW_TO_RESTORE =
    u"To get its texts back, open it with \"Import\" on the Settings page, below \"Backup & Restore\". It replaces all "
    "listings, so \"Export\" these first."_s;

void log_step(const QString& text) { log_debug(u"UploaderPage: "_s + text); }

/// "One of them is", "3 of them may be"; of a single listing "It is".
QString who(qsizetype count, qsizetype listings, const QString& one, const QString& many) {
    if (listings == 1) return u"It "_s + one;
    return count == 1 ? u"One of them "_s + one : u"%1 of them "_s.arg(count) + many;
}

/// Says how many of the restored listings are on the marketplace, and how many may be.
QString online_summary(qsizetype listings, qsizetype online, qsizetype unconfirmed) {
    if (online + unconfirmed == 0)
        return listings == 1 ? u"It isn't on the marketplace yet."_s : u"None of them is on the marketplace yet."_s;
    const QString advice = u": check there before you run %1 again."_s.arg(unconfirmed == 1 ? u"it"_s : u"them"_s);
    if (listings == 1)
        return online == 1 ? u"It is already on the marketplace."_s
                           : u"It may already be on the marketplace"_s + advice;
    const auto number = [](qsizetype count, const QString& one) { return count == 1 ? one : QString::number(count); };
    if (online == 0) return number(unconfirmed, u"One"_s) + u" may already be on the marketplace"_s + advice;
    const QString known =
        number(online, u"One"_s) + (online == 1 ? u" is"_s : u" are"_s) + u" already on the marketplace"_s;
    if (unconfirmed == 0) return known + u'.';
    return known + u", %1 more may be"_s.arg(number(unconfirmed, u"one"_s)) + advice;
}

}  // namespace

UploaderPage::UploaderPage(ProgramParts& parts, QWidget* parent)
    : Page(parent), parts_(parts), loader_(parts.saver, parts.deck) {
    list_ = new CardList(parts.deck, parts.history, parts.artworks, parts.settings, parts.texts);
    queue_ = new AutomationQueue(
        parts.settings, *parts.browser, parts.deck, parts.templates, parts.catalog,
        [this](const auto& question) { return queue_dialogs::ask(question, this); }, this);
    queue_->set_hidden_cards([this](const Card& card) { return list_->is_filtered_out(card); });
    // Who has gone on to another program stays there: then the browser did not come to the front.
    connect(parts.browser.get(), &Browser::came_to_front, this, [this] {
        window()->raise();
        window()->activateWindow();
    });
    monitor_ = new QueueMonitor(*queue_, this);
    spreadsheets_ = new SpreadsheetActions(parts.deck, parts.history, this);
    log_step(u"Calling setup_ui()"_s);
    setup_ui();
    log_step(u"setup_ui finished"_s);
    connect_toolbar();
    connect_list();
    connect_card_tools();
    connect(&parts.saver, &CardSaver::failed, this, &UploaderPage::show_store_failure, Qt::QueuedConnection);
    connect(
        &parts.saver, &CardSaver::removal_failed, this,
        [this](const QStringList&, const QString& reason) { show_deletion_failure(reason); }, Qt::QueuedConnection);
    connect(&parts.saver, &CardSaver::replaced, this, &UploaderPage::show_replaced_store, Qt::QueuedConnection);
    connect(&parts.saver, &CardSaver::replaced, &parts.settings, [&settings = parts.settings](const auto& store) {
        if (!store.copy.isEmpty()) UNREAD_COPIES.write(settings, UNREAD_COPIES.read(settings) << store.copy);
    });
    connect(&parts.saver, &CardSaver::newer_store_found, this, &UploaderPage::show_newer_store, Qt::QueuedConnection);
    connect(&parts.saver, &CardSaver::waiting_lost, this, &UploaderPage::show_lost_changes, Qt::QueuedConnection);

    connect(&parts.late_settings, &LateSettings::arrived, this, &UploaderPage::take_in_late_settings);

    log_step(u"Loading templates data"_s);
    const auto show_templates = [this] { parts_.deck.set_templates(parts_.templates.list()); };
    connect(&parts.templates, &TemplateStore::list_changed, this, show_templates);
    parts.templates.refresh();
    show_templates();
    refresh_automation_buttons();
    load_timer_.setSingleShot(true);
    connect(&load_timer_, &QTimer::timeout, this, &UploaderPage::load_cards_from_db);
    load_timer_.start(100ms);  // after the window's first picture
    update_selection_counts();
    log_step(u"Initial DB load scheduled"_s);
}

// --- Layout and connections ------------------------------------------------------------------------------------------

void UploaderPage::setup_ui() {
    setMinimumWidth(660);  // in a small window the unfolded sidebar pushes the page aside and squeezes nothing
    toolbar_ = new UploaderToolbar;
    controls_ = new ListControls;
    bulk_copy_bar_ = new BulkCopyBar;
    footer_ = new UploaderFooter(parts_.settings, parts_.keys, parts_.deepl_usage);
    content_stack_ = new QStackedWidget;
    content_stack_->addWidget(
        new EmptyStateWidget([this] { add_new_card(); }, [this] { spreadsheets_->start_import_process(); }));
    content_stack_->addWidget(list_);

    undo_line_ = new UndoLine(this, [this] { return parts_.history.ask_first(); });

    auto* const content = new QVBoxLayout;
    content->setContentsMargins(0, 0, 5, 5);
    content->addWidget(content_stack_);

    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(5);
    column->addWidget(toolbar_);
    column->addWidget(controls_);
    column->addWidget(bulk_copy_bar_);
    column->addLayout(content, 1);
    column->addWidget(undo_line_);
    column->addWidget(footer_);
}

void UploaderPage::connect_toolbar() {
    connect(toolbar_->add_btn, &QPushButton::clicked, this, &UploaderPage::add_new_card);
    FileActionsButton* const files = toolbar_->file_actions_btn;
    connect(files, &FileActionsButton::import_requested, spreadsheets_,
            [this] { spreadsheets_->start_import_process(); });
    connect(files, &FileActionsButton::export_requested, spreadsheets_, &SpreadsheetActions::start_export_process);
    connect(files, &FileActionsButton::download_requested, spreadsheets_, &SpreadsheetActions::download_template_file);
    connect(new ExcelDrop(this), &ExcelDrop::dropped, spreadsheets_, &SpreadsheetActions::start_import_process);
    connect(toolbar_->screenshot_mode_toggle, &ToggleSwitch::toggled, list_, &CardList::set_screenshot_mode);
    connect(toolbar_->run_btn, &QPushButton::clicked, &parts_.templates, &TemplateStore::save);
    connect(toolbar_->run_btn, &QPushButton::clicked, queue_, &AutomationQueue::on_run_all_clicked);
    connect(toolbar_->queue_monitor_btn, &QPushButton::clicked, monitor_, &QueueMonitor::show_queue_monitor);
    connect(toolbar_->cancel_btn, &QPushButton::clicked, queue_, &AutomationQueue::on_cancel_all_clicked);
    connect(queue_, &AutomationQueue::state_changed, this, &UploaderPage::refresh_automation_buttons);
    connect(queue_, &AutomationQueue::searching, this,
            [this](bool is_under_way) { is_under_way ? void(busy_pointer_.emplace()) : busy_pointer_.reset(); });
    connect(
        queue_, &AutomationQueue::told, this, [this](const auto& message) { queue_dialogs::show(message, this); },
        Qt::QueuedConnection);  // the run goes on while a dialog is open

    connect(controls_->select_all_btn, &QPushButton::clicked, list_, [this] { list_->select_all_cards(true); });
    connect(controls_->deselect_all_btn, &QPushButton::clicked, list_, [this] { list_->select_all_cards(false); });
    connect(controls_->delete_selected_btn, &QPushButton::clicked, this, &UploaderPage::delete_selected_cards);
    connect(controls_->expand_all_btn, &QPushButton::clicked, list_, [this] { list_->expand_all_cards(true); });
    connect(controls_->collapse_all_btn, &QPushButton::clicked, list_, [this] { list_->expand_all_cards(false); });
}

void UploaderPage::connect_list() {
    connect(list_, &CardList::run_single_requested, &parts_.templates, &TemplateStore::save);
    connect(list_, &CardList::run_single_requested, queue_, &AutomationQueue::handle_run_single_request);
    connect(list_, &CardList::cancel_single_requested, queue_, &AutomationQueue::handle_cancel_single_request);
    connect(list_, &CardList::pause_toggled, queue_, &AutomationQueue::toggle_pause_from_card);
    connect(queue_, &AutomationQueue::found_incomplete, list_, [this](Card* card, Obstacle::Kind missing) {
        list_->open_card(card);
        // The window keeps this focus while the message about it is open.
        if (missing == Obstacle::TextsMissing) list_->start_typing(*card);
    });
    // The monitor shows the cards' numbers.
    connect(&parts_.deck, &CardDeck::changed, queue_, &AutomationQueue::state_changed);
    connect(&parts_.deck, &CardDeck::changed, this, &UploaderPage::update_selection_counts);

    connect(&loader_, &CardLoader::progress, this, &UploaderPage::show_load_progress);
    connect(&loader_, &CardLoader::held_up, this, &UploaderPage::show_held_store);
    connect(&loader_, &CardLoader::failed, this, &UploaderPage::show_load_failure);
    connect(&loader_, &CardLoader::finished, this, &UploaderPage::finish_load);
}

void UploaderPage::connect_card_tools() {
    auto* const tools = new CardTools(parts_.deck, parts_.history, this);
    connect(bulk_copy_bar_, &BulkCopyBar::copy_requested, tools, &CardTools::copy_listing_to_selected_cards);
    connect(bulk_copy_bar_, &BulkCopyBar::reset_requested, tools, &CardTools::reset_edit_mode_for_selected_cards);
    connect(list_, &CardList::apply_to_selected_requested, tools, &CardTools::handle_apply_to_selected);
    connect(&parts_.history, &CardHistory::done, undo_line_, &UndoLine::offer_undo);
    connect(&parts_.history, &CardHistory::told, undo_line_, &UndoLine::tell);
    connect(&parts_.history, &CardHistory::renumbered, undo_line_, &UndoLine::reword);
    connect(undo_line_, &UndoLine::undo_requested, &parts_.history, &CardHistory::undo);
    connect(&parts_.texts, &TextServices::noticed, this, &UploaderPage::show_notice);
    connect(controls_, &ListControls::filter_chosen, list_, &CardList::filter_by_status);
    connect(toolbar_->search_input, &QLineEdit::textChanged, list_, &CardList::search);
    connect(list_, &CardList::filtered, this, &UploaderPage::update_selection_counts);
}

void UploaderPage::visited() {
    parts_.templates.refresh();
    footer_->refresh_deepl_usage();
}

// --- The store -------------------------------------------------------------------------------------------------------

/// Without auto-save the list starts empty, but for what no close has decided on: the program, the system or the power
/// has ended in the middle of the work.
void UploaderPage::load_cards_from_db() {
    for (const QString& copy : UNREAD_COPIES.read(parts_.settings)) show_replaced_store({.copy = copy});
    const bool keeps_all = AUTO_SAVE_ON_EXIT.read(parts_.settings);
    brings_back_ = !keeps_all;
    loader_.start(keeps_all ? DatabaseManager::Which::All : DatabaseManager::Which::Undecided);
}

/// Until now nobody knew whether the listings are to be in view.
void UploaderPage::take_in_late_settings() {
    footer_->refresh_deepl_usage();
    parts_.saver.follow_settings();
    if (AUTO_SAVE_ON_EXIT.read(parts_.settings)) load_stored_cards();
}

void UploaderPage::load_stored_cards() {
    brings_back_ = false;
    loader_.start(DatabaseManager::Which::All);
}

void UploaderPage::show_load_progress(int processed, int total) {
    if (!progress_dialog_ && processed == 0) {
        progress_dialog_ = new ImportProgressDialog(this);
        progress_dialog_->setAttribute(Qt::WA_DeleteOnClose);
        progress_dialog_->setWindowModality(Qt::ApplicationModal);
        progress_dialog_->show();
    }
    if (progress_dialog_)
        progress_dialog_->update_progress(processed, total, u"Loading listing %1 of %2..."_s.arg(processed).arg(total));
}

/// Those of an earlier load, too.
void UploaderPage::close_load_messages() {
    if (progress_dialog_) progress_dialog_->close();
    delete late_message_;
}

void UploaderPage::show_load_failure(const QString& reason) {
    close_load_messages();
    update_selection_counts();
    InfoDialog::announce(
        this, u"Database Load Failed"_s, u"Could not read your saved listings from the database."_s,
        {.details = u"The application will start with an empty session. Your data file might be corrupt or "
                    "inaccessible.\n\nError: "_s +
                    reason,
         .icon_name = u"fa5s.database"_s,
         .icon_color = AppConfig::DANGER_COLOR});
}

void UploaderPage::show_held_store(const QString& reason) {
    close_load_messages();
    const bool is_locked = parts_.saver.is_locked();
    const QString cause = is_locked ? u"Another program keeps your saved listings locked"_s : reason;
    const QString what = brings_back_ ? u"If the program ended in the middle of your work last time, your listings"_s
                                      : u"Your saved listings"_s;
    late_message_ = InfoDialog::announce(
        this, u"Listings Not Loaded Yet"_s,
        u"%1. %2 come into the list as soon as that has changed."_s.arg(cause, what),
        {.details = is_locked ? u"They are all still there, and you can work meanwhile.\n\n"_s + reason
                              : u"They are all still there."_s,
         .icon_name = u"fa5s.database"_s,
         .icon_color = AppConfig::WARNING_COLOR});
}

void UploaderPage::finish_load(const QStringList& problems) {
    constexpr int SHOWN_LINES = 5;
    has_loaded_ = true;
    parts_.deck.earlier_listings().read();
    close_load_messages();
    update_selection_counts();
    const QString damaged_file = parts_.saver.set_aside_file();
    if (problems.isEmpty() && damaged_file.isEmpty()) return tell_of_listings_brought_back();

    QString message = u"The database was damaged. Only what could still be read of it was kept."_s;
    QStringList details;
    if (!problems.isEmpty()) {
        message = u"%1 listings could not be loaded due to data corruption."_s.arg(problems.size());
        details.append(u"The application has skipped these records. Check the logs for full details.\n"_s);
        details.append(problems.mid(0, SHOWN_LINES));
    }
    if (problems.size() > SHOWN_LINES) details.append(u"...and %1 more errors."_s.arg(problems.size() - SHOWN_LINES));
    if (!damaged_file.isEmpty()) details.append(u"The damaged file is now "_s + QDir::toNativeSeparators(damaged_file));
    InfoDialog::announce(this, u"Loading Complete with Issues"_s, message,
                         {.details = details.join(u'\n'),
                          .icon_name = u"fa5s.exclamation-triangle"_s,
                          .icon_color = AppConfig::WARNING_COLOR});
}

/// Who does not hear of it imports the workbook again, and has its designs online twice.
void UploaderPage::tell_of_listings_brought_back() {
    QList<Card*> cards = parts_.deck.cards();
    const QSet<QString> ids(loader_.ids().begin(), loader_.ids().end());
    cards.removeIf([&ids](const Card* card) { return !ids.contains(card->id) || !card->has_content(); });
    if (!std::exchange(brings_back_, false) || cards.isEmpty()) return;
    const auto online = std::ranges::count_if(cards, &Card::may_be_online);
    const auto unproven = std::ranges::count_if(cards, &Card::is_submission_unproven);
    const QString all = cards.size() == 1 ? u"listing has"_s : u"%1 listings have"_s.arg(cards.size());
    InfoDialog::announce(this, u"Your Listings Are Back"_s,
                         u"Last time, Vantrelle ended before you closed it. Your %1 been restored. %2"_s.arg(
                             all, online_summary(cards.size(), online - unproven, unproven)));
}

void UploaderPage::show_notice(const ServiceNotice& notice) {
    InfoOptions options{.details = notice.details};
    if (notice.is_warning) {
        options.icon_name = u"fa5s.exclamation-triangle"_s;
        options.icon_color = AppConfig::WARNING_COLOR;
    }
    if (notice.answers_click)
        InfoDialog::show_message(this, notice.title, notice.message, options);
    else
        InfoDialog::announce(this, notice.title, notice.message, options);
}

void UploaderPage::show_store_failure(const QString& reason) {
    InfoDialog::announce(this, u"Listings Not Saved"_s, u"Your latest changes could not be written to the database."_s,
                         {.details = u"They stay in the list and are written as soon as that works. Please check that "
                                     "the disk is not full and the file not write-protected.\n\nError: "_s +
                                     reason + u"\nFile: "_s + QDir::toNativeSeparators(AppPaths::DB_FILE()),
                          .icon_name = u"fa5s.database"_s,
                          .icon_color = AppConfig::DANGER_COLOR});
}

void UploaderPage::show_deletion_failure(const QString& reason) {
    InfoDialog::announce(this, u"Listings Not Deleted"_s,
                         u"The listings could not be deleted from the database, so they stay in the list."_s,
                         {.details = u"Please try again later.\n\nError: "_s + reason,
                          .icon_name = u"fa5s.database"_s,
                          .icon_color = AppConfig::DANGER_COLOR});
}

void UploaderPage::show_replaced_store(const ReplacedStore& store) {
    if (store.copy.isEmpty()) return tell_of_replaced_store(store);
    run_in_background(
        pools::ahead_in(pools::files()), this,
        [copy = store.copy](const TaskControl& control) { return pack_copied_cards(copy, control); },
        [this, store](const TaskResult<QString>& backup) {
            if (!backup) return tell_of_replaced_store(store);
            backup->isEmpty() ? forget_copy(store.copy) : tell_of_replaced_store(store, *backup);
        });
}

void UploaderPage::forget_copy(const QString& copy) {
    QStringList unread = UNREAD_COPIES.read(parts_.settings);
    if (unread.removeAll(copy) > 0) UNREAD_COPIES.write(parts_.settings, unread);
}

void UploaderPage::tell_of_replaced_store(const ReplacedStore& store, const QString& backup) {
    const bool is_damaged = !store.damaged_file.isEmpty();
    QString message = is_damaged ? u"The database was damaged. All listings in the list go into a new one."_s
                                 : u"Another program or computer has deleted or changed the database. All listings in "
                                   "the list are written into it again, and know what was uploaded meanwhile."_s;
    QStringList details{(is_damaged ? u"The damaged file is now "_s : u"The file is "_s) +
                        QDir::toNativeSeparators(is_damaged ? store.damaged_file : AppPaths::DB_FILE())};
    if (!store.copy.isEmpty()) {
        message += u" Some had other texts there, so a copy was kept."_s;
        details.append(u"The copy is "_s + QDir::toNativeSeparators(backup.isEmpty() ? store.copy : backup));
        if (!backup.isEmpty()) details.append(HOW_TO_RESTORE);
    }
    const auto* const dialog = InfoDialog::announce(
        this, is_damaged ? u"Database Replaced"_s : u"Database Restored"_s, message,
        {.details = details.join(u'\n'), .icon_name = u"fa5s.database"_s, .icon_color = AppConfig::WARNING_COLOR});
    connect(dialog, &QDialog::finished, this, [this, dialog, copy = store.copy] {
        const bool was_in_view = !dialog->testAttribute(Qt::WA_DontShowOnScreen);  // else the program is closing
        if (was_in_view) forget_copy(copy);
    });
}

/// Changes from now on stay beside the file until a newer version reads them, see WaitingChanges. It may lack listings
/// that were loaded before another computer has replaced the file.
void UploaderPage::show_newer_store() {
    const QString kept =
        u"The file was not changed. What you add or change now is kept beside it, and the newer version "
        "takes it over."_s;
    const QString loaded =
        u"\n\nListings in this window may be missing there. To be safe, export them before you close "
        "the program."_s;
    late_message_ = InfoDialog::announce(
        this, u"Newer Version Needed"_s,
        u"A newer version of Vantrelle has saved your listings. To see them, please use that version."_s,
        {.details = kept + (has_loaded_ ? loaded : QString()) + u"\n\nFile: "_s +
                    QDir::toNativeSeparators(AppPaths::DB_FILE()),
         .icon_name = u"fa5s.database"_s,
         .icon_color = AppConfig::WARNING_COLOR});
}

void UploaderPage::show_lost_changes() {
    InfoDialog::announce(
        this, u"Some Changes Are Missing"_s,
        u"What you did last time while another program kept your listings locked is missing: it waited in a file that "
        "is damaged now."_s,
        {.details = u"Please look through your listings before you upload them. One may be on the marketplace already "
                    "though its card doesn't say so.\n\nThe damaged file stays in "_s +
                    QDir::toNativeSeparators(AppPaths::UPLOADER_DIR()),
         .icon_name = u"fa5s.exclamation-triangle"_s,
         .icon_color = AppConfig::WARNING_COLOR});
}

// --- What the user asks for ------------------------------------------------------------------------------------------

void UploaderPage::add_new_card() {
    content_stack_->setCurrentWidget(list_);  // the cursor goes into what is shown
    list_->start_new_card();
}

void UploaderPage::delete_selected_cards() {
    const QList<Card*> selected = parts_.deck.selected_cards();
    if (selected.isEmpty()) return;
    QString question = u"Are you sure you want to delete %1 selected listings?"_s.arg(selected.size());
    const auto hidden = std::ranges::count_if(selected, [this](auto* card) { return list_->is_filtered_out(*card); });
    if (hidden > 0) question += u' ' + who(hidden, selected.size(), u"is"_s, u"are"_s) + u" hidden by the filter."_s;
    if (ConfirmDialog::ask(this, u"Confirm Deletion"_s, question)) parts_.history.remove(parts_.deck.selected_cards());
}

void UploaderPage::update_selection_counts() {
    const QList<Card*>& cards = parts_.deck.cards();
    for (QWidget* const widget : std::initializer_list<QWidget*>{controls_, bulk_copy_bar_, toolbar_->search_input})
        widget->setVisible(!cards.isEmpty());
    const bool is_known_empty = cards.isEmpty() && !load_timer_.isActive() && !loader_.is_loading();
    content_stack_->setCurrentIndex(is_known_empty ? 0 : 1);
    const QList<Card*> selected = parts_.deck.selected_cards();
    set_enabled(*bulk_copy_bar_->bulk_copy_btn, !selected.isEmpty());
    set_enabled(*bulk_copy_bar_->bulk_reset_edit_btn, std::ranges::any_of(selected, &Card::is_edit_mode));
    controls_->show_counts({.total = cards.size(),
                            .shown = list_->count_shown(),
                            .selected = selected.size(),
                            .open = std::ranges::count_if(cards, &Card::is_open)});
}

void UploaderPage::refresh_automation_buttons() {
    toolbar_->show_automation(queue_->state());
    set_enabled(*toolbar_->queue_monitor_btn, queue_->has_tasks());
}

void UploaderPage::entered_backwards() { list_->enter(CardList::Edge::End); }

// --- For the Settings page -------------------------------------------------------------------------------------------

bool UploaderPage::uses_browser() const { return queue_->uses_browser(); }

bool UploaderPage::has_automation() const {
    return queue_->state() != AutomationQueue::State::Idle || queue_->is_about_to_run();
}

void UploaderPage::refresh_thumbnail_default_color() { list_->refresh_thumbnail_default_color(); }

// --- The program's end -----------------------------------------------------------------------------------------------

/// Listings are read back only by a start that finds auto-save on. Who has uploaded them may want to correct them.
bool UploaderPage::would_lose_work() const {
    return !AUTO_SAVE_ON_EXIT.read(parts_.settings) && std::ranges::any_of(parts_.deck.cards(), [](const Card* card) {
        return card->has_content() || card->may_be_online();
    });
}

bool UploaderPage::ask_about_work() {
    const OwnedDialog<CustomMessageBox> box(window());
    box->setText(u"Keep these listings for the next start?"_s);
    QString consequences = u"Keeping them turns \"Auto-save Cards on Exit\" on."_s;
    if (const int others = parts_.saver.count_others(); others == 1)
        consequences += u" One listing from an earlier time comes back with them."_s;
    else if (others > 1)
        consequences += u" %1 listings from earlier times come back with them."_s.arg(others);
    box->setInformativeText(consequences);
    QPushButton* const keep = box->addButton(u"Keep Listings"_s, QMessageBox::AcceptRole);
    const QAbstractButton* const drop = box->addButton(u"Close Without Saving"_s, QMessageBox::DestructiveRole);
    box->addButton(u"Cancel"_s, QMessageBox::RejectRole);
    box->setDefaultButton(keep);
    box.run();
    if (!box) return false;
    if (box->clickedButton() == keep) AUTO_SAVE_ON_EXIT.write(parts_.settings, true);
    return box->clickedButton() == keep || box->clickedButton() == drop;
}

QStringList UploaderPage::save(Ending ending) {
    CardSaver& saver = parts_.saver;
    parts_.deck.apply_typed_design_ids();
    const bool keeps_all = AUTO_SAVE_ON_EXIT.read(parts_.settings);
    // Who was not asked, and closes before the listings are in view, does not know what would go.
    const bool knows_work = has_loaded_ || would_lose_work();
    const bool drops_work = !keeps_all && ending == Ending::ByUser && knows_work && !parts_.late_settings.are_awaited();
    if (!keeps_all) console::print(u"[DEBUG] Auto-save is OFF. Skipping card save on exit."_s);
    if (keeps_all && parts_.deck.cards().isEmpty()) console::print(u"[SHUTDOWN] No cards to save."_s);
    if (drops_work) drop_work();
    const QString problem = saver.write_all();
    const int count = saver.count_unsaved();
    if (problem.isEmpty() || count == 0 || (drops_work && !saver.lacks_restored())) return {};
    return {u"%1 could not be saved: %2."_s.arg(count == 1 ? u"One card"_s : u"%1 cards"_s.arg(count), problem)};
}

/// Listings that a crash left behind, and that have not come into view yet, are none of the work that the user gives
/// up.
void UploaderPage::drop_work() {
    if (has_loaded_) return parts_.saver.end_without_saving();
    QList<Card*> typed = parts_.deck.cards();
    const QSet<QString> earlier(loader_.ids().begin(), loader_.ids().end());
    typed.removeIf([&earlier](const Card* card) { return earlier.contains(card->id) || card->may_be_online(); });
    parts_.saver.remove(typed);
}

void UploaderPage::prepare_for_shutdown() {
    load_timer_.stop();
    loader_.stop();
    spreadsheets_->stop();
    parts_.saver.disconnect(this);  // nobody is left to read a message
    if (has_automation()) queue_->handle_cancel_all_request();
}
