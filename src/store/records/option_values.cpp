/*
 * Reads loosely typed JSON values by testing the stored type before each get(), which would throw
 * on a mismatch; whole_number() restricts strings further and leaves the conversion to
 * real_number().
 */
#include "store/records/option_values.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <limits>

using namespace Qt::StringLiterals;

namespace option_values {

bool is_truthy(const Json& value) {
    if (value.is_boolean()) return value.get<bool>();
    if (value.is_number()) return value.get<double>() != 0;
    if (value.is_string()) return !value.get_ref<const std::string&>().empty();
    // Null gets here too, and counts as off because empty() is true for it.
    return !value.empty();
}

std::optional<double> real_number(const Json& value) {
    bool is_number = value.is_number() || value.is_boolean();
    double number = 0;
    if (value.is_number()) number = value.get<double>();
    if (value.is_boolean()) number = value.get<bool>() ? 1 : 0;
    if (value.is_string()) number = json::to_text(value).trimmed().toDouble(&is_number);
    if (!is_number || !std::isfinite(number)) return std::nullopt;
    return number;
}

std::optional<int> whole_number(const Json& value) {
    static const QRegularExpression whole_number_pattern(uR"(^\s*[+-]?[0-9]+\s*$)"_s);
    // Rejects strings such as "2.5" or "1e3", which real_number() would accept. The JSON number
    // 2.5 passes and becomes 2.
    if (value.is_string() && !whole_number_pattern.match(json::to_text(value)).hasMatch()) return std::nullopt;
    const std::optional<double> number = real_number(value);
    if (!number) return std::nullopt;
    constexpr double MIN_INT = std::numeric_limits<int>::min();
    constexpr double MAX_INT = std::numeric_limits<int>::max();
    // Clamping must come before the cast, because casting a double beyond the range of int is
    // undefined: 3e9 becomes 2147483647.
    return static_cast<int>(std::clamp(*number, MIN_INT, MAX_INT));
}

}  // namespace option_values
