#pragma once

#include <QFrame>
#include <QString>

class QLabel;
class QProgressBar;
class QPushButton;

/// What the run button does when it is pressed.
enum class RunButtonMode { Default, Pause, Resume };

/// A card's automation row: what became of its last run, how far the present one is, and the buttons for it.
class RunControls : public QFrame {
    Q_OBJECT

public:
    explicit RunControls(QWidget* parent = nullptr);

    QPushButton* const run_single_btn;
    QPushButton* const cancel_single_btn;

    RunButtonMode mode() const { return mode_; }
    void set_mode(RunButtonMode mode);
    void set_edit_mode(const QString& edit_url);  ///< empty: a new listing
    void set_waiting(bool is_waiting);            ///< in the queue: it cannot be started again

    void show_progress(int percentage, const QString& message);
    void show_status(const QString& text, const QString& color, const QString& icon_name, const QString& tooltip);
    void clear_status();
    const QString& status_text() const { return status_; }  ///< what the row says of the last or present run

private:
    void build_status(class QHBoxLayout& row);
    void update_run_button();
    QString default_tooltip() const;

    QLabel* automation_icon_label_ = nullptr;
    QLabel* automation_text_label_ = nullptr;
    QLabel* edit_mode_badge_ = nullptr;
    QProgressBar* automation_progress_bar_ = nullptr;
    QString status_;
    RunButtonMode mode_ = RunButtonMode::Default;
    bool is_edit_mode_ = false;
};
