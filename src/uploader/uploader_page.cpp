#include "uploader/uploader_page.h"

#include "foundation/app_config.h"
#include "foundation/app_paths.h"
#include "foundation/console.h"
#include "foundation/debug_log.h"
#include "foundation/icon_cache.h"
#include "store/store_settings.h"
#include "uploader/automation_queue.h"
#include "uploader/card_list.h"
#include "uploader/card_loader.h"
#include "uploader/queue_monitor.h"
#include "uploader/uploader_toolbar.h"
#include "widgets/confirm_dialog.h"
#include "widgets/empty_state_widget.h"
#include "widgets/focus.h"
#include "widgets/import_progress_dialog.h"
#include "widgets/info_dialog.h"
#include "widgets/toggle_switch.h"

#include <QDir>
#include <QPushButton>
#include <QStackedWidget>
#include <QVBoxLayout>

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {
void log_step(const QString& text) { log_debug(u"UploaderPage.__init__: "_s + text); }
}  // namespace

UploaderPage::UploaderPage(QSettings& settings, QWidget* parent)
    : Page(parent), settings_(settings), saver_(open_store()), templates_file_(AppPaths::TEMPLATES_FILE()) {
    list_ = new CardList(*this, settings_, saver_);
    loader_ = new CardLoader(*list_, this);
    queue_ = new AutomationQueue(
        settings_, browser_, [this] { return list_->get_all_cards(); }, this);
    monitor_ = new QueueMonitor(*queue_, this);
    log_step(u"Calling setup_ui()"_s);
    setup_ui();
    log_step(u"setup_ui finished"_s);
    connect_toolbar();
    connect_list();
    if (!store_problem_.isEmpty()) saver_.open_later(AppPaths::DB_FILE());
    connect(&saver_, &CardSaver::failed, this, &UploaderPage::show_store_failure, Qt::QueuedConnection);

    log_step(u"Loading templates data"_s);
    reload_templates_from_disk();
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
    content_stack_ = new QStackedWidget;
    content_stack_->addWidget(new EmptyStateWidget([this] { add_new_card(); }));
    content_stack_->addWidget(list_);

    // Whoever pulls at the window's edge must not scroll the list or press a card's button.
    auto* const content = new QVBoxLayout;
    content->setContentsMargins(0, 0, 5, 10);
    content->addWidget(content_stack_);

    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(10);
    column->addWidget(toolbar_);
    column->addWidget(controls_);
    column->addLayout(content, 1);
}

void UploaderPage::connect_toolbar() {
    connect(toolbar_->add_btn, &QPushButton::clicked, this, &UploaderPage::add_new_card);
    connect(toolbar_->screenshot_mode_toggle, &ToggleSwitch::toggled, list_, &CardList::set_screenshot_mode);
    connect(toolbar_->run_btn, &QPushButton::clicked, queue_, &AutomationQueue::on_run_all_clicked);
    connect(toolbar_->queue_monitor_btn, &QPushButton::clicked, monitor_, &QueueMonitor::show_queue_monitor);
    connect(toolbar_->cancel_btn, &QPushButton::clicked, queue_, &AutomationQueue::on_cancel_all_clicked);
    connect(queue_, &AutomationQueue::state_changed, this, &UploaderPage::refresh_automation_buttons);

    connect(controls_->select_all_btn, &QPushButton::clicked, list_, [this] { list_->select_all_cards(true); });
    connect(controls_->deselect_all_btn, &QPushButton::clicked, list_, [this] { list_->select_all_cards(false); });
    connect(controls_->delete_selected_btn, &QPushButton::clicked, this, &UploaderPage::delete_selected_cards);
    connect(controls_->expand_all_btn, &QPushButton::clicked, list_, [this] { list_->expand_all_cards(true); });
    connect(controls_->collapse_all_btn, &QPushButton::clicked, list_, [this] { list_->expand_all_cards(false); });
}

void UploaderPage::connect_list() {
    connect(list_, &CardList::card_added, queue_, [this](CardWidget* card) {
        connect(card, &CardWidget::run_single_requested, queue_, &AutomationQueue::handle_run_single_request);
        connect(card, &CardWidget::cancel_single_requested, queue_, &AutomationQueue::handle_cancel_single_request);
    });
    connect(list_, &CardList::card_about_to_leave, queue_, &AutomationQueue::handle_cancel_single_request);
    connect(queue_, &AutomationQueue::found_incomplete, list_, &CardList::open_card);
    // The monitor shows the cards' numbers.
    connect(list_, &CardList::changed, queue_, &AutomationQueue::state_changed);
    connect(list_, &CardList::changed, this, &UploaderPage::update_selection_counts);

    connect(loader_, &CardLoader::progress, this, [this](int processed, int total) {
        if (progress_dialog_)
            progress_dialog_->update_progress(processed, total,
                                              u"Loading listing %1 of %2..."_s.arg(processed).arg(total));
    });
    connect(loader_, &CardLoader::finished, this, &UploaderPage::finish_load);
}

// --- The store -------------------------------------------------------------------------------------------------------

std::unique_ptr<DatabaseManager> UploaderPage::open_store() {
    log_step(u"Creating DatabaseManager"_s);
    try {
        auto store = std::make_unique<DatabaseManager>(AppPaths::DB_FILE());
        log_step(u"DatabaseManager ready"_s);
        return store;
    } catch (const std::exception& error) {
        store_problem_ = QString::fromUtf8(error.what());
        log_warning(u"The card store cannot be used: "_s + store_problem_);
        return nullptr;
    }
}

