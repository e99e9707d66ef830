#pragma once

#include "automation/run/automation_log.h"

#include <QPlainTextEdit>
#include <QTimer>

#include <functional>

/// Text view of log entries. Appends them in batches, so that the window stays responsive even with tens of thousands
/// of entries.
class LogView : public QPlainTextEdit {
    Q_OBJECT

public:
    explicit LogView(QWidget* parent = nullptr);

    void show_entries(const QList<LogEntry>& entries);  ///< replaces the current content
    void append_entries(const QList<LogEntry>& entries);
    void show_message(const QString& text);

    /// Appends all pending entries, then returns the complete text exactly as shown.
    QString text();

protected:
    QMimeData* createMimeDataFromSelection() const override;
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    /// Runs `action`, then scrolls to the end if the view was scrolled to the end before.
    void stay_at_end_during(const std::function<void()>& action);
    void append_pending(int max_ms);
    void append_batch();

    QList<LogEntry> pending_;
    qsizetype next_pending_ = 0;  ///< index in `pending_` of the next entry to append
    QTimer timer_;
};
