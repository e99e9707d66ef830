#pragma once

#include <QString>

/// Whether a price field shows this price ("2500.0") in whatever form: "2,500", "2.500,00 €".
bool shows_price(const QString& shown, const QString& price);

/// "2500" for "2500.0"; null when the price has cents.
QString without_decimals(const QString& price);