void UploaderPage::load_cards_from_db() {
    if (!store_problem_.isEmpty()) return show_load_failure(store_problem_);
    if (!AUTO_SAVE_ON_EXIT.read(settings_)) return finish_load({});
    QList<StoredCard> cards;
    try {
        cards = saver_.load_cards();
    } catch (const std::exception& error) {
        return show_load_failure(QString::fromUtf8(error.what()));
    }
    if (cards.isEmpty()) return finish_load({});
    progress_dialog_ = new ImportProgressDialog(this);
    progress_dialog_->setAttribute(Qt::WA_DeleteOnClose);
    progress_dialog_->setWindowModality(Qt::ApplicationModal);
    progress_dialog_->show();
    loader_->start(cards);
}

void UploaderPage::show_load_failure(const QString& reason) {
    update_selection_counts();
    InfoDialog::show_message(
        this, u"Database Load Failed"_s, u"Could not read your saved listings from the database."_s,
        {.details = u"The application will start with an empty session. Your data file might be corrupt or "
                    "inaccessible.\n\nError: "_s +
                    reason,
         .icon_name = u"fa5s.database"_s,
         .icon_color = AppConfig::DANGER_COLOR});
}

void UploaderPage::finish_load(const QStringList& problems) {
    constexpr int SHOWN_LINES = 5;
    if (progress_dialog_) progress_dialog_->close();
    update_selection_counts();
    const QString damaged_file = saver_.set_aside_file();
    if (problems.isEmpty() && damaged_file.isEmpty()) return;

    QString message = u"The database was damaged. Only what could still be read of it was kept."_s;
    QStringList details;
    if (!problems.isEmpty()) {
        message = u"%1 listings could not be loaded due to data corruption."_s.arg(problems.size());
        details.append(u"The application has skipped these records. Check the logs for full details.\n"_s);
        details.append(problems.mid(0, SHOWN_LINES));
    }
    if (problems.size() > SHOWN_LINES) details.append(u"...and %1 more errors."_s.arg(problems.size() - SHOWN_LINES));
    if (!damaged_file.isEmpty()) details.append(u"The damaged file is now "_s + QDir::toNativeSeparators(damaged_file));
    InfoDialog::show_message(this, u"Loading Complete with Issues"_s, message,
                             {.details = details.join(u'\n'),
                              .icon_name = u"fa5s.exclamation-triangle"_s,
                              .icon_color = AppConfig::WARNING_COLOR});
}

void UploaderPage::show_store_failure(const QString& reason) {
    if (std::exchange(store_failure_shown_, true)) return;
    InfoDialog::show_message(this, u"Listings Not Saved"_s,
                             u"Your latest changes could not be written to the database."_s,
                             {.details = u"They stay in the list and are written with the next save that works. Please "
                                         "check that the disk is not full.\n\nError: "_s +
                                         reason,
                              .icon_name = u"fa5s.database"_s,
                              .icon_color = AppConfig::DANGER_COLOR});
}

void UploaderPage::reload_templates_from_disk() {
    const std::optional<Templates> changes = templates_file_.read_changes();
    if (!changes) return;
    log_debug(u"UploaderPage._load_templates_data: loaded %1 templates"_s.arg(changes->size()));
    const auto templates = std::make_shared<const Templates>(*changes);
    list_->set_templates(templates);
    queue_->set_templates(templates);
}

// --- What the user asks for ------------------------------------------------------------------------------------------

void UploaderPage::add_new_card() { list_->start_new_card(); }

void UploaderPage::delete_selected_cards() {
    const qsizetype count = list_->get_selected_cards().size();
    if (count == 0) return;
    const QString question = u"Are you sure you want to permanently delete %1 selected listings?"_s.arg(count);
    if (ConfirmDialog::ask(this, u"Confirm Deletion"_s, question)) list_->remove_cards(list_->get_selected_cards());
}

void UploaderPage::update_selection_counts() {
    const QList<CardWidget*>& cards = list_->get_all_cards();
    controls_->setVisible(!cards.isEmpty());
    const bool is_known_empty = cards.isEmpty() && !load_timer_.isActive();
    content_stack_->setCurrentIndex(is_known_empty ? 0 : 1);
    controls_->show_counts(cards.size(), list_->get_selected_cards().size(),
                           std::count_if(cards.begin(), cards.end(), [](auto* card) { return card->is_expanded(); }));
}

void UploaderPage::refresh_automation_buttons() {
    toolbar_->show_automation(queue_->state());
    set_enabled(*toolbar_->queue_monitor_btn, queue_->has_tasks());
}

// --- For the cards and the Settings page -----------------------------------------------------------------------------

bool UploaderPage::is_queued_or_running(const CardWidget& card) const { return queue_->is_queued_or_running(card); }

void UploaderPage::toggle_pause_from_card(CardWidget& card) { queue_->toggle_pause_from_card(card); }

bool UploaderPage::is_automation_active() const { return queue_->state() != AutomationQueue::State::Idle; }

void UploaderPage::close_browser(const std::function<void()>& closed) { browser_.close_then(closed); }

void UploaderPage::refresh_thumbnail_default_color() { list_->refresh_thumbnail_default_color(); }

// --- The program's end -----------------------------------------------------------------------------------------------

int UploaderPage::save_all_cards_to_db() {
    if (list_->get_all_cards().isEmpty()) console::print(u"[SHUTDOWN] No cards to save."_s);
    return list_->save_all_cards();
}

void UploaderPage::prepare_for_shutdown() {
    load_timer_.stop();
    loader_->stop();
    saver_.disconnect(this);  // nobody is left to read a message
    if (is_automation_active()) queue_->handle_cancel_all_request();
}

void UploaderPage::finish_shutdown() {
    if (browser_.is_open()) browser_.close();
    if (!browser_.wait_closed(10s)) log_warning(u"The browser is still closing."_s);
    list_->write_pending_saves();
    saver_.close();
}
