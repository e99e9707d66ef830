#include "store/templates/editable_product.h"

#include "catalog/price.h"
#include "catalog/product_data.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

namespace {

/// Removes names that are not keys of the table. Keeps the order of the others.
template <typename Table>
QStringList filter_known(const Table& table, QStringList names) {
    names.removeIf([&table](const QString& name) { return !table.contains(name); });
    return names;
}

QStringList offered_markets(const CatalogProduct& product) {
    return filter_known(product.markets, ProductData::ALL_MARKETS().keys());
}

double to_price(double number) { return price::clamped(number, EditableProduct::MAX_PRICE); }

double to_gap(double gap) { return std::round(std::min(gap, 1.0) * 100) / 100; }

bool is_color(const QString& text) {
    static const QRegularExpression color(u"^#[0-9A-Fa-f]{6}\\z"_s);
    return color.match(text).hasMatch();
}

Json to_list(const QStringList& texts) {
    Json list = Json::array();
    for (const QString& entry : texts) list.push_back(entry.toStdString());
    return list;
}

}  // namespace

EditableProduct::EditableProduct(const CatalogProduct& product, const UserPrices& catalog_prices)
    : markets(offered_markets(product)),
      fit_types(product.fit_types),
      colors(filter_known(ProductData::ALL_COLORS(), product.colors)),
      background_color(product.background_color),
      product_(product),
      catalog_prices_(catalog_prices) {
    fit_types.choose_only(product.fit_types.first(std::min<qsizetype>(2, product.fit_types.size())));
    use_catalog_prices(PriceType::default_);
}

void EditableProduct::read(const ProductSettings& settings) {
    markets.choose_only(settings.markets);
    fit_types.choose_only(settings.fit_types.value_or(QStringList()));
    colors.choose_only(settings.colors.value_or(QStringList()));
    const QString color = settings.background_color.value_or(QString());
    background_color = is_color(color) ? color : product_.background_color;

    use_catalog_prices(PriceType::default_);
    for (const auto& [market, text] : settings.prices) {
        bool is_number = false;
        const double price = text.toDouble(&is_number);
        if (is_number) set_price(market, price);
    }

    print_options = settings.print_options;
    print_options.use_back_image = print_options.use_back_image && print_options.print_on_back;
    print_options.pattern_scale_percent = std::max(MIN_PATTERN_SCALE, print_options.pattern_scale_percent);
    print_options.pattern_horizontal_gap = to_gap(print_options.pattern_horizontal_gap);
    print_options.pattern_vertical_gap = to_gap(print_options.pattern_vertical_gap);
}

Json EditableProduct::json() const {
    Json settings{{"enabled", !markets.chosen().isEmpty()}, {"markets", to_list(markets.chosen())}};
    if (product_.prints_on_back()) settings["fit_types"] = to_list(fit_types.chosen());
    if (product_.has_background_color())
        settings["background_color"] = json::from_text(background_color);
    else
        settings["colors"] = to_list(colors.chosen());
    settings["prices"] = Json::object();
    for (const auto& [market, price] : prices) settings["prices"][market.toStdString()] = price;
    settings["print_options"] = print_options.to_json(product_);
    return settings;
}

void EditableProduct::set_price(const QString& market, double price) {
    if (prices.contains(market)) prices.set(market, to_price(price));
}

void EditableProduct::use_catalog_prices(PriceType type) {
    const ProductPrices product_prices = catalog_prices_.prices_for(product_.id);
    for (const QString& market : filter_known(ProductData::ALL_MARKETS(), product_.markets))
        prices.set(market, to_price(product_prices[type].value(market)));
}

void EditableProduct::adjust_prices(int amount) {
    for (const auto& [market, price] : MarketPrices(prices)) set_price(market, price + amount);
}

void EditableProduct::set_drinkware_design(bool PrintOptions::*kind, bool is_on) {
    if (is_on)
        for (const auto other :
             {&PrintOptions::duplicate_design, &PrintOptions::dual_design, &PrintOptions::pattern_enabled})
            print_options.*other = false;
    print_options.*kind = is_on;
}

void EditableProduct::set_print_on_back(bool is_on) {
    print_options.print_on_back = is_on;
    print_options.use_back_image = print_options.use_back_image && is_on;
}
