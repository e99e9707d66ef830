#pragma once

namespace price {

constexpr double MIN_PRICE = 0.01;
constexpr double MAX_CATALOG_PRICE = 99999.99;

/// Returns a price rounded to whole cents and limited to the range from MIN_PRICE to `max_price`.
double clamped(double number, double max_price);

}  // namespace price
