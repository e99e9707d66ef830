#include "automation/shown_listing.h"

#include "catalog/product_data.h"

#include <algorithm>

bool ShownListing::lacks_product(const QString& product) const {
    return free_markets.contains(product) && !markets.contains(product);
}

bool ShownListing::lacks_market(const QString& product, const QString& market) const {
    return free_markets.value(product).contains(market);
}

bool ShownListing::lacks_language(const QString& code) const {
    const auto speaks = [&code](const QString& market) {
        return ProductData::ALL_MARKETS().value(market).language == code;
    };
    return !free_markets.empty() &&
           std::ranges::none_of(markets, [&](const auto& each) { return std::ranges::any_of(each.second, speaks); });
}
