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
#include "uploader/close_dialogs.h"
#include "uploader/excel_drop.h"
#include "uploader/queue_dialogs.h"
#include "uploader/queue_monitor.h"
#include "uploader/spreadsheet_actions.h"
#include "uploader/uploader_footer.h"
#include "uploader/uploader_toolbar.h"
#include "widgets/confirm_dialog.h"
#include "widgets/empty_state_widget.h"
#include "widgets/file_actions_button.h"
#include "widgets/focus.h"
#include "widgets/import_progress_dialog.h"
#include "widgets/info_dialog.h"
#include "widgets/text_fields.h"
#include "widgets/toggle_switch.h"
#include "widgets/undo_line.h"

#include <QDir>
#include <QGridLayout>
#include <QPushButton>
#include <QScrollBar>
#include <QStackedWidget>
#include <QVBoxLayout>

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// Paths of database copies. Such a copy is made if another program or computer has changed the database, and saving
/// the listings again would overwrite texts, templates or pictures in it. The program may close before showing the
/// message about the copy, so a path stays in the settings until the user has seen it or the copy no longer exists.
const Setting<QStringList> UNREAD_COPIES{"UNREAD_LISTING_COPIES", {}};

const QString HOW_TO_RESTORE =
    u"To restore these texts, import the copy under \"Backup & Restore\" on the Settings page. This replaces all "
    "listings, so export the current ones first."_s;

void log_step(const QString& text) { log_debug(u"UploaderPage: "_s + text); }

/// Adds a period unless the text already ends with one. Messages from the store may be sentences with or without it.
QString with_period(const QString& text) { return text.endsWith(u'.') ? text : text + u'.'; }

/// Returns "It is" if there is only one listing, otherwise "One of them is" or "3 of them are".
QString count_phrase(qsizetype count, qsizetype listings) {
    if (listings == 1) return u"It is"_s;
    return count == 1 ? u"One of them is"_s : u"%1 of them are"_s.arg(count);
}

/// Describes how many of the recovered listings are, or may be, on the marketplace.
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

UploaderPage::UploaderPage(AppContext& context, QWidget* parent)
    : Page(parent), context_(context), loader_(context.saver, context.deck) {
    list_ = new CardList(context.deck, context.history, context.artworks, context.settings, context.texts);
    queue_ = new AutomationQueue(
        context.settings, *context.browser, context.deck, context.templates, context.catalog,
        [this](const auto& question) { return queue_dialogs::ask(question, this); }, this);
    queue_->set_hidden_predicate([this](const Card& card) { return list_->is_filtered_out(card); });
    // Brings this window back to the front after a newly started browser has taken the keyboard focus. The signal isn't
    // emitted if the browser has opened in the background.
    connect(context.browser.get(), &Browser::focus_taken, this, [this] {
        window()->raise();
        window()->activateWindow();
    });
    spreadsheets_ = new SpreadsheetActions(context.deck, context.history, queue_->eligibility(), this);
    log_step(u"Calling setup_ui()"_s);
    setup_ui();
    log_step(u"setup_ui finished"_s);
    monitor_ = new QueueMonitor(*queue_, this, *toolbar_);
    connect_toolbar();
    connect_list();
    connect_bulk_actions();
    connect(&context.saver, &CardSaver::failed, this, &UploaderPage::show_store_failure, Qt::QueuedConnection);
    connect(
        &context.saver, &CardSaver::removal_failed, this,
        [this](const QStringList&, const QString& reason) { show_deletion_failure(reason); }, Qt::QueuedConnection);
    connect(&context.saver, &CardSaver::store_replaced, this, &UploaderPage::show_store_replacement,
            Qt::QueuedConnection);
    connect(&context.saver, &CardSaver::store_replaced, &context.settings,
            [&settings = context.settings](const auto& store) {
                if (!store.copy.isEmpty()) UNREAD_COPIES.write(settings, UNREAD_COPIES.read(settings) << store.copy);
            });
    connect(&context.saver, &CardSaver::newer_store_found, this, &UploaderPage::show_newer_store, Qt::QueuedConnection);
    connect(&context.saver, &CardSaver::pending_changes_lost, this, &UploaderPage::show_lost_changes,
            Qt::QueuedConnection);

    connect(&context.settings_load_retry, &SettingsLoadRetry::loaded, this, &UploaderPage::apply_settings_loaded_late);

    log_step(u"Loading templates data"_s);
    const auto show_templates = [this] { context_.deck.set_templates(context_.templates.list()); };
    connect(&context.templates, &TemplateStore::list_changed, this, show_templates);
    context.templates.refresh();
    show_templates();
    refresh_automation_buttons();
    load_timer_.setSingleShot(true);
    connect(&load_timer_, &QTimer::timeout, this, &UploaderPage::load_cards_from_db);
    load_timer_.start(100ms);  // gives the window time to appear first
    update_selection_counts();
    log_step(u"Initial DB load scheduled"_s);
}

