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

/// Garments can be printed on the back, accessories have a background colour, drinkware is printed all around.
enum class ProductGroup { garment, accessory, drinkware };

/// One product of the catalogue. What a product has no choice of stays empty.
struct CatalogProduct {
    QString id;
    QString title;
    QStringList fit_types{};
    QStringList markets{};
    QStringList colors{};
    QString background_color{};
    ProductPrices prices{};

    ProductGroup group() const {
        if (!background_color.isEmpty()) return ProductGroup::accessory;
        return fit_types.isEmpty() ? ProductGroup::drinkware : ProductGroup::garment;
    }
    bool operator==(const CatalogProduct&) const = default;
};
