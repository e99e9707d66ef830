/*
 * Shows a message with its tooltip and color, and resets them when a timer runs out. Both ways of
 * showing a message end in show_colored_message(). So does the timeout, with an empty text and no
 * duration, which leaves the timer stopped.
 */
#include "widgets/status_line.h"

#include "foundation/app_config.h"
#include "foundation/text.h"
#include "widgets/plain_tooltip.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr std::chrono::milliseconds READING_TIME_PER_CHARACTER{50};

QString outcome_color(const QString& text) {
    if (text.startsWith(u'✗')) return AppConfig::DANGER_COLOR;
    if (text.startsWith(u'✓')) return AppConfig::SUCCESS_COLOR;
    return {};
}

}  // namespace

StatusLine::StatusLine(const QString& object_name, Colors colors) : colors_(colors) {
    setObjectName(object_name);
    setTextFormat(Qt::PlainText);
    setWordWrap(true);
    clear_timer_.setSingleShot(true);
    connect(&clear_timer_, &QTimer::timeout, this, [this] { show_message({}); });
}

void StatusLine::show_message(const QString& text, std::chrono::milliseconds duration) {
    show_colored_message(text, colors_ == Colors::ByOutcome ? outcome_color(text) : QString(), duration);
}

void StatusLine::show_colored_message(const QString& text, const QString& color, std::chrono::milliseconds duration) {
    // A timer still running for the previous message would clear this one too early.
    clear_timer_.stop();
    setText(text);
    set_plain_tooltip(*this, text);
    // The selector limits the color to the label. Otherwise, the tooltip would inherit it.
    setStyleSheet(color.isEmpty() ? QString() : u"StatusLine { color: %1; }"_s.arg(color));
    // With a duration of 3 s, a length of 100 gives 100 * 50 ms = 5 s, which wins; a length of 40
    // gives 2 s, so 3 s stays.
    if (duration.count() > 0)
        clear_timer_.start(
            std::max<std::chrono::milliseconds>(duration, text::length(text) * READING_TIME_PER_CHARACTER));
}
