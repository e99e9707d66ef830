#include "catalog/price.h"

#include <algorithm>
#include <cmath>

double price::within(double number, double highest) {
    return std::clamp(std::round(number * 100) / 100, LOWEST, highest);
}
