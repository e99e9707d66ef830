#include "widgets/dialog_text.h"

#include "foundation/app_config.h"
#include "foundation/text.h"
#include "widgets/desktop.h"

#include <QDir>
#include <QLabel>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

/// Nobody reads thousands of lines there, and the window stands still while they are laid out.
QString without_endless_rest(const QString& text) {
    constexpr qsizetype MOST_LINES = 200;
    qsizetype end = -1;
    for (qsizetype line = 0; line < MOST_LINES; ++line)
        if (end = text.indexOf(u'\n', end + 1); end < 0 || end + 1 == text.size()) return text;
    const qsizetype rest = QStringView(text).sliced(end + 1).count(u'\n') + 1;
    return text.first(end) + u"\n...and %1 more."_s.arg(rest);
}

/// Lets a line end inside a word that would make the dialog wider than the screen.
QString breakable(const QString& text) {
    static const QRegularExpression part_of_word(uR"((\S{60})(?=\S{20}))"_s);
    return QString(text).replace(part_of_word, u"\\1\u200B"_s);
}

/// One pass over the pattern: a value that itself holds "%1" stays as it is.
QString filled(const QString& pattern, const QStringList& values) {
    QString result;
    for (qsizetype at = 0; at < pattern.size(); ++at) {
        const int digit = at + 1 < pattern.size() ? pattern[at + 1].digitValue() : -1;
        if (pattern[at] != u'%' || digit < 1 || digit > values.size()) {
            result += pattern[at];
            continue;
        }
        result += text::escape_markup(breakable(values[digit - 1])).replace(u'\n', QLatin1StringView("<br>"));
        ++at;
    }
    return result;
}

/// Ties the last word of each paragraph to the one before, so that it never stands alone on a line. A long one, such as
/// a path, stays free: tied, it could not be wrapped.
QString without_lone_words(const QString& text) {
    constexpr qsizetype SHORT = 15;
    QStringList paragraphs = text.split(u'\n');
    for (QString& paragraph : paragraphs) {
        const qsizetype space = paragraph.lastIndexOf(u' ');
        if (space <= 0) continue;
        const qsizetype before = paragraph.lastIndexOf(u' ', space - 1);
        if (before > 0 && paragraph.size() - before <= 2 * SHORT) paragraph[space] = QChar::Nbsp;
    }
    return paragraphs.join(u'\n');
}

}  // namespace

DialogText::DialogText(const QString& plain) : text_(breakable(without_endless_rest(plain))) {}

DialogText DialogText::markup(const QString& pattern, const QStringList& values) {
    DialogText result;
    result.text_ = filled(pattern, values);
    result.is_markup_ = true;
    return result;
}

DialogText DialogText::steps(const QList<HelpStep>& steps) {
    const auto linked = [](const QUrl& place) {
        const QString name = place.isLocalFile() ? QDir::toNativeSeparators(place.toLocalFile()) : place.toString();
        return u"<br><a href=\"%1\" style=\"color: %2;\">%3</a>"_s.arg(
            text::escape_markup(QString::fromLatin1(place.toEncoded())), AppConfig::PRIMARY_LIGHT,
            text::escape_markup(breakable(name)));
    };
    DialogText result;
    result.is_markup_ = result.has_steps_ = true;
    result.text_ = u"<table width=\"480\" cellpadding=\"4\" style=\"color: %1;\">"_s.arg(AppConfig::TEXT_COLOR);
    for (qsizetype i = 0; i < steps.size(); ++i)
        result.text_ += u"<tr><td width=\"18\">%1.</td><td align=\"left\">%2</td></tr>"_s.arg(
            QString::number(i + 1),
            text::escape_markup(steps[i].text) + (steps[i].place.isEmpty() ? QString() : linked(steps[i].place)));
    result.text_ += u"</table>"_s;
    return result;
}

bool DialogText::is_long() const {
    if (has_steps_) return false;  // all of them must be seen at once
    const qsizetype lines = text_.count(is_markup_ ? u"<br>"_s : u"\n"_s);
    return lines > 10 || text_.size() > 600;
}

void DialogText::show_in(QLabel& label) const {
    label.setTextFormat(is_markup_ ? Qt::RichText : Qt::PlainText);
    label.setText(is_markup_ ? text_ : without_lone_words(text_));
    if (!has_steps_) return;
    label.setTextInteractionFlags(Qt::TextBrowserInteraction);
    QObject::connect(&label, &QLabel::linkActivated, [](const QString& link) { desktop().open_link(QUrl(link)); });
}
