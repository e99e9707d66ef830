#pragma once

#include <QDialog>
#include <QTimer>

/// Round window with the progress of a long task: a percentage in a ring, and an arc that keeps turning. It blocks the
/// other windows until it is closed. The user can't close it, but can cancel the task after enable_cancel().
class ImportProgressDialog : public QDialog {
    Q_OBJECT

public:
    explicit ImportProgressDialog(QWidget* parent = nullptr);

    void setTitle(const QString& text);
    void update_progress(int current_value, int max_value, const QString& status_text = {});
    void enable_cancel();   ///< lets the user cancel with a button, with Esc or by closing the window
    void disable_cancel();  ///< removes the cancel button before steps that must not be interrupted

signals:
    void cancelled();  ///< emitted when the user cancels; the receiver must close the dialog

protected:
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    void cancel();
    void draw_rings(class QPainter& painter) const;
    void draw_texts(class QPainter& painter) const;

    int progress_ = 0;
    int rotation_angle_ = 0;
    QString title_text_ = QStringLiteral("Processing...");
    QString status_text_ = QStringLiteral("Starting...");
    class QPushButton* cancel_button_ = nullptr;  ///< null while the task cannot be cancelled
    QTimer animation_timer_;
};
