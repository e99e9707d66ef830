#include "log/automation_log_page.h"

#include "foundation/app_config.h"
#include "foundation/background_task.h"
#include "foundation/clock.h"
#include "foundation/debug_log.h"
#include "foundation/files.h"
#include "foundation/system_info.h"
#include "foundation/text.h"
#include "log/help_text.h"
#include "log/log_view.h"
#include "widgets/button.h"
#include "widgets/confirm_dialog.h"
#include "widgets/desktop.h"
#include "widgets/elided_label.h"
#include "widgets/folding_row.h"
#include "widgets/info_dialog.h"
#include "widgets/wheel.h"

#include <QClipboard>
#include <QComboBox>
#include <QDir>
#include <QFileInfo>
#include <QGuiApplication>
#include <QLabel>
#include <QPushButton>
#include <QSignalBlocker>
#include <QStyledItemDelegate>
#include <QToolTip>
#include <QVBoxLayout>

#include <algorithm>
#include <stdexcept>

using namespace Qt::StringLiterals;

namespace {

constexpr int MIN_LOG_FONT_SIZE = 8;
constexpr int MAX_LOG_FONT_SIZE = 18;

constexpr char16_t STYLE[] =
    uR"(
    #AutomationLogPage, QLabel { background-color: transparent; color: @TEXT_COLOR; }
    #PageTitle { font-family: "@PRIMARY_FONT"; font-size: 22pt; font-weight: bold; }
    #SystemInfo { font-family: "@PRIMARY_FONT"; font-size: 9pt; color: @SUBTLE_TEXT_COLOR;
        background-color: @DARK_THREE; border: 1px solid @BORDER_COLOR; border-radius: 6px; padding: 8px 12px; }
    #HelpText { background-color: @DARK_THREE; border: 1px solid @BORDER_COLOR; border-radius: 8px; }
    #HelpText:focus { border-color: @PRIMARY_COLOR; }
    #InfoLabel { font-family: "@PRIMARY_FONT"; font-size: 10pt; color: @SUBTLE_TEXT_COLOR; padding: 12px; }
    QPushButton { background-color: @DARK_THREE; border: 1px solid @BORDER_COLOR; border-radius: 18px; }
    QPushButton:hover { background-color: @ACTION_BUTTON_HOVER_BG; border: 1px solid @BORDER_HOVER_COLOR; }
    QPushButton:pressed { background-color: @DARK_TWO; }
    #LogDisplay { background-color: @DARK_TWO; border: 1px solid @BORDER_COLOR; border-radius: 8px;
        color: @SUBTLE_TEXT_COLOR; font-family: "Consolas", monospace; padding: 15px; }
    QComboBox { background-color: @DARK_THREE; border: 1px solid @BORDER_COLOR; border-radius: 6px; padding: 5px 10px;
        color: @SUBTLE_TEXT_COLOR; }
    QComboBox:hover { border-color: @BORDER_HOVER_COLOR; }
    QComboBox::drop-down { border: none; }
    QComboBox QAbstractItemView { background-color: @DARK_THREE; border: 1px solid @BORDER_HOVER_COLOR;
        selection-background-color: @PRIMARY_COLOR; color: @SUBTLE_TEXT_COLOR; }
    QComboBox QAbstractItemView::item { min-height: 28px; padding: 0 8px; border: none; }
    QComboBox QAbstractItemView::item:selected { background-color: @PRIMARY_COLOR; color: @LIGHT_TWO; }
    QScrollBar:vertical { border: none; background: @DARK_TWO; width: 12px; margin: 15px 0 15px 0; }
    QScrollBar::handle:vertical { background-color: @DARK_FOUR; min-height: 30px; margin: 0; border-radius: 6px; }
    QScrollBar::handle:vertical:hover { background-color: @PRIMARY_COLOR; }
)";

void log_step(const QString& text) { log_debug(u"AutomationLogPage: "_s + text); }

