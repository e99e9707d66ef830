#include "widgets/status_line.h"

#include "foundation/app_config.h"
#include "foundation/text.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr std::chrono::milliseconds TO_READ_A_CHARACTER{50};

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
    end_.setSingleShot(true);
    connect(&end_, &QTimer::timeout, this, [this] { say({}); });
}

void StatusLine::say(const QString& text, std::chrono::milliseconds time) {
    say_in_color(text, colors_ == Colors::ByOutcome ? outcome_color(text) : QString(), time);
}

void StatusLine::say_in_color(const QString& text, const QString& color, std::chrono::milliseconds time) {
    end_.stop();
    setText(text);
    setToolTip(text::plain_tooltip(text));
    // The selector keeps the colour out of the tooltip, which takes over its label's style sheet.
    setStyleSheet(color.isEmpty() ? QString() : u"StatusLine { color: %1; }"_s.arg(color));
    if (time.count() > 0)
        end_.start(std::max<std::chrono::milliseconds>(time, text::length(text) * TO_READ_A_CHARACTER));
}
