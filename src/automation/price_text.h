#pragma once

#include <QString>

/// Whether a price field shows this price ("2500.0") in whatever form: "2,500", "2.500,00 €".
bool shows_price(const QString& shown, const QString& price);

/// "2500" for "2500.0"; null when the price has cents.
QString without_decimals(const QString& price);

/// "21.5" for "21,50 €", to be typed again; null when the field shows no number.
QString price_to_type(const QString& shown);