QString time_now() { return clock_time::local_now().toString(u"yyyy-MM-dd HH:mm:ss"_s); }

QPushButton* action_button(const QString& icon, const QString& name,
                           QLatin1StringView color = AppConfig::SUBTLE_TEXT_COLOR) {
    QPushButton* const button = make_button({.icon = icon, .icon_color = color, .name = name});
    button->setFixedSize(36, 36);
    return button;
}

/// Shows a short message below the button instead of at the mouse pointer, because the button may have been pressed
/// with the keyboard.
void show_message_below(QWidget& button, const QString& text) {
    QToolTip::showText(button.mapToGlobal(QPoint(0, button.height())), text, &button, {}, 2000);
}

void show_failure(QWidget* page, const QString& title, const QString& pattern, const QString& value) {
    ConfirmDialog::ask(page, title, DialogText::markup(pattern, {value}));
}

QString message_of(const std::exception& error) { return QString::fromUtf8(error.what()); }

}  // namespace

// --- Layout ----------------------------------------------------------------------------------------------------------

AutomationLogPage::AutomationLogPage(QWidget* parent) : Page(parent) {
    setObjectName(u"AutomationLogPage"_s);
    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    content_ = new QWidget;
    layout->addWidget(content_);
    log_step(u"started"_s);
    try {
        log_.start_session();
        log_step(u"session initialized at "_s + log_.session_file());
        build_ui();
        log_step(u"completed"_s);
    } catch (const std::exception& error) {
        log_exception(u"AutomationLogPage"_s);
        log_fatal(u"AutomationLogPage initialization failed: "_s + message_of(error));
        build_fallback_ui(message_of(error));
        log_warning(u"AutomationLogPage: the page could not be built; showing a fallback page instead"_s);
    }
}

void AutomationLogPage::build_ui() {
    auto* const column = new QVBoxLayout(content_);
    column->setContentsMargins(30, 25, 30, 25);
    column->setSpacing(15);
    auto* const header = new QVBoxLayout;
    header->setSpacing(10);
    system_info_label_ = new QLabel;
    system_info_label_->setObjectName(u"SystemInfo"_s);
    update_system_info();
    header->addWidget(create_title_row());
    header->addWidget(system_info_label_);
    header->addWidget(create_session_row());
    log_display_ = new LogView;
    log_display_->setObjectName(u"LogDisplay"_s);
    log_display_->setAccessibleName(u"Log"_s);
    column->addLayout(header);
    column->addWidget(log_display_, 2);
    column->addWidget(new HelpText, 1);
    setStyleSheet(AppConfig::style(STYLE));
    change_font_size(0);

    connect(&log_, &AutomationLog::log_updated, this, &AutomationLogPage::append_log_to_display);
    populate_sessions_dropdown();
    log_system_start();
    AutomationLog::log(u"INFO"_s, u"AutomationLogPage"_s, u"Debug logging system initialized for new session."_s);
}

QWidget* AutomationLogPage::create_title_row() {
    auto* const title = new ElidedLabel;
    title->setObjectName(u"PageTitle"_s);
    title->show_text(u"Automation Debug Log"_s);
    delete_log_btn_ = action_button(u"fa5s.trash"_s, u"Delete Selected Log"_s, AppConfig::DANGER_COLOR);
    copy_log_btn_ = action_button(u"fa5s.copy"_s, u"Copy Displayed Log"_s);
    save_log_btn_ = action_button(u"fa5s.save"_s, u"Save Displayed Log"_s);
    QPushButton* const refresh = action_button(u"fa5s.sync"_s, u"Refresh Log List"_s);
    QPushButton* const zoom_in = action_button(u"fa5s.plus"_s, u"Increase Font Size"_s);
    QPushButton* const zoom_out = action_button(u"fa5s.minus"_s, u"Decrease Font Size"_s);
    connect(delete_log_btn_, &QPushButton::clicked, this, &AutomationLogPage::handle_delete_action);
    connect(copy_log_btn_, &QPushButton::clicked, this, &AutomationLogPage::copy_log_to_clipboard);
    connect(save_log_btn_, &QPushButton::clicked, this, &AutomationLogPage::save_log_to_file);
    connect(refresh, &QPushButton::clicked, this, &AutomationLogPage::refresh_display);
    connect(zoom_in, &QPushButton::clicked, this, [this] { change_font_size(1); });
    connect(zoom_out, &QPushButton::clicked, this, [this] { change_font_size(-1); });

    auto* const name = new QHBoxLayout;
    name->addWidget(title);
    auto* const buttons = new QHBoxLayout;
    buttons->setSpacing(15);
    buttons->addStretch();
    for (QPushButton* const button : {zoom_in, zoom_out, refresh, copy_log_btn_, save_log_btn_, delete_log_btn_})
        buttons->addWidget(button);
    return new FoldingRow(name, buttons, 15);
}

