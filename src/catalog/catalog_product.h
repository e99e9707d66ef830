#pragma once

#include "foundation/ordered_map.h"

#include <QString>
#include <QStringList>

/// Prices by market code, in the currency of each market and in the order of the markets.
using MarketPrices = OrderedMap<double>;

enum class PriceType { default_, minimum };

struct ProductPrices {
    MarketPrices default_;
    MarketPrices minimum;  ///< for reference only: nothing forces it below the default

    MarketPrices& operator[](PriceType type) { return type == PriceType::default_ ? default_ : minimum; }
    const MarketPrices& operator[](PriceType type) const { return type == PriceType::default_ ? default_ : minimum; }
    bool operator==(const ProductPrices&) const = default;
};

/// One product of the catalogue. What a product has no choice of stays empty.
struct CatalogProduct {
    QString id;
    QString title;
    QStringList fit_types{};
    QStringList markets{};
    QStringList colors{};
    QString background_color{};
    ProductPrices prices{};

    // What its page offers beside the artwork's place
    bool has_background_color() const { return !background_color.isEmpty(); }
    bool prints_on_back() const { return !fit_types.isEmpty(); }                             ///< as every garment
    bool prints_all_around() const { return !has_background_color() && !prints_on_back(); }  ///< drinkware

    bool operator==(const CatalogProduct&) const = default;
};
