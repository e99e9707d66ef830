#include "automation/price_text.h"

#include "foundation/number_text.h"

#include <QRegularExpression>

#include <cmath>

using namespace Qt::StringLiterals;

bool shows_price(const QString& shown, const QString& price) {
    if (shown == price) return true;
    // Blanks and the currency don't matter; anything else that isn't part of a number does.
    static const QRegularExpression decoration(u"[\\s\\p{Z}\\p{Sc}\\p{L}'’]"_s);
    const std::optional<double> number =
        number_text::read(QString(shown).remove(decoration), number_text::SingleSign::SeparatesThousands);
    constexpr double LESS_THAN_ANY_COIN = 0.0001;
    bool is_number = false;
    const double expected = price.toDouble(&is_number);
    return number && is_number && std::abs(*number - expected) < LESS_THAN_ANY_COIN;
}

QString without_decimals(const QString& price) {
    static const QRegularExpression whole(u"^([0-9]+)(\\.0*)?$"_s);
    return whole.match(price).captured(1);
}
