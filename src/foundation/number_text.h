#pragma once

#include <QString>

#include <optional>

/// Parser for numbers that users type. Both "24.99" and "24,99" mean 24.99 on every system, whereas a parser that
/// follows the system's language would reject or misread one of them. Spaces are ignored.
namespace number_text {

/// Meaning of a single "." or "," that could separate either thousands or decimals, as in "2.500" but not in "0.500".
/// Use `Thousands` for prices: "2.500" yen means 2500.
enum class SingleSeparator { Decimal, Thousands };

/// Returns the number in `text`. "2.500" means 2.5 or 2500, depending on `single_separator`.
std::optional<double> parse(const QString& text, SingleSeparator single_separator);

}  // namespace number_text
