#pragma once

#include "foundation/json.h"

#include <optional>

/// Functions that read options from JSON in which values may have another type than expected: a number may be stored as
/// a string, and a boolean as a number.
namespace option_values {

/// Returns whether an option is on: `true`, a number other than 0, or a nonempty string, array or object.
bool is_truthy(const Json& value);

/// Converts a number (rounded toward zero), a string with a whole number, or a boolean (to 0 or 1). Returns nullopt for
/// anything else. Numbers beyond the range of `int` become its minimum or maximum.
std::optional<int> whole_number(const Json& value);

/// Converts a finite number, a string with a finite number, or a boolean (to 0 or 1). Otherwise, returns nullopt.
std::optional<double> real_number(const Json& value);

}  // namespace option_values
