#pragma once

#include "automation/run/automation_log.h"
#include "widgets/page.h"

class LogView;
class QComboBox;
class QLabel;
class QPushButton;

/// Page that shows the log of the browser automation, which users can send to support. Shows either an earlier session
/// or the current one, with new entries as they are written.
class AutomationLogPage : public Page {
    Q_OBJECT

public:
    explicit AutomationLogPage(QWidget* parent = nullptr);

private:
    void build_ui();
    void build_fallback_ui(const QString& error_message);
    QWidget* create_title_row();
    QWidget* create_session_row();
    void change_font_size(int step);

    void log_system_start();
    void update_system_info();

    void populate_sessions_dropdown();
    void session_changed(int index);
    void append_log_to_display();
    void load_log_from_file(const QString& path);

    void refresh_display();
    void handle_delete_action();
    void clear_current_session();
    void delete_log_file(const QString& path);
    void handle_delete_all_action();
    void copy_log_to_clipboard();
    void save_log_to_file();

    AutomationLog& log_ = AutomationLog::instance();
    int current_log_font_size_ = 10;
    qsizetype shown_entries_ = 0;  ///< number of entries shown, while the current session is selected

    QWidget* content_ = nullptr;
    QLabel* system_info_label_ = nullptr;
    QComboBox* session_selector_ = nullptr;
    QPushButton* copy_log_btn_ = nullptr;
    QPushButton* save_log_btn_ = nullptr;
    QPushButton* delete_log_btn_ = nullptr;
    LogView* log_display_ = nullptr;
};
