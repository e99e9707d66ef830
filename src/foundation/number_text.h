#pragma once

#include <QString>

#include <optional>

/// Parser for numbers that users type. Both "24.99" and "24,99" mean 24.99 on every system. A parser that follows the
/// system's language would read "24.99" as 2499 on a German system. Spaces are ignored.
namespace number_text {

/// Meaning of a "." or "," that is the only separator in a number and is followed by exactly three digits. In prices,
/// it separates thousands: "2.500" yen means 2500. In other numbers, it is a decimal separator.
enum class SingleSeparator { Decimal, Thousands };

/// Returns the number in `text`. "2.500" means 2.5 or 2500, depending on `single_separator`.
std::optional<double> parse(const QString& text, SingleSeparator single_separator);

}  // namespace number_text
