#include "foundation/number_text.h"

#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// Removes spaces and converts all digits to ASCII. Returns a null string if the text contains anything but spaces,
/// digits, "." and ",".
QString plain_digits(const QString& text) {
    QString plain = u""_s;
    for (const QChar character : text) {
        if (character.isSpace()) continue;
        if (character.isDigit())
            plain += QChar(u'0' + character.digitValue());
        else if (character == u'.' || character == u',')
            plain += character;
        else
            return {};
    }
    return plain;
}

bool has_thousands_groups(const QString& digits, QChar separator) {
    static const QRegularExpression groups(u"^[1-9][0-9]{0,2}(-[0-9]{3})+$"_s);
    return groups.match(QString(digits).replace(separator, u'-')).hasMatch();
}

}  // namespace

std::optional<double> number_text::parse(const QString& text, SingleSeparator single_separator) {
    QString digits = plain_digits(text);
    const qsizetype last = std::max(digits.lastIndexOf(u'.'), digits.lastIndexOf(u','));
    if (last >= 0) {
        const QChar separator = digits[last];
        const QChar other = separator == u'.' ? u',' : u'.';
        QString whole = digits.first(last);
        const bool has_both = whole.contains(other);
        const bool may_separate = whole.contains(separator) || single_separator == SingleSeparator::Thousands;
        if (!has_both && may_separate && has_thousands_groups(digits, separator)) {
            digits.remove(separator);
        } else {
            if (has_both && has_thousands_groups(whole, other)) whole.remove(other);
            digits = whole + u'.' + digits.sliced(last + 1);
        }
    }
    if (digits.endsWith(u'.')) digits.chop(1);
    bool is_number = false;
    const double number = digits.toDouble(&is_number);
    return is_number ? std::optional(number) : std::nullopt;
}
