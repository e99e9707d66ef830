#pragma once

#include "queue/automation_queue.h"
#include "uploader/card_filter.h"
#include "widgets/button.h"

#include <QFrame>

#include <optional>

class FileActionsButton;
class FoldingRow;
class QLabel;
class SearchLineEdit;
class ToggleSwitch;

/// The row on top of the Uploader page: a new listing, screenshot mode, and the automation of all cards.
class UploaderToolbar : public QFrame {
    Q_OBJECT

public:
    explicit UploaderToolbar(QWidget* parent = nullptr);

    void show_automation(AutomationQueue::State state);  ///< Run All is the pause and the resume button, too

    FileActionsButton* const file_actions_btn;
    Button* const add_btn;
    SearchLineEdit* const search_input;
    ToggleSwitch* const screenshot_mode_toggle;
    Button* const run_btn;
    Button* const queue_monitor_btn;
    Button* const cancel_btn;

protected:
    void resizeEvent(QResizeEvent* event) override;
};

/// The row above the cards: which of them show, what is selected, and what can be done with it.
class ListControls : public QFrame {
    Q_OBJECT

public:
    explicit ListControls(QWidget* parent = nullptr);

    Button* const select_all_btn;
    Button* const deselect_all_btn;
    Button* const delete_selected_btn;
    Button* const expand_all_btn;
    Button* const collapse_all_btn;

    struct Counts {
        qsizetype total = 0;
        std::optional<qsizetype> shown;  ///< only while a filter or a search is on
        qsizetype selected = 0;
        qsizetype open = 0;
    };
    void show_counts(const Counts& counts);

signals:
    void filter_chosen(CardFilter::Status status);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    class QLayout* create_filters();
    void show_counts_text();
    void set_counts_text(bool with_unselected);
    bool is_narrow() const;

    FoldingRow* row_ = nullptr;
    QLabel* selection_stats_label_ = nullptr;
    Counts counts_;
};
