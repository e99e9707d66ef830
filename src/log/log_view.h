#pragma once

#include "automation/run/automation_log.h"

#include <QPlainTextEdit>
#include <QTimer>

#include <functional>

/// Shows log entries, a line each. It takes tens of thousands at once, some in each turn of the event loop.
class LogView : public QPlainTextEdit {
    Q_OBJECT

public:
    explicit LogView(QWidget* parent = nullptr);

    void show_entries(const QList<LogEntry>& entries);  ///< in place of what is shown
    void append_entries(const QList<LogEntry>& entries);
    void show_message(const QString& text);

    /// What is shown, character for character.
    QString text();

protected:
    QMimeData* createMimeDataFromSelection() const override;
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    /// Does something to the view. One that was scrolled to its end stays there.
    void keep_end(const std::function<void()>& action);
    void append_waiting(int milliseconds);
    void append_step();

    QList<LogEntry> waiting_;
    qsizetype next_ = 0;
    QTimer timer_;
};
