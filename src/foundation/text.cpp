#include "foundation/text.h"

#include <QFontMetrics>
#include <QGuiApplication>
#include <QLocale>
#include <QStringList>

using namespace Qt::StringLiterals;

namespace {

/// Returns the position, in UTF-16 units, after the first `characters` code points.
qsizetype position_after(QStringView value, qsizetype characters) {
    qsizetype position = 0;
    while (characters > 0 && position < value.size()) {
        const bool pair =
            value[position].isHighSurrogate() && position + 1 < value.size() && value[position + 1].isLowSurrogate();
        position += pair ? 2 : 1;
        --characters;
    }
    return position;
}

}  // namespace

namespace text {

qsizetype length(QStringView value) {
    qsizetype pairs = 0;
    for (qsizetype i = 0; i + 1 < value.size(); ++i) {
        if (value[i].isHighSurrogate() && value[i + 1].isLowSurrogate()) {
            ++pairs;
            ++i;
        }
    }
    return value.size() - pairs;
}

QString first(const QString& value, qsizetype characters) { return value.left(position_after(value, characters)); }

QString last(const QString& value, qsizetype characters) {
    const qsizetype dropped = length(value) - characters;
    return dropped > 0 ? value.mid(position_after(value, dropped)) : value;
}

QString escape_markup(const QString& value) { return value.toHtmlEscaped(); }

// Escaping alone is not enough: Qt shows a tooltip without tags as plain text, including "&amp;". The style and the
// table prevent Qt from wrapping the text into a narrow column.
QString plain_tooltip(const QString& value) {
    constexpr int MAX_WIDTH = 400;
    if (value.isEmpty()) return value;
    const int width = QFontMetrics(QGuiApplication::font()).size(0, value).width();
    const QString text = escape_markup(value);
    if (width <= MAX_WIDTH) return u"<p style=\"white-space: pre\">"_s + text + u"</p>"_s;
    return u"<table width=\"%1\" cellspacing=\"0\"><tr><td style=\"white-space: pre-wrap\">"_s.arg(MAX_WIDTH) + text +
           u"</td></tr></table>"_s;
}

QString escape_mnemonics(QString value) { return value.replace(u'&', QLatin1StringView("&&")); }

QString decimal(double number) {
    const QString digits = QString::number(number, 'f', QLocale::FloatingPointShortest);
    return digits.contains(u'.') ? digits : digits + QLatin1StringView(".0");
}

bool is_web_address(const QUrl& address) {
    const QString scheme = address.scheme();
    return (scheme == u"https" || scheme == u"http") && !address.host().isEmpty();
}

QString mask_email(const QString& address) {
    const QChar bullet(0x2022);
    const qsizetype at = address.indexOf(u'@');
    if (at < 0) return QString(8, bullet) + u'@' + QString(6, bullet);

    const QString local = address.left(at);
    const qsizetype hidden = length(local) - 2;
    const QString masked_local =
        hidden > 0 ? first(local, 1) + QString(hidden, bullet) + last(local, 1) : QString(2, bullet);

    const QStringList segments = address.mid(at + 1).split(u'.');
    const QString masked_domain = segments.size() < 2
                                      ? QString(6, bullet)
                                      : first(segments.first(), 2) + QString(4, bullet) + u'.' + segments.last();
    return masked_local + u'@' + masked_domain;
}

}  // namespace text