QWidget* AutomationLogPage::create_session_row() {
    session_selector_ = new QComboBox;
    session_selector_->setObjectName(u"SessionSelector"_s);
    session_selector_->setAccessibleName(u"Review Session"_s);
    // Replaces the combo box's default delegate, which ignores the row height in the style sheet.
    session_selector_->setItemDelegate(new QStyledItemDelegate(session_selector_));
    ignore_wheel(session_selector_);
    connect(session_selector_, &QComboBox::currentIndexChanged, this, &AutomationLogPage::session_changed);
    QPushButton* const delete_all =
        action_button(u"fa5s.dumpster-fire"_s, u"Delete ALL Log Files"_s, AppConfig::DANGER_COLOR);
    connect(delete_all, &QPushButton::clicked, this, &AutomationLogPage::handle_delete_all_action);

    auto* const row = new QWidget;
    auto* const layout = new QHBoxLayout(row);
    layout->setContentsMargins(0, 5, 0, 5);
    layout->addWidget(new QLabel(u"Review Session:"_s));
    layout->addWidget(session_selector_, 1);
    layout->addWidget(delete_all);
    return row;
}

void AutomationLogPage::build_fallback_ui(const QString& error_message) {
    log_.disconnect(this);
    log_display_ = nullptr;
    delete content_;
    content_ = new QWidget;
    layout()->addWidget(content_);
    auto* const column = new QVBoxLayout(content_);
    column->setContentsMargins(30, 25, 30, 25);
    column->setSpacing(12);
    auto* const title = new QLabel(u"Automation Log Unavailable"_s);
    title->setStyleSheet(AppConfig::style(u"color: @DANGER_COLOR; font-size: 18pt; font-weight: bold;"));
    auto* const message = new QLabel(
        u"The Automation Log page failed to load. You can continue using the application, but log capture is "
        "temporarily disabled. Please review 'debug_log.txt' for details and contact support if the issue persists."_s);
    message->setWordWrap(true);
    auto* const details = new QPlainTextEdit(u"Initialization error:\n"_s + error_message);
    details->setReadOnly(true);
    column->addWidget(title);
    column->addWidget(message);
    column->addWidget(details);
}

/// Changes the font size of the log by `step` points. Sets only the style sheet of the log view, because changing that
/// of the page would restyle all its widgets.
void AutomationLogPage::change_font_size(int step) {
    current_log_font_size_ = std::clamp(current_log_font_size_ + step, MIN_LOG_FONT_SIZE, MAX_LOG_FONT_SIZE);
    log_display_->setStyleSheet(u"#LogDisplay { font-size: %1pt; }"_s.arg(current_log_font_size_));
}

// --- Content ---------------------------------------------------------------------------------------------------------

void AutomationLogPage::log_system_start() {
    AutomationLog::log(u"SYSTEM"_s, u"SystemStartup"_s,
                       u"Application started on %1 at %2"_s.arg(get_readable_system_info(), time_now()));
}

void AutomationLogPage::update_system_info() {
    system_info_label_->setText(u"System: %1 | Time: %2"_s.arg(get_readable_system_info(), time_now()));
}

