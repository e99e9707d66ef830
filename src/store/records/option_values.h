#pragma once

#include "foundation/json.h"

#include <optional>

/// A template's options come from files that people and older versions wrote: a number may stand there as a text, a
/// switch as a number.
namespace option_values {

/// Whether a switch is on: true, a number other than 0, or a text, list or object that isn't empty.
bool is_set(const Json& value);

/// A number cut toward zero, a text that holds a whole decimal number, or a switch as 0 or 1. Nothing for anything
/// else. What an int can't hold becomes the nearest one that it can.
std::optional<int> whole_number(const Json& value);

/// A finite number, also one in a text, or a switch as 0 or 1. Nothing for anything else.
std::optional<double> real_number(const Json& value);

}  // namespace option_values
