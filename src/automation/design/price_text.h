#pragma once

#include <QString>

/// Returns whether a price field shows this price, even in another format: "2,500" and "2.500,00 €" match "2500.0".
/// `price` may also be a text that the same price field has shown.
bool shows_price(const QString& shown, const QString& price);

/// Returns a whole price without its decimals, such as "2500" for "2500.0"; null if the price has cents.
QString whole_price(const QString& price);
