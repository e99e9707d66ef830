#include "catalog/user_catalog_json.h"

#include <algorithm>

namespace {

Json from_market_prices(const MarketPrices& prices) {
    Json result = Json::object();
    for (const auto& [market, price] : prices) result[market.toStdString()] = price;
    return result;
}

const char* price_key(PriceType type) { return type == PriceType::default_ ? "default" : "minimum"; }

bool merge_market_prices(const Json& file, MarketPrices& prices) {
    if (!file.is_object()) return false;
    bool well_formed = true;
    for (const auto& [market, price] : file.items()) {
        if (price.is_number())
            prices.set(QString::fromStdString(market), price.get<double>());
        else
            well_formed = false;
    }
    return well_formed;
}

bool merge_product_prices(const Json& file, ProductPrices& prices) {
    if (!file.is_object()) return false;
    bool well_formed = true;
    for (const PriceType type : {PriceType::default_, PriceType::minimum})
        if (file.contains(price_key(type))) well_formed &= merge_market_prices(file[price_key(type)], prices[type]);
    return well_formed;
}

}  // namespace

namespace user_catalog_json {

void merge_missing_keys(const Json& file, Json& written) {
    if (!file.is_object() || !written.is_object()) return;
    for (const auto& [key, value] : file.items())
        if (written.contains(key))
            merge_missing_keys(value, written[key]);
        else
            written[key] = value;
}

Json from_prices(const QList<CatalogProduct>& products) {
    Json result = Json::object();
    for (const CatalogProduct& product : products) {
        result[product.id.toStdString()] = {
            {price_key(PriceType::default_), from_market_prices(product.prices.default_)},
            {price_key(PriceType::minimum), from_market_prices(product.prices.minimum)}};
    }
    return result;
}

void copy_price(const CatalogProduct& product, PriceType type, const QString& market, Json& file) {
    file[product.id.toStdString()][price_key(type)][market.toStdString()] = product.prices[type].value(market);
}

bool merge_prices(const Json& file, QList<CatalogProduct>& products) {
    bool well_formed = true;
    for (CatalogProduct& product : products) {
        const auto entry = file.find(product.id.toStdString());
        if (entry != file.end()) well_formed &= merge_product_prices(*entry, product.prices);
    }
    return well_formed;
}

Json from_colors(const QStringList& colors) {
    Json result = Json::array();
    for (const QString& color : colors) result.push_back(json::from_text(color));
    return result;
}

std::optional<QStringList> to_colors(const Json& colors) {
    const auto is_text = [](const Json& color) { return color.is_string(); };
    if (!colors.is_array() || !std::all_of(colors.begin(), colors.end(), is_text)) return std::nullopt;
    QStringList result;
    for (const Json& color : colors) result.append(json::to_text(color));
    return result;
}

}  // namespace user_catalog_json
