#include "foundation/number_text.h"

#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// The text without blanks, in the digits that toDouble() knows. Null when it holds anything but digits and signs.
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

bool is_in_thousands(const QString& digits, QChar sign) {
    static const QRegularExpression groups(u"^[1-9][0-9]{0,2}(-[0-9]{3})+$"_s);
    return groups.match(QString(digits).replace(sign, u'-')).hasMatch();
}

}  // namespace

std::optional<double> number_text::read(const QString& text, SingleSign single_sign) {
    QString digits = plain_digits(text);
    const qsizetype last = std::max(digits.lastIndexOf(u'.'), digits.lastIndexOf(u','));
    if (last >= 0) {
        const QChar sign = digits[last];
        const QChar other = sign == u'.' ? u',' : u'.';
        QString whole = digits.first(last);
        const bool has_both = whole.contains(other);
        const bool may_separate = whole.contains(sign) || single_sign == SingleSign::SeparatesThousands;
        if (!has_both && may_separate && is_in_thousands(digits, sign)) {
            digits.remove(sign);
        } else {
            if (has_both && is_in_thousands(whole, other)) whole.remove(other);
            digits = whole + u'.' + digits.sliced(last + 1);
        }
    }
    if (digits.endsWith(u'.')) digits.chop(1);
    bool is_number = false;
    const double number = digits.toDouble(&is_number);
    return is_number ? std::optional(number) : std::nullopt;
}
