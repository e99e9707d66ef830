#pragma once

#include "queue/automation_queue.h"
#include "uploader/card_filter.h"

#include <QFrame>

#include <optional>

class FileActionsButton;
class QLabel;
class QPushButton;
class SearchLineEdit;
class ToggleSwitch;

/// The row on top of the Uploader page: a new listing, screenshot mode, and the automation of all cards.
class UploaderToolbar : public QFrame {
    Q_OBJECT

public:
    explicit UploaderToolbar(QWidget* parent = nullptr);

    void show_automation(AutomationQueue::State state);  ///< Run All is the pause and the resume button, too

    FileActionsButton* const file_actions_btn;
    QPushButton* const add_btn;
    SearchLineEdit* const search_input;
    ToggleSwitch* const screenshot_mode_toggle;
    QPushButton* const run_btn;
    QPushButton* const queue_monitor_btn;
    QPushButton* const cancel_btn;
};

/// The row above the cards: which of them show, what is selected, and what can be done with it.
class ListControls : public QFrame {
    Q_OBJECT

public:
    explicit ListControls(QWidget* parent = nullptr);

    QPushButton* const select_all_btn;
    QPushButton* const deselect_all_btn;
    QPushButton* const delete_selected_btn;
    QPushButton* const expand_all_btn;
    QPushButton* const collapse_all_btn;

    /// `shown` only while a filter or a search is on.
    void show_counts(qsizetype total, std::optional<qsizetype> shown, qsizetype selected, qsizetype expanded);

signals:
    void filter_chosen(CardFilter::Status status);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    class QLayout* create_filters();

    QLabel* selection_stats_label_ = nullptr;
};
