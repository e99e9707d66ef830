#include "practice_catalog.h"
#include "catalog/languages.h"
#include "catalog/product_data.h"
#include "practice_json.h"

using namespace Qt::StringLiterals;

namespace {

using practice_json::from_list;

/// Returns a newly selected product's settings. Its colors and prices differ from the program's defaults, so that tests
/// detect values that the program didn't set.
PracticeProduct default_settings(const CatalogProduct& product) {
    PracticeProduct settings{.id = product.id,
                             .fit_types = product.fit_types.first(std::min<qsizetype>(2, product.fit_types.size())),
                             .colors = product.colors.first(std::min<qsizetype>(3, product.colors.size())),
                             .background_color = product.background_color.isEmpty() ? QString() : u"#ffffff"_s};
    for (const auto& [market, price] : product.prices.minimum) settings.prices.set(market, QString::number(price));
    return settings;
}

std::string group_of(const CatalogProduct& product) {
    if (product.prints_on_back()) return "garment";
    return product.has_background_color() ? "accessory" : "drinkware";
}

Json colors_of(const CatalogProduct& product) {
    Json colors = Json::array();
    for (const QString& name : product.colors)
        colors.push_back({{"name", name.toStdString()}, {"css", from_list(ProductData::ALL_COLORS().value(name))}});
    return colors;
}

}  // namespace

namespace practice_catalog {

Json to_json(PracticeFiles& files) {
    Json markets = Json::object();
    for (const auto& [code, market] : ProductData::ALL_MARKETS())
        markets[code.toStdString()] = {{"domain", market.domain.toStdString()},
                                       {"symbol", market.symbol.toStdString()},
                                       {"language", market.language.toStdString()}};
    Json products = Json::array();
    for (const QString& id : ProductData::SELECTORS().keys()) {
        const CatalogProduct product = *ProductData::product(id);
        products.push_back({{"id", id.toStdString()},
                            {"title", product.title.toStdString()},
                            {"group", group_of(product)},
                            {"markets", from_list(product.markets)},
                            {"fit_types", from_list(product.fit_types)},
                            {"colors", colors_of(product)},
                            {"settings", practice_json::from_product(default_settings(product), files)}});
    }
    Json languages = Json::object();
    for (const auto& [code, name] : languages::LANGUAGES_MAPPING()) languages[code.toStdString()] = name.toStdString();
    return {{"products", products}, {"markets", markets}, {"languages", languages}};
}

PracticeDesign new_design() {
    PracticeProduct product = default_settings(*ProductData::product(u"STANDARD_TSHIRT"));
    product.markets = {u"US"_s};
    PracticeDesign design;
    design.products = {product};
    return design;
}

}  // namespace practice_catalog