void AutomationLogPage::populate_sessions_dropdown() {
    {
        const QSignalBlocker blocker(session_selector_);
        session_selector_->clear();
        session_selector_->addItem(u"Current Session"_s);
        try {
            for (const QString& path : log_.session_files())
                session_selector_->addItem(QFileInfo(path).fileName().remove(u".json"_s), path);
        } catch (const std::exception& error) {
            AutomationLog::log(u"ERROR"_s, u"SessionManager"_s,
                               u"Could not read log directory: "_s + message_of(error));
        }
    }
    session_changed(0);
}

void AutomationLogPage::session_changed(int index) {
    const QString path = session_selector_->itemData(index).toString();
    if (!path.isEmpty()) {
        delete_log_btn_->setToolTip(u"Permanently delete this log file:\n"_s + QFileInfo(path).fileName());
        load_log_from_file(path);
        return;
    }
    delete_log_btn_->setToolTip(u"Clear all entries from the current session log"_s);
    log_display_->show_entries({});
    shown_entries_ = 0;
    append_log_to_display();
}

/// Appends the log's new entries in the order in which they were written. Reads them from the log instead of using the
/// entry passed by log_updated(), because signals from several threads may arrive in a different order.
void AutomationLogPage::append_log_to_display() {
    if (session_selector_->currentIndex() != 0) return;
    const QList<LogEntry> entries = log_.entries(shown_entries_);
    shown_entries_ += entries.size();
    log_display_->append_entries(entries);
}

void AutomationLogPage::load_log_from_file(const QString& path) {
    log_display_->show_message(u"Loading..."_s);
    run_in_background(
        pools::files(), this, [path] { return AutomationLog::read_session(path); },
        [this, path](const TaskResult<QList<LogEntry>>& entries) {
            if (session_selector_->currentData().toString() != path) return;
            if (entries) {
                log_display_->show_entries(*entries);
                return;
            }
            constexpr qsizetype MAX_REASON_LENGTH = 500;  // a JSON parser's error message may quote much of the file
            const QString reason = text::first(entries.error().message, MAX_REASON_LENGTH);
            AutomationLog::log(u"ERROR"_s, u"SessionManager"_s,
                               u"Failed to load log file '%1': %2"_s.arg(path, reason));
            log_display_->show_message(u"Error: Could not load or parse log file.\n\n"_s + reason);
        });
}

// --- User actions ----------------------------------------------------------------------------------------------------

void AutomationLogPage::refresh_display() {
    AutomationLog::log(u"USER"_s, u"AutomationLogPage"_s, u"User clicked Refresh"_s);
    update_system_info();
    populate_sessions_dropdown();
    AutomationLog::log(u"INFO"_s, u"AutomationLogPage"_s, u"Log display and session list refreshed"_s);
}

void AutomationLogPage::handle_delete_action() {
    const QString path = session_selector_->currentData().toString();
    if (path.isEmpty())
        clear_current_session();
    else
        delete_log_file(path);
}

void AutomationLogPage::clear_current_session() {
    if (!ConfirmDialog::ask(this, u"Confirm Clear"_s,
                            u"Are you sure you want to clear all entries from the current session?"_s))
        return;
    QString problem;
    try {
        log_.clear_session();
    } catch (const std::exception& error) {
        problem = message_of(error);
    }
    session_changed(0);
    if (!problem.isEmpty())
        AutomationLog::log(u"ERROR"_s, u"LogManager"_s, u"Failed to truncate log file: "_s + problem);
    AutomationLog::log(u"INFO"_s, u"LogManager"_s, u"Current session log cleared by user"_s);
}

