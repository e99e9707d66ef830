#pragma once

/// A price in whole cents, from one cent up to the highest that its place takes.
namespace price {

constexpr double LOWEST = 0.01;
constexpr double HIGHEST_IN_CATALOGUE = 99999.99;

double within(double number, double highest);

}  // namespace price
