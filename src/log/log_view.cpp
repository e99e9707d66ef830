#include "log/log_view.h"

#include "log/log_line.h"

#include <QElapsedTimer>
#include <QKeyEvent>
#include <QMimeData>
#include <QScrollBar>

#include <algorithm>
#include <limits>

namespace {

constexpr qsizetype LINES_PER_BATCH = 200;
constexpr qsizetype MAX_WORD_WRAP_LENGTH = 5000;
constexpr int MAX_APPEND_MS = 12;  // time after which appending pauses to let other events be processed

/// Replaces the paragraph separators in a document's raw text with line breaks. Qt's toPlainText() would also replace
/// non-breaking spaces.
QString with_line_breaks(QString text) { return text.replace(QChar::ParagraphSeparator, u'\n'); }

}  // namespace

LogView::LogView(QWidget* parent) : QPlainTextEdit(parent) {
    setReadOnly(true);
    setUndoRedoEnabled(false);
    connect(&timer_, &QTimer::timeout, this, [this] { append_pending(MAX_APPEND_MS); });
}

void LogView::show_entries(const QList<LogEntry>& entries) {
    clear();
    setWordWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    pending_.clear();
    next_pending_ = 0;
    append_entries(entries);
}

void LogView::append_entries(const QList<LogEntry>& entries) {
    pending_ += entries;
    if (!timer_.isActive()) append_pending(MAX_APPEND_MS);
}

void LogView::append_pending(int max_ms) {
    QElapsedTimer elapsed_timer;
    elapsed_timer.start();
    stay_at_end_during([&] {
        while (next_pending_ < pending_.size() && elapsed_timer.elapsed() < max_ms) append_batch();
    });
    if (next_pending_ < pending_.size()) {
        timer_.start(0);
        return;
    }
    timer_.stop();
    pending_.clear();
    next_pending_ = 0;
}

void LogView::append_batch() {
    QStringList lines;
    for (const qsizetype end = std::min(next_pending_ + LINES_PER_BATCH, pending_.size()); next_pending_ < end;
         ++next_pending_) {
        lines.append(log_line(pending_[next_pending_]));
        // Searching for word boundaries in a very long line, such as the source of a web page, would freeze the window.
        if (lines.last().size() > MAX_WORD_WRAP_LENGTH) setWordWrapMode(QTextOption::WrapAnywhere);
    }
    appendPlainText(lines.join(u'\n'));
}

void LogView::stay_at_end_during(const std::function<void()>& action) {
    const bool was_at_end = verticalScrollBar()->value() == verticalScrollBar()->maximum();
    action();
    if (was_at_end) verticalScrollBar()->setValue(verticalScrollBar()->maximum());
}

/// Handles Ctrl+Home and Ctrl+End, which QPlainTextEdit ignores if its text is read-only.
void LogView::keyPressEvent(QKeyEvent* event) {
    if (event->matches(QKeySequence::MoveToStartOfDocument))
        verticalScrollBar()->setValue(0);
    else if (event->matches(QKeySequence::MoveToEndOfDocument))
        verticalScrollBar()->setValue(verticalScrollBar()->maximum());
    else
        QPlainTextEdit::keyPressEvent(event);
}

void LogView::resizeEvent(QResizeEvent* event) {
    stay_at_end_during([&] { QPlainTextEdit::resizeEvent(event); });
}

/// Keeps the view scrolled to the end when a new font size makes the lines taller.
void LogView::changeEvent(QEvent* event) {
    stay_at_end_during([&] { QPlainTextEdit::changeEvent(event); });
}

void LogView::show_message(const QString& text) {
    show_entries({});
    setPlainText(text);
}

QString LogView::text() {
    append_pending(std::numeric_limits<int>::max());
    return with_line_breaks(document()->toRawText());
}

/// Copies plain text. Formatted text would keep the colors of this window when pasted into an email.
QMimeData* LogView::createMimeDataFromSelection() const {
    auto* const copy = new QMimeData;
    copy->setText(with_line_breaks(textCursor().selectedText()));
    return copy;
}
