#include "catalog/price.h"

#include <algorithm>
#include <cmath>

double price::clamped(double number, double max_price) {
    return std::clamp(std::round(number * 100) / 100, MIN_PRICE, max_price);
}
