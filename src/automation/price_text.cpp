#include "automation/price_text.h"

#include <QRegularExpression>

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

/// The decimal sign's place, or -1. A sign before exactly three digits groups them, as does one that comes twice.
qsizetype decimal_sign(const QString& digits) {
    static const QRegularExpression sign(u"[.,]"_s);
    const qsizetype last = digits.lastIndexOf(sign);
    if (last < 0) return -1;
    const bool has_both = digits.contains(u'.') && digits.contains(u',');
    if (has_both) return digits.count(digits[last]) == 1 ? last : -1;
    const bool groups = digits.count(sign) > 1 || (digits.size() - last == 4 && last > 0 && digits[0] != u'0');
    return groups ? -1 : last;
}

}  // namespace

bool shows_price(const QString& shown, const QString& price) {
    if (shown == price) return true;
    // Blanks and the currency don't matter; anything else that isn't part of a number does.
    static const QRegularExpression decoration(u"[\\s\\p{Z}\\p{Sc}\\p{L}'’]"_s);
    static const QRegularExpression number(u"^[0-9][0-9.,]*$"_s);
    QString digits = QString(shown).remove(decoration);
    if (!number.match(digits).hasMatch()) return false;
    const qsizetype decimals = decimal_sign(digits);
    if (decimals >= 0) digits[decimals] = u' ';
    digits.remove(u'.').remove(u',').replace(u' ', u'.');
    constexpr double LESS_THAN_ANY_COIN = 0.0001;
    bool is_number = false;
    const double expected = price.toDouble(&is_number);
    return is_number && std::abs(digits.toDouble() - expected) < LESS_THAN_ANY_COIN;
}

QString without_decimals(const QString& price) {
    static const QRegularExpression whole(u"^([0-9]+)(\\.0*)?$"_s);
    return whole.match(price).captured(1);
}
