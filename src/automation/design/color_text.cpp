#include "automation/design/color_text.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

namespace {

/// Returns the values of red, green, blue and opacity, one byte each; empty if the text isn't a color.
QByteArray read_color(const QString& text) {
    static const QRegularExpression hex(u"^#?([0-9a-f]{3,4}|[0-9a-f]{6}|[0-9a-f]{8})$"_s);
    static const QRegularExpression rgb(u"^rgba?\\((\\d+)[, ]+(\\d+)[, ]+(\\d+)(?:[,/ ]+([0-9.]+))?\\)$"_s);
    static const QRegularExpression digit(u"(.)"_s);
    constexpr int SHORT_LENGTH = 4;
    constexpr int FULL_LENGTH = 8;
    constexpr double MAX_VALUE = 255;
    const QString color = text.trimmed().toLower();
    if (const QRegularExpressionMatch match = hex.match(color); match.hasMatch()) {
        QString digits = match.captured(1);
        if (digits.size() <= SHORT_LENGTH) digits.replace(digit, u"\\1\\1"_s);
        return QByteArray::fromHex(digits.leftJustified(FULL_LENGTH, u'f').toLatin1());
    }
    const QRegularExpressionMatch match = rgb.match(color);
    if (!match.hasMatch()) return {};
    const double opacity = match.hasCaptured(4) ? match.captured(4).toDouble() : 1;
    QByteArray values;
    for (const double value : {match.captured(1).toDouble(), match.captured(2).toDouble(), match.captured(3).toDouble(),
                               opacity * MAX_VALUE})
        values.append(static_cast<char>(std::lround(std::min(value, MAX_VALUE))));
    return values;
}

}  // namespace

QString hex_color(const QString& text) {
    const QByteArray values = read_color(text);
    if (values.isEmpty()) return {};
    const bool is_opaque = values.endsWith('\xff');
    return u'#' + QString::fromLatin1((is_opaque ? values.chopped(1) : values).toHex());
}

bool is_same_color(const QString& left, const QString& right) {
    const QByteArray values = read_color(left);
    const auto is_close = [](char one, char other) {
        return std::abs(static_cast<uchar>(one) - static_cast<uchar>(other)) <= 1;
    };
    return !values.isEmpty() && std::ranges::equal(values, read_color(right), is_close);
}
