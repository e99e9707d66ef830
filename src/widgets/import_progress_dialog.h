#pragma once

#include <QDialog>
#include <QTimer>

/// A round window that shows how far a long job is: a percentage in a ring, and an arc that keeps turning. The user
/// cannot close it: what lies below must not be changed before the job is done, or called off.
class ImportProgressDialog : public QDialog {
    Q_OBJECT

public:
    explicit ImportProgressDialog(QWidget* parent = nullptr);

    void set_title(const QString& text);
    void update_progress(int current_value, int max_value, const QString& status_text = {});
    void offer_cancel();     ///< by a button, Escape or closing
    void withdraw_cancel();  ///< from here on, the job has to be finished

signals:
    void cancelled();  ///< whoever does the job closes the window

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
    class QPushButton* cancel_button_ = nullptr;  ///< null while nothing can be cancelled
    QTimer animation_timer_;
};
