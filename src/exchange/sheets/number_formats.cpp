#include "exchange/sheets/number_formats.h"

#include <QTimeZone>

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype MAX_FORMATS = 1'000'000;  // limits memory; spreadsheet programs allow far fewer formats

/// Returns whether `format` is the number of a built-in date format. Those from 27 to 36 and from 50 on are East Asian.
bool is_known_date_format(int format) {
    return (format >= 14 && format <= 22) || (format >= 27 && format <= 36) || (format >= 45 && format <= 47) ||
           (format >= 50 && format <= 58);
}

/// Returns whether a format code displays a date or time. Ignores letters in quoted text, color names and the like.
bool shows_date(QStringView code) {
    for (qsizetype i = 0; i < code.size(); ++i) {
        const QChar character = code[i].toLower();
        if (character == u';') return false;  // the following sections apply to other values, such as negative numbers
        if (character == u'\\' || character == u'_' || character == u'*') {
            ++i;  // skip the next character, which is literal, repeated or defines a width
        } else if (character == u'"') {
            const qsizetype end = code.indexOf(u'"', i + 1);
            if (end < 0) return false;
            i = end;
        } else if (character == u'[') {
            const qsizetype end = code.indexOf(u']', i + 1);
            if (end < 0) return false;
            const QString inside = code.sliced(i + 1, end - i - 1).toString().toLower();
            if (!inside.isEmpty() && (inside.count(u'h') == inside.size() || inside.count(u'm') == inside.size() ||
                                      inside.count(u's') == inside.size()))
                return true;  // elapsed time, such as "[h]"
            i = end;
        } else if (QStringView(u"dmyhs").contains(character)) {
            return true;
        }
    }
    return false;
}

}  // namespace

void NumberFormats::define(int format, QStringView code) {
    QSet<int>& formats = shows_date(code) ? date_formats_ : other_formats_;
    if (formats.size() == MAX_FORMATS) throw_too_large();
    formats.insert(format);
}

void NumberFormats::add_cell_style(int format) {
    if (qsizetype(style_formats_.size()) == MAX_FORMATS) throw_too_large();
    style_formats_.push_back(format);
}

bool NumberFormats::is_date(int style) const {
    if (style < 0 || std::size_t(style) >= style_formats_.size()) return false;
    const int format = style_formats_[std::size_t(style)];
    if (date_formats_.contains(format)) return true;
    return !other_formats_.contains(format) && is_known_date_format(format);
}

SheetCell NumberFormats::to_cell(double value, int style) const {
    constexpr double DAYS_TO_YEAR_10000 = 2'958'466;
    if (!std::isfinite(value)) return {};
    if (value < 0 || value >= DAYS_TO_YEAR_10000 || !is_date(style)) return value;
    return date(value);
}

QDateTime NumberFormats::date(double days) const {
    // Excel treats 1900 as a leap year: its day 60 is February 29, which never existed. Days before it therefore count
    // from a different start date.
    const QDate start_1900 = days < 60 ? QDate(1899, 12, 31) : QDate(1899, 12, 30);
    const QDate start = is_1904_ ? QDate(1904, 1, 1) : start_1900;
    constexpr double SECONDS = 24 * 60 * 60;
    return QDateTime(start, QTime(0, 0), QTimeZone::utc()).addSecs(qint64(std::round(days * SECONDS)));
}
