#include "catalog/user_prices.h"

#include "catalog/price.h"
#include "catalog/product_data.h"
#include "catalog/user_catalog_json.h"

#include <algorithm>

using namespace Qt::StringLiterals;

UserPrices::UserPrices(const QString& path) : products_(ProductData::PRODUCTS()), file_(path) {}

ProductPrices UserPrices::of(QStringView product_id) const {
    const auto product = std::ranges::find(products_, product_id, &CatalogProduct::id);
    return product == products_.end() ? ProductPrices() : product->prices;
}

CatalogProduct* UserPrices::find(QStringView product_id) {
    const auto product = std::ranges::find(products_, product_id, &CatalogProduct::id);
    return product == products_.end() ? nullptr : &*product;
}

bool UserPrices::set(QStringView product_id, PriceType type, const QString& market, double price) {
    CatalogProduct* const product = find(product_id);
    if (!product || !product->markets.contains(market)) return false;
    product->prices[type].set(market, price);
    choices_json::copy_price(*product, type, market, changes_);
    return true;
}

void UserPrices::raise(QStringView product_id, int amount) {
    const CatalogProduct* const found = find(product_id);
    if (!found) return;
    const CatalogProduct product = *found;
    for (const PriceType type : {PriceType::default_, PriceType::minimum}) {
        for (const QString& market : product.markets) {
            const double old = price::within(product.prices[type].value(market), price::HIGHEST_IN_CATALOGUE);
            const double raised = price::within(old + amount, price::HIGHEST_IN_CATALOGUE);
            if (raised != old) set(product_id, type, market, raised);
        }
    }
}

void UserPrices::reset(QStringView product_id) {
    const CatalogProduct* const factory = ProductData::product(product_id);
    if (!factory) return;
    find(product_id)->prices = factory->prices;
    changes_.update(choices_json::from_prices({*factory}));
}

/// While the file is still there, the factory's prices have yet to replace those in it.
bool UserPrices::reset_all() {
    products_ = ProductData::PRODUCTS();
    const bool is_removed = file_.remove();
    changes_ = is_removed ? Json::object() : choices_json::from_prices(products_);
    read_ = Json::object();
    return is_removed;
}

void UserPrices::load() {
    const std::optional<Json> prices = json::read_object(file_);
    if (!prices) return;
    read_ = *prices;
    products_ = ProductData::PRODUCTS();
    changes_ = Json::object();
    if (!choices_json::merge_prices(*prices, products_)) file_.mark_damaged(u"some of its prices are no numbers"_s);
}

void UserPrices::retry_load() {
    if (!file_.is_unread()) return;
    const Json changes = changes_;
    load();
    choices_json::merge_prices(changes, products_);
    changes_ = changes;
}

bool UserPrices::save(QString* reason) {
    retry_load();
    Json prices = choices_json::from_prices(products_);
    choices_json::keep_unknown(read_, prices);
    if (file_.write(json::dump_file(prices), reason)) changes_ = Json::object();
    return are_saved();
}
