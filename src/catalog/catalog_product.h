#pragma once

#include "foundation/ordered_map.h"

#include <QString>
#include <QStringList>

/// Prices by market code, each in the market's own currency.
using MarketPrices = OrderedMap<double>;

enum class PriceType { default_, minimum };

struct ProductPrices {
    MarketPrices default_;
    MarketPrices minimum;  ///< suggested lowest prices; not enforced, so they may exceed the default prices

    MarketPrices& operator[](PriceType type) { return type == PriceType::default_ ? default_ : minimum; }
    const MarketPrices& operator[](PriceType type) const { return type == PriceType::default_ ? default_ : minimum; }
    bool operator==(const ProductPrices&) const = default;
};

/// Product that designs are printed on. It has either `colors` or a `background_color`. Only garments have fit types.
struct CatalogProduct {
    QString id;
    QString title;
    QStringList fit_types{};
    QStringList markets{};
    QStringList colors{};
    QString background_color{};
    ProductPrices prices{};

    bool has_background_color() const { return !background_color.isEmpty(); }
    /// Returns true for garments. Only they can be printed on the back, and only they have fit types.
    bool prints_on_back() const { return !fit_types.isEmpty(); }
    /// Returns true for drinkware, the only products with neither a background color nor fit types.
    bool prints_all_around() const { return !has_background_color() && !prints_on_back(); }

    bool operator==(const CatalogProduct&) const = default;
};
