#pragma once

#include <QString>

/// Whether a price field shows this price in whatever form: "2,500" and "2.500,00 €" are "2500.0". The price may also
/// be what a field has shown before.
bool shows_price(const QString& shown, const QString& price);

/// "2500" for "2500.0"; null when the price has cents.
QString without_decimals(const QString& price);
