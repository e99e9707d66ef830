/*
 * Condenses the offered products of a template into three fingerprints, so that two states can be
 * compared part by part. The constructor drops products that are not offered, sorts the rest by
 * ID, builds a JSON array for each fingerprint and passes its one-line dump to fingerprint_of().
 * Order, repetition and options without effect are evened out before that, so that equal offers
 * give equal fingerprints.
 */
#include "store/records/template_fingerprints.h"

#include "catalog/product_data.h"

#include <algorithm>

namespace {

/// Sorts the names and removes duplicates, because neither order nor repetition changes what buyers see.
Json sorted_list(QStringList names) {
    names.sort();
    names.removeDuplicates();
    Json list = Json::array();
    for (const QString& name : std::as_const(names)) list.push_back(json::from_text(name));
    return list;
}

/// Returns the print options. Those that belong to a feature that is off are set to their defaults: the gaps of a
/// pattern, for example, have no effect while patterns are off.
Json effective_print_options(const ProductSettings& product) {
    const CatalogProduct* const known = ProductData::product(product.product_id);
    // The conversion to JSON needs the catalog entry, so the options of an unknown product become
    // null and their changes go unnoticed.
    if (!known) return {};
    PrintOptions options = product.print_options;
    const PrintOptions defaults;
    if (!options.print_on_back) options.use_back_image = false;
    if (!options.duplicate_design && !options.dual_design) options.duplicate_scale = defaults.duplicate_scale;
    if (!options.pattern_enabled) {
        options.pattern_scale_percent = defaults.pattern_scale_percent;
        options.pattern_horizontal_gap = defaults.pattern_horizontal_gap;
        options.pattern_vertical_gap = defaults.pattern_vertical_gap;
        options.pattern_clip_edges = defaults.pattern_clip_edges;
    }
    return options.to_json(*known);
}

// Prices are compared as numbers: "2500" and "2500.0" are equal. An empty price counts as 0, while
// a market without a price gets no key.
Json market_prices(const ProductSettings& product) {
    Json prices = Json::object();
    QStringList markets = product.markets;
    markets.sort();
    for (const QString& market : std::as_const(markets))
        if (const auto price = product.prices.find(market)) prices[market.toStdString()] = price->toDouble();
    return prices;
}

}  // namespace

TemplateFingerprints::TemplateFingerprints(const TemplateRecord& record) {
    QList<ProductSettings> offered = record.products();
    offered.removeIf([](const ProductSettings& product) { return !product.is_offered(); });
    std::ranges::sort(offered, {}, &ProductSettings::product_id);
    Json all_products = Json::array();
    Json all_prices = Json::array();
    Json all_colors = Json::array();
    for (const ProductSettings& product : std::as_const(offered)) {
        const Json id = json::from_text(product.product_id);
        // Missing fit types and an empty choice both give [], and the case of the background color
        // is ignored.
        all_products.push_back({id, sorted_list(product.markets),
                                sorted_list(product.fit_types.value_or(QStringList())),
                                json::from_text(product.background_color.value_or(QString()).toLower()),
                                effective_print_options(product)});
        all_prices.push_back({id, market_prices(product)});
        all_colors.push_back({id, sorted_list(product.colors.value_or(QStringList()))});
    }
    products = fingerprint_of(json::dump_line(all_products));
    prices = fingerprint_of(json::dump_line(all_prices));
    colors = fingerprint_of(json::dump_line(all_colors));
}

bool TemplateFingerprints::differs_from(const TemplateFingerprints& other) const {
    // A 0 on either side is no difference: 5 and 7 differ, 5 and 0 do not. The defaulted
    // operator==, in contrast, treats 0 like any other value.
    const auto differ = [](Fingerprint left, Fingerprint right) { return left != 0 && right != 0 && left != right; };
    return differ(products, other.products) || differ(prices, other.prices) || differ(colors, other.colors);
}
