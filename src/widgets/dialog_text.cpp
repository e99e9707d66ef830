#include "widgets/dialog_text.h"

#include "foundation/app_config.h"
#include "foundation/text.h"
#include "widgets/desktop.h"

#include <QDir>
#include <QLabel>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

/// Truncates a text after 200 lines. The window would freeze while thousands of lines are laid out.
QString limit_lines(const QString& text) {
    constexpr qsizetype MAX_LINES = 200;
    qsizetype end = -1;
    for (qsizetype line = 0; line < MAX_LINES; ++line) {
        end = text.indexOf(u'\n', end + 1);
        if (end < 0 || end + 1 == text.size()) return text;
    }
    const qsizetype rest = QStringView(text).sliced(end + 1).count(u'\n') + 1;
    return text.first(end) + u"\n...and %1 more."_s.arg(rest);
}

/// Allows line breaks inside words of 80 or more characters, which could make the dialog wider than the screen.
QString make_wrappable(const QString& text) {
    static const QRegularExpression part_of_word(uR"((\S{60})(?=\S{20}))"_s);
    return QString(text).replace(part_of_word, u"\\1\u200B"_s);
}

/// Replaces %1, %2 ... with escaped values in a single pass, so that a "%1" inside a value stays unchanged.
QString fill_pattern(const QString& pattern, const QStringList& values) {
    QString result;
    for (qsizetype at = 0; at < pattern.size(); ++at) {
        const int digit = at + 1 < pattern.size() ? pattern[at + 1].digitValue() : -1;
        if (pattern[at] != u'%' || digit < 1 || digit > values.size()) {
            result += pattern[at];
            continue;
        }
        result += text::escape_markup(make_wrappable(values[digit - 1])).replace(u'\n', QLatin1StringView("<br>"));
        ++at;
    }
    return result;
}

/// Joins the last two words of a paragraph with a non-breaking space, so that the last one doesn't stand alone on its
/// line. Skips paragraphs of two words, and long words such as paths, which may not fit on one line together.
QString join_last_words(const QString& text) {
    constexpr qsizetype MAX_WORD_LENGTH = 15;
    QStringList paragraphs = text.split(u'\n');
    for (QString& paragraph : paragraphs) {
        const qsizetype space = paragraph.lastIndexOf(u' ');
        if (space <= 0) continue;
        const qsizetype before = paragraph.lastIndexOf(u' ', space - 1);
        if (before > 0 && paragraph.size() - before <= 2 * MAX_WORD_LENGTH) paragraph[space] = QChar::Nbsp;
    }
    return paragraphs.join(u'\n');
}

}  // namespace

DialogText::DialogText(const QString& plain) : text_(make_wrappable(limit_lines(plain))) {}

DialogText DialogText::markup(const QString& pattern, const QStringList& values) {
    DialogText result;
    result.text_ = fill_pattern(pattern, values);
    result.is_markup_ = true;
    return result;
}

DialogText DialogText::steps(const QList<HelpStep>& steps) {
    const auto make_link = [](const QUrl& url) {
        const QString name = url.isLocalFile() ? QDir::toNativeSeparators(url.toLocalFile()) : url.toString();
        return u"<br><a href=\"%1\" style=\"color: %2;\">%3</a>"_s.arg(
            text::escape_markup(QString::fromLatin1(url.toEncoded())), AppConfig::PRIMARY_LIGHT,
            text::escape_markup(make_wrappable(name)));
    };
    DialogText result;
    result.is_markup_ = result.has_steps_ = true;
    result.text_ = u"<table width=\"480\" cellpadding=\"4\" style=\"color: %1;\">"_s.arg(AppConfig::TEXT_COLOR);
    for (qsizetype i = 0; i < steps.size(); ++i)
        result.text_ += u"<tr><td width=\"18\">%1.</td><td align=\"left\">%2</td></tr>"_s.arg(
            QString::number(i + 1),
            text::escape_markup(steps[i].text) + (steps[i].url.isEmpty() ? QString() : make_link(steps[i].url)));
    result.text_ += u"</table>"_s;
    return result;
}

bool DialogText::is_long() const {
    if (has_steps_) return false;  // a list of steps never scrolls: all steps must be visible at once
    const qsizetype lines = text_.count(is_markup_ ? u"<br>"_s : u"\n"_s);
    return lines > 10 || text_.size() > 600;
}

void DialogText::show_in(QLabel& label) const {
    label.setTextFormat(is_markup_ ? Qt::RichText : Qt::PlainText);
    label.setText(is_markup_ ? text_ : join_last_words(text_));
    if (!has_steps_) return;
    label.setTextInteractionFlags(Qt::TextBrowserInteraction);
    QObject::connect(&label, &QLabel::linkActivated, [](const QString& link) { desktop().open_link(QUrl(link)); });
}
