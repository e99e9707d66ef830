#pragma once

#include <QString>

#include <optional>

/// Numbers as people write them. Both "24.99" and "24,99" mean 24.99, whatever the system's decimal sign: otherwise a
/// German system would make 2499.00 of the first. Blanks don't count.
namespace number_text {

/// What a single sign before exactly three digits does: prices are written in whole thousands ("2.500" yen), never in
/// thousandths; with shares it is the other way round.
enum class SingleSign { Decimal, SeparatesThousands };

/// Nothing where the text is no number.
std::optional<double> read(const QString& text, SingleSign single_sign);

}  // namespace number_text