// --- Layout and connections ------------------------------------------------------------------------------------------

void UploaderPage::setup_ui() {
    setMinimumWidth(660);  // the expanded sidebar must not squeeze the page in a small window
    toolbar_ = new UploaderToolbar;
    controls_ = new ListControls;
    bulk_copy_bar_ = new BulkCopyBar;
    footer_ = new UploaderFooter(context_.settings, context_.keys, context_.deepl_usage);
    content_stack_ = new QStackedWidget;
    content_stack_->addWidget(
        new EmptyStateWidget([this] { add_new_card(); }, [this] { spreadsheets_->start_import_process(); }));
    content_stack_->addWidget(list_);

    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(5);
    column->addWidget(toolbar_);
    column->addWidget(controls_);
    column->addWidget(bulk_copy_bar_);
    column->addWidget(create_content(), 1);
    column->addWidget(footer_);
}

/// Places the undo line above the lower edge of the list. In a row of its own, it would move the listings whenever it
/// appears or disappears, possibly just as the user is about to click.
QWidget* UploaderPage::create_content() {
    auto* const content = new QWidget;
    auto* const grid = new QGridLayout(content);
    grid->setContentsMargins(0, 0, 5, 5);
    grid->setSpacing(0);
    grid->setColumnStretch(0, 1);
    grid->setColumnMinimumWidth(1, list_->verticalScrollBar()->sizeHint().width());
    grid->addWidget(content_stack_, 0, 0, 1, 2);
    undo_line_ = new UndoLine(content, [this] { return context_.history.take_undo_confirmation(); });
    grid->addWidget(undo_line_, 0, 0, Qt::AlignBottom);  // leaves the scroll bar in the second column uncovered
    return content;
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
    connect(toolbar_->run_btn, &QPushButton::clicked, &context_.templates, &TemplateStore::save);
    connect(toolbar_->run_btn, &QPushButton::clicked, queue_, &AutomationQueue::on_run_all_clicked);
    connect(toolbar_->queue_monitor_btn, &QPushButton::clicked, monitor_, &QueueMonitor::show_queue_monitor);
    connect(toolbar_->cancel_btn, &QPushButton::clicked, queue_, &AutomationQueue::on_cancel_all_clicked);
    connect(queue_, &AutomationQueue::state_changed, this, &UploaderPage::refresh_automation_buttons);
    connect(queue_, &AutomationQueue::busy_changed, this, [this](bool is_busy) {
        if (is_busy)
            busy_cursor_.emplace();
        else
            busy_cursor_.reset();
    });
    connect(
        queue_, &AutomationQueue::message_ready, this,
        [this](const auto& message) { queue_dialogs::show(message, this); },
        Qt::QueuedConnection);  // lets the queue continue while the dialog is open

    connect(controls_->select_all_btn, &QPushButton::clicked, list_, [this] { list_->select_all_cards(true); });
    connect(controls_->deselect_all_btn, &QPushButton::clicked, list_, [this] { list_->select_all_cards(false); });
    connect(controls_->delete_selected_btn, &QPushButton::clicked, this, &UploaderPage::delete_selected_cards);
    connect(controls_->expand_all_btn, &QPushButton::clicked, list_, [this] { list_->expand_all_cards(true); });
    connect(controls_->collapse_all_btn, &QPushButton::clicked, list_, [this] { list_->expand_all_cards(false); });
}

