#pragma once

#include "store/list/card.h"
#include "widgets/button.h"

#include <QFrame>

class ElidedLabel;
class QLabel;
class QProgressBar;

/// A card's automation row: what became of its last run, how far the present one is, and the buttons for it.
class RunControls : public QFrame {
    Q_OBJECT

public:
    /// Height of the progress bar below the status. The same height is empty above the status, which makes it level
    /// with the buttons.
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
    QLabel* edit_mode_badge_ = nullptr;
    QProgressBar* automation_progress_bar_ = nullptr;
};
