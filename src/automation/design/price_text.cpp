#include "automation/design/price_text.h"

#include "foundation/number_text.h"

#include <QRegularExpression>

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

/// Parses a price and ignores spaces, letters, apostrophes and currency signs. Returns nullopt if no number is left.
std::optional<double> read_price(QString shown) {
    static const QRegularExpression decoration(u"[\\s\\p{Z}\\p{Sc}\\p{L}'’]"_s);
    return number_text::parse(shown.remove(decoration), number_text::SingleSeparator::Thousands);
}

}  // namespace

bool shows_price(const QString& shown, const QString& price) {
    if (shown == price) return true;
    const std::optional<double> number = read_price(shown);
    constexpr double TOLERANCE = 0.0001;
    bool is_number = false;
    const double typed = price.toDouble(&is_number);
    const std::optional<double> expected = is_number ? typed : read_price(price);
    return number && expected && std::abs(*number - *expected) < TOLERANCE;
}

QString whole_price(const QString& price) {
    static const QRegularExpression whole(u"^([0-9]+)(\\.0*)?$"_s);
    return whole.match(price).captured(1);
}