void UploaderPage::connect_list() {
    connect(list_, &CardList::run_single_requested, &context_.templates, &TemplateStore::save);
    connect(list_, &CardList::run_single_requested, queue_, &AutomationQueue::handle_run_single_request);
    connect(list_, &CardList::cancel_single_requested, queue_, &AutomationQueue::handle_cancel_single_request);
    connect(list_, &CardList::pause_toggled, queue_, &AutomationQueue::toggle_pause_from_card);
    connect(queue_, &AutomationQueue::incomplete_card_found, list_, [this](Card* card, RunBlocker::Kind missing) {
        list_->open_card(card);
        // Moves the cursor to the missing text, ready for typing once the message about it is closed.
        if (missing == RunBlocker::TextsMissing) list_->focus_brand_or_title(*card);
    });
    // Refreshes the queue monitor, since adding or deleting cards changes the listing numbers that it shows.
    connect(&context_.deck, &CardDeck::changed, queue_, &AutomationQueue::state_changed);
    connect(&context_.deck, &CardDeck::changed, this, &UploaderPage::update_selection_counts);

    connect(&loader_, &CardLoader::progress, this, &UploaderPage::show_load_progress);
    connect(&loader_, &CardLoader::delayed, this, &UploaderPage::show_load_delay);
    connect(&loader_, &CardLoader::failed, this, &UploaderPage::show_load_failure);
    connect(&loader_, &CardLoader::finished, this, &UploaderPage::finish_load);
}

void UploaderPage::connect_bulk_actions() {
    auto* const bulk_actions = new BulkActions(context_.deck, context_.history, this);
    connect(bulk_copy_bar_, &BulkCopyBar::copy_requested, bulk_actions, &BulkActions::copy_listing_to_selected_cards);
    connect(bulk_copy_bar_, &BulkCopyBar::reset_requested, bulk_actions,
            &BulkActions::reset_edit_mode_for_selected_cards);
    connect(list_, &CardList::apply_to_selected_requested, bulk_actions, &BulkActions::handle_apply_to_selected);
    connect(&context_.history, &CardHistory::undo_available, undo_line_, &UndoLine::offer_undo);
    connect(&context_.history, &CardHistory::message_ready, undo_line_, &UndoLine::show_outcome);
    connect(&context_.history, &CardHistory::message_changed, undo_line_, &UndoLine::update_texts);
    connect(undo_line_, &UndoLine::undo_requested, &context_.history, &CardHistory::undo);
    connect(&context_.texts, &TextServices::notice_ready, this, &UploaderPage::show_notice);
    connect(controls_, &ListControls::filter_chosen, list_, &CardList::filter_by_status);
    connect(toolbar_->search_input, &QLineEdit::textChanged, list_, &CardList::search);
    connect(list_, &CardList::filtered, this, &UploaderPage::update_selection_counts);
}

void UploaderPage::on_visited() {
    context_.templates.refresh();
    footer_->refresh_deepl_usage();
}

// --- Loading and saving ----------------------------------------------------------------------------------------------

/// Loads all stored cards if auto-save is on, otherwise only those of a session that ended unexpectedly.
void UploaderPage::load_cards_from_db() {
    for (const QString& copy : UNREAD_COPIES.read(context_.settings)) show_store_replacement({.copy = copy});
    const bool is_auto_save_on = AUTO_SAVE_ON_EXIT.read(context_.settings);
    is_recovering_ = !is_auto_save_on;
    loader_.start(is_auto_save_on ? DatabaseManager::CardSet::All : DatabaseManager::CardSet::Session);
}

