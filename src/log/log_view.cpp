#include "log/log_view.h"

#include "log/log_line.h"

#include <QElapsedTimer>
#include <QKeyEvent>
#include <QMimeData>
#include <QScrollBar>

#include <algorithm>
#include <limits>

namespace {

constexpr qsizetype LINES_A_STEP = 200;
constexpr qsizetype LONG_LINE = 5000;
constexpr int TURN_MS = 12;  // what a hand does meanwhile gets its answer at once

/// Qt's own plain text has other blanks in it than what is shown.
QString with_line_breaks(QString text) { return text.replace(QChar::ParagraphSeparator, u'\n'); }

}  // namespace

LogView::LogView(QWidget* parent) : QPlainTextEdit(parent) {
    setReadOnly(true);
    setUndoRedoEnabled(false);
    connect(&timer_, &QTimer::timeout, this, [this] { append_waiting(TURN_MS); });
}

void LogView::show_entries(const QList<LogEntry>& entries) {
    clear();
    setWordWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    waiting_.clear();
    next_ = 0;
    append_entries(entries);
}

void LogView::append_entries(const QList<LogEntry>& entries) {
    waiting_ += entries;
    if (!timer_.isActive()) append_waiting(TURN_MS);
}

void LogView::append_waiting(int milliseconds) {
    QElapsedTimer spent;
    spent.start();
    keep_end([&] {
        while (next_ < waiting_.size() && spent.elapsed() < milliseconds) append_step();
    });
    if (next_ < waiting_.size()) return timer_.start(0);
    timer_.stop();
    waiting_.clear();
    next_ = 0;
}

void LogView::append_step() {
    QStringList lines;
    for (const qsizetype end = std::min(next_ + LINES_A_STEP, waiting_.size()); next_ < end; ++next_) {
        lines.append(log_line(waiting_[next_]));
        // Looking for the ends of words in a page's whole source would freeze the window.
        if (lines.last().size() > LONG_LINE) setWordWrapMode(QTextOption::WrapAnywhere);
    }
    appendPlainText(lines.join(u'\n'));
}

void LogView::keep_end(const std::function<void()>& action) {
    const bool was_at_end = verticalScrollBar()->value() == verticalScrollBar()->maximum();
    action();
    if (was_at_end) verticalScrollBar()->setValue(verticalScrollBar()->maximum());
}

/// A text that cannot be edited has no cursor to take there.
void LogView::keyPressEvent(QKeyEvent* event) {
    if (event->matches(QKeySequence::MoveToStartOfDocument))
        verticalScrollBar()->setValue(0);
    else if (event->matches(QKeySequence::MoveToEndOfDocument))
        verticalScrollBar()->setValue(verticalScrollBar()->maximum());
    else
        QPlainTextEdit::keyPressEvent(event);
}

void LogView::resizeEvent(QResizeEvent* event) {
    keep_end([&] { QPlainTextEdit::resizeEvent(event); });
}

/// Zoomed, the lines take more room.
void LogView::changeEvent(QEvent* event) {
    keep_end([&] { QPlainTextEdit::changeEvent(event); });
}

void LogView::show_message(const QString& text) {
    show_entries({});
    setPlainText(text);
}

QString LogView::text() {
    append_waiting(std::numeric_limits<int>::max());
    return with_line_breaks(document()->toRawText());
}

/// Without the colours of this window, which a mail would show.
QMimeData* LogView::createMimeDataFromSelection() const {
    auto* const copy = new QMimeData;
    copy->setText(with_line_breaks(textCursor().selectedText()));
    return copy;
}