void AutomationLogPage::delete_log_file(const QString& path) {
    const QString name = QFileInfo(path).fileName();
    const auto question = DialogText::markup(
        u"Are you sure you want to permanently delete this log file?<br><br><b>%1</b><br><br>This "
        "action cannot be undone."_s,
        {name});
    if (!ConfirmDialog::ask(this, u"Confirm Deletion"_s, question)) return;
    AutomationLog::log(u"USER"_s, u"LogManager"_s, u"User deleted log file: "_s + name);
    try {
        log_.delete_session(path);
    } catch (const std::exception& error) {
        AutomationLog::log(u"ERROR"_s, u"LogManager"_s, u"Failed to delete log file: "_s + message_of(error));
        show_failure(this, u"Error"_s, u"Could not delete the file:<br>%1"_s, message_of(error));
        return;
    }
    AutomationLog::log(u"SUCCESS"_s, u"LogManager"_s, u"Successfully deleted log file: "_s + name);
    populate_sessions_dropdown();
}

void AutomationLogPage::handle_delete_all_action() {
    if (!ConfirmDialog::ask(this, u"Confirm Delete All"_s,
                            DialogText::markup(u"Are you sure you want to permanently delete <b>ALL</b> log files?<br>"
                                               "This action cannot be undone."_s)))
        return;
    AutomationLog::log(u"USER"_s, u"LogManager"_s, u"User initiated deletion of all logs."_s);
    try {
        const AutomationLog::Deletion deletion = log_.delete_all_sessions();
        log_.start_session();
        populate_sessions_dropdown();
        log_system_start();
        if (!deletion.failed.isEmpty()) {
            show_failure(this, u"Deletion Error"_s, u"Could not delete the following files:<br>%1"_s,
                         deletion.failed.join(u", "_s));
            return;
        }
        AutomationLog::log(u"SUCCESS"_s, u"LogManager"_s,
                           u"%1 log file(s) deleted successfully."_s.arg(deletion.count));
    } catch (const std::exception& error) {
        AutomationLog::log(u"ERROR"_s, u"LogManager"_s,
                           u"A critical error occurred while deleting all logs: "_s + message_of(error));
        show_failure(this, u"Critical Error"_s, u"An unexpected error occurred:<br>%1"_s, message_of(error));
    }
}

void AutomationLogPage::copy_log_to_clipboard() {
    AutomationLog::log(u"USER"_s, u"LogActions"_s, u"User copied displayed log"_s);
    QGuiApplication::clipboard()->setText(log_display_->text());
    AutomationLog::log(u"SUCCESS"_s, u"LogActions"_s, u"Displayed log copied to clipboard."_s);
    show_message_below(*copy_log_btn_, u"Log copied."_s);
}

void AutomationLogPage::save_log_to_file() {
    AutomationLog::log(u"USER"_s, u"LogActions"_s, u"User saved displayed log"_s);
    const QString name = u"log_export_%1.txt"_s.arg(clock_time::local_now().toString(u"yyyyMMdd_HHmmss"_s));
    const QString path =
        desktop().save_file({.parent = this, .title = u"Save Log"_s, .start = name, .filter = u"Text files (*.txt)"_s});
    if (path.isEmpty()) return;
    const QString text = log_display_->text().replace(u'\n', files::line_ending());
    run_in_background(
        pools::files(), this,
        [path, text] {
            QString reason;
            if (!files::write_atomically(path, text.toUtf8(), &reason)) throw std::runtime_error(reason.toStdString());
        },
        [this, path](const TaskResult<>& saved) {
            if (saved) {
                AutomationLog::log(u"SUCCESS"_s, u"LogActions"_s, u"Log successfully saved to "_s + path);
                show_message_below(*save_log_btn_, u"Log saved."_s);
                return;
            }
            const QString reason = saved.error().message;
            AutomationLog::log(u"ERROR"_s, u"LogActions"_s, u"Failed to save log to file: "_s + reason);
            InfoDialog::show_deferred(this, u"Log Not Saved"_s,
                                      u"The log could not be saved to:\n"_s + QDir::toNativeSeparators(path),
                                      {.details = reason,
                                       .icon_name = u"fa5s.exclamation-triangle"_s,
                                       .icon_color = AppConfig::DANGER_COLOR});
        });
}
