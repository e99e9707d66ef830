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

/// Toolbar at the top of the Uploader page with the buttons for new listings, files and automation, and the search
/// field.
class UploaderToolbar : public QFrame {
    Q_OBJECT

public:
    explicit UploaderToolbar(QWidget* parent = nullptr);

    void show_automation(AutomationQueue::State state);  ///< shows Run All, Pause All or Resume, depending on `state`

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

/// Row above the cards with filters, counts, and buttons that select, delete or expand cards.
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
        std::optional<qsizetype> shown;  ///< number of cards not filtered out; std::nullopt without a filter or search
        qsizetype selected = 0;
        qsizetype hidden_selected = 0;  ///< number of selected cards that are filtered out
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
