#pragma once

#include "store/list/card.h"
#include "widgets/button.h"

#include <QFrame>

class ElidedLabel;
class QLabel;
class QProgressBar;

/// Automation row of a card: the result of its last run, the progress of the current one, and buttons to run, pause and
/// cancel.
class RunControls : public QFrame {
    Q_OBJECT

public:
    /// Height of the progress bar below the status. An equal space above the status centers it beside the buttons.
    static constexpr int PROGRESS_HEIGHT = 6;

    explicit RunControls(QWidget* parent = nullptr);

    Button* const run_single_btn;
    Button* const cancel_single_btn;

    void show_run(const Card& card);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void build_status(class QHBoxLayout& row);
    void show_buttons(const Card& card);

    QLabel* automation_icon_label_ = nullptr;
    ElidedLabel* automation_text_label_ = nullptr;
    ElidedLabel* reason_label_ = nullptr;
    QLabel* edit_mode_badge_ = nullptr;
    QProgressBar* automation_progress_bar_ = nullptr;
};