/// Applies settings that couldn't be read at start-up because their file was locked. Loads the stored cards if
/// auto-save is on.
void UploaderPage::apply_settings_loaded_late() {
    footer_->refresh_deepl_usage();
    context_.saver.apply_settings();
    if (AUTO_SAVE_ON_EXIT.read(context_.settings)) load_stored_cards();
}

void UploaderPage::load_stored_cards() {
    is_recovering_ = false;
    loader_.start(DatabaseManager::CardSet::All);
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

/// Closes the progress dialog and `load_message_`.
void UploaderPage::close_load_messages() {
    if (progress_dialog_) progress_dialog_->close();
    delete load_message_;
}

void UploaderPage::show_load_failure(const QString& reason) {
    close_load_messages();
    update_selection_counts();
    InfoDialog::show_deferred(
        this, u"Database Load Failed"_s, u"Could not read your saved listings from the database."_s,
        {.details = u"The application will start with an empty session. Your data file might be corrupt or "
                    "inaccessible.\n\nError: "_s +
                    reason,
         .icon_name = u"fa5s.database"_s,
         .icon_color = AppConfig::DANGER_COLOR});
}

void UploaderPage::show_load_delay(const QString& reason) {
    close_load_messages();
    const bool is_locked = context_.saver.is_locked();
    const QString cause = is_locked ? u"Another program has locked your saved listings"_s : reason;
    const QString listings = is_recovering_ ? u"Any unsaved listings from your last session"_s : u"Your listings"_s;
    load_message_ = InfoDialog::show_deferred(
        this, u"Listings Not Loaded Yet"_s,
        u"%1 %2 will appear once this is resolved."_s.arg(with_period(cause), listings),
        {.details = is_locked ? u"Nothing is lost, and you can keep working.\n\n"_s + reason : u"Nothing is lost."_s,
         .icon_name = u"fa5s.database"_s,
         .icon_color = AppConfig::WARNING_COLOR});
}

void UploaderPage::finish_load(const QStringList& problems) {
    constexpr int SHOWN_LINES = 5;
    has_loaded_ = true;
    context_.deck.resubmission_finder().read();
    close_load_messages();
    update_selection_counts();
    const QString damaged_file = context_.saver.preserved_file();
    if (problems.isEmpty() && damaged_file.isEmpty()) {
        show_recovered_listings();
        return;
    }

    QString message = u"The database was damaged. Some listings may be missing."_s;
    QStringList details;
    if (!problems.isEmpty()) {
        message = u"%1 listings could not be loaded due to data corruption."_s.arg(problems.size());
        details.append(u"The application has skipped these records. Check the logs for full details.\n"_s);
        details.append(problems.mid(0, SHOWN_LINES));
    }
    if (problems.size() > SHOWN_LINES) details.append(u"...and %1 more errors."_s.arg(problems.size() - SHOWN_LINES));
    if (!damaged_file.isEmpty())
        details.append(u"The damaged file was kept as "_s + QDir::toNativeSeparators(damaged_file));
    InfoDialog::show_deferred(this, u"Loading Complete with Issues"_s, message,
                              {.details = details.join(u'\n'),
                               .icon_name = u"fa5s.exclamation-triangle"_s,
                               .icon_color = AppConfig::WARNING_COLOR});
}

/// Tells the user how many listings were recovered. Otherwise they might import the same workbook again and upload its
/// designs twice.
void UploaderPage::show_recovered_listings() {
    QList<Card*> cards = context_.deck.cards();
    const QSet<QString> ids(loader_.ids().begin(), loader_.ids().end());
    cards.removeIf([&ids](const Card* card) { return !ids.contains(card->id) || !card->has_content(); });
    const bool was_recovering = std::exchange(is_recovering_, false);
    if (!was_recovering || cards.isEmpty()) return;
    const auto online = std::ranges::count_if(cards, &KnownDesign::may_be_online, &Card::design);
    const auto unconfirmed = std::ranges::count_if(cards, &Card::is_submission_unconfirmed);
    const QString listings = cards.size() == 1 ? u"listing has"_s : u"%1 listings have"_s.arg(cards.size());
    InfoDialog::show_deferred(this, u"Listings Restored"_s,
                              u"Last time, Vantrelle ended before you closed it. Your %1 been restored. %2"_s.arg(
                                  listings, online_summary(cards.size(), online - unconfirmed, unconfirmed)));
}

void UploaderPage::show_notice(const ServiceNotice& notice) {
    InfoOptions options{.details = notice.details};
    if (notice.is_warning) {
        options.icon_name = u"fa5s.exclamation-triangle"_s;
        options.icon_color = AppConfig::WARNING_COLOR;
    }
    if (notice.show_immediately)
        InfoDialog::show_message(this, notice.title, notice.message, options);
    else
        InfoDialog::show_deferred(this, notice.title, notice.message, options);
}

void UploaderPage::show_store_failure(const QString& reason) {
    InfoDialog::show_deferred(
        this, u"Listings Not Saved"_s, u"Your latest changes could not be written to the database."_s,
        {.details = u"They are still in the list, and saving will be retried automatically. Please check that "
                    "the disk is not full and the file is not write-protected.\n\nError: "_s +
                    reason + u"\nFile: "_s + QDir::toNativeSeparators(AppPaths::DB_FILE()),
         .icon_name = u"fa5s.database"_s,
         .icon_color = AppConfig::DANGER_COLOR});
}

void UploaderPage::show_deletion_failure(const QString& reason) {
    InfoDialog::show_deferred(this, u"Listings Not Deleted"_s,
                              u"The listings could not be deleted from the database, so they are still in the list."_s,
                              {.details = u"Please try again later.\n\nError: "_s + reason,
                               .icon_name = u"fa5s.database"_s,
                               .icon_color = AppConfig::DANGER_COLOR});
}

void UploaderPage::show_store_replacement(const StoreReplacement& store) {
    if (store.copy.isEmpty()) {
        show_store_replacement_message(store);
        return;
    }
    run_in_background(
        pools::high_priority(pools::files()), this,
        [copy = store.copy](const TaskControl& control) { return convert_copy_to_backup(copy, control); },
        [this, store](const TaskResult<QString>& backup) {
            if (!backup)
                show_store_replacement_message(store);
            else if (backup->isEmpty())
                mark_copy_as_read(store.copy);
            else
                show_store_replacement_message(store, *backup);
        });
}

void UploaderPage::mark_copy_as_read(const QString& copy) {
    QStringList unread = UNREAD_COPIES.read(context_.settings);
    if (unread.removeAll(copy) > 0) UNREAD_COPIES.write(context_.settings, unread);
}

void UploaderPage::show_store_replacement_message(const StoreReplacement& store, const QString& backup) {
    const bool is_damaged = !store.damaged_file.isEmpty();
    QString message =
        is_damaged ? u"The database was damaged. Your listings are being saved to a new one."_s
                   : u"Another program or computer has changed your saved listings. Vantrelle kept its own list, "
                     "and still knows what was uploaded elsewhere."_s;
    QStringList details{(is_damaged ? u"The damaged file was kept as "_s : u"The file is "_s) +
                        QDir::toNativeSeparators(is_damaged ? store.damaged_file : AppPaths::DB_FILE())};
    if (!store.copy.isEmpty()) {
        message += u" Some listings had different texts in the changed database, so a copy was kept."_s;
        details.append(u"The copy is "_s + QDir::toNativeSeparators(backup.isEmpty() ? store.copy : backup));
        if (!backup.isEmpty()) details.append(HOW_TO_RESTORE);
    }
    const auto* const dialog = InfoDialog::show_deferred(
        this, is_damaged ? u"Database Replaced"_s : u"Database Restored"_s, message,
        {.details = details.join(u'\n'), .icon_name = u"fa5s.database"_s, .icon_color = AppConfig::WARNING_COLOR});
    connect(dialog, &QDialog::finished, this, [this, dialog, copy = store.copy] {
        // Repeat this message at the next start unless the user has seen it. A dialog that opens while the program is
        // closing finishes without being shown.
        const bool was_in_view = !dialog->testAttribute(Qt::WA_DontShowOnScreen);
        if (was_in_view) mark_copy_as_read(copy);
    });
}

/// Tells the user that a newer version of the program has changed the database, so that this version can't write to it.
/// New changes go to a separate file, see PendingChanges. Listings that are already loaded may be missing from the
/// changed database, so the message recommends exporting them.
void UploaderPage::show_newer_store() {
    const QString kept =
        u"The file was not changed. Anything you add or change now is saved separately, and the newer version will "
        "include it."_s;
    const QString loaded =
        u"\n\nListings in this window may be missing from that file. To be safe, export them before you close "
        "Vantrelle."_s;
    load_message_ = InfoDialog::show_deferred(
        this, u"Newer Version Needed"_s,
        u"Your listings were saved by a newer version of Vantrelle. To see them, please use that version."_s,
        {.details = kept + (has_loaded_ ? loaded : QString()) + u"\n\nFile: "_s +
                    QDir::toNativeSeparators(AppPaths::DB_FILE()),
         .icon_name = u"fa5s.database"_s,
         .icon_color = AppConfig::WARNING_COLOR});
}

void UploaderPage::show_lost_changes() {
    InfoDialog::show_deferred(
        this, u"Some Changes Are Missing"_s,
        u"Last time, another program had locked your listings, so your changes were saved to a separate "
        "file. That file is damaged, and the changes are lost."_s,
        {.details = u"Please check your listings before you upload them. Some may already be on the marketplace even "
                    "though their status doesn't say so.\n\nThe damaged file was kept in "_s +
                    QDir::toNativeSeparators(AppPaths::UPLOADER_DIR()),
         .icon_name = u"fa5s.exclamation-triangle"_s,
         .icon_color = AppConfig::WARNING_COLOR});
}

// --- Cards and buttons -----------------------------------------------------------------------------------------------

void UploaderPage::add_new_card() {
    content_stack_->setCurrentWidget(list_);  // only a visible list can take the focus
    list_->start_new_card();
}

void UploaderPage::delete_selected_cards() {
    const QList<Card*> selected = context_.deck.selected_cards();
    if (selected.isEmpty()) return;
    QString question = u"Are you sure you want to delete %1 selected listings?"_s.arg(selected.size());
    const qsizetype hidden = list_->count_filtered_out(selected);
    if (hidden > 0) question += u' ' + count_phrase(hidden, selected.size()) + u" hidden by the filter."_s;
    if (ConfirmDialog::ask(this, u"Confirm Deletion"_s, question))
        context_.history.remove(context_.deck.selected_cards());
}

void UploaderPage::update_selection_counts() {
    const QList<Card*>& cards = context_.deck.cards();
    for (QWidget* const widget : std::initializer_list<QWidget*>{controls_, bulk_copy_bar_, toolbar_->search_input})
        widget->setVisible(!cards.isEmpty());
    const bool is_known_empty = cards.isEmpty() && !load_timer_.isActive() && !loader_.is_loading();
    content_stack_->setCurrentIndex(is_known_empty ? 0 : 1);
    const QList<Card*> selected = context_.deck.selected_cards();
    set_enabled(*bulk_copy_bar_->bulk_copy_btn, !selected.isEmpty());
    set_enabled(*bulk_copy_bar_->bulk_reset_edit_btn, std::ranges::any_of(selected, &Card::is_edit_mode));
    controls_->show_counts({.total = cards.size(),
                            .shown = list_->count_shown(),
                            .selected = selected.size(),
                            .hidden_selected = list_->count_filtered_out(selected),
                            .open = std::ranges::count_if(cards, &Card::is_open)});
}

void UploaderPage::refresh_automation_buttons() {
    toolbar_->show_automation(queue_->state());
    set_enabled(*toolbar_->queue_monitor_btn, queue_->has_tasks());
}

void UploaderPage::on_backtab_entered() { list_->enter(CardList::Edge::End); }

// --- For the Settings page -------------------------------------------------------------------------------------------

bool UploaderPage::is_using_browser() const { return queue_->is_using_browser(); }

bool UploaderPage::is_automation_active() const {
    return queue_->state() != AutomationQueue::State::Idle || queue_->is_about_to_run();
}

void UploaderPage::refresh_thumbnail_default_color() { list_->refresh_thumbnail_default_color(); }

// --- Closing ---------------------------------------------------------------------------------------------------------

/// Returns whether closing the program would lose listings, which are only kept if auto-save is on. Uploaded listings
/// count as well, because the user may want to edit them later.
bool UploaderPage::would_lose_listings() const {
    return !AUTO_SAVE_ON_EXIT.read(context_.settings) &&
           std::ranges::any_of(context_.deck.cards(),
                               [](const Card* card) { return card->has_content() || card->design().may_be_online(); });
}

/// Returns how many listings are being uploaded or waiting in the queue.
qsizetype UploaderPage::count_pending_uploads() const {
    return std::ranges::count_if(context_.deck.cards(), [](const Card* card) {
        return card->run_phase() != Card::RunPhase::Idle && card->run_phase() != Card::RunPhase::AwaitingQueueEnd;
    });
}

bool UploaderPage::has_unsaved_work() const { return would_lose_listings() || count_pending_uploads() > 0; }

bool UploaderPage::confirm_close() {
    const qsizetype pending_uploads = count_pending_uploads();
    if (!would_lose_listings()) return close_dialogs::ask_to_stop_uploads(window(), pending_uploads);
    const auto choice = close_dialogs::ask_to_keep_listings(window(), pending_uploads, context_.saver.count_unlisted());
    if (choice == close_dialogs::Choice::Keep) AUTO_SAVE_ON_EXIT.write(context_.settings, true);
    return choice != close_dialogs::Choice::Cancel;
}

QStringList UploaderPage::save(CloseReason reason) {
    CardSaver& saver = context_.saver;
    context_.deck.apply_typed_design_ids();
    const bool is_auto_save_on = AUTO_SAVE_ON_EXIT.read(context_.settings);
    // Discard listings only if the user has seen them or was asked whether to keep them.
    const bool user_knows_listings = has_loaded_ || would_lose_listings();
    const bool discards_session = !is_auto_save_on && reason == CloseReason::ByUser && user_knows_listings &&
                                  !context_.settings_load_retry.is_pending();
    if (!is_auto_save_on) console::print(u"[DEBUG] Auto-save is OFF. Skipping card save on exit."_s);
    if (is_auto_save_on && context_.deck.cards().isEmpty()) console::print(u"[SHUTDOWN] No cards to save."_s);
    if (discards_session) discard_session();
    const QString problem = saver.write_all();
    const int count = saver.count_unsaved();
    if (problem.isEmpty() || count == 0 || (discards_session && !saver.has_unsaved_restored_cards())) return {};
    return {u"%1 could not be saved: %2"_s.arg(count == 1 ? u"One listing"_s : u"%1 listings"_s.arg(count),
                                               with_period(problem))};
}

/// Discards the changes of this session. If the stored listings haven't been loaded yet, they are kept, since the user
/// hasn't seen them and may need to recover them. In this case, only new listings that were certainly never uploaded
/// are deleted.
void UploaderPage::discard_session() {
    if (has_loaded_) {
        context_.saver.discard_session_changes();
        return;
    }
    QList<Card*> new_cards = context_.deck.cards();
    const QSet<QString> earlier(loader_.ids().begin(), loader_.ids().end());
    new_cards.removeIf(
        [&earlier](const Card* card) { return earlier.contains(card->id) || card->design().may_be_online(); });
    context_.saver.remove(new_cards);
}

void UploaderPage::prepare_for_shutdown() {
    load_timer_.stop();
    loader_.stop();
    spreadsheets_->stop();
    context_.saver.disconnect(this);  // the window is closing, so the user couldn't read messages about saving
    if (is_automation_active()) queue_->handle_cancel_all_request();
}
