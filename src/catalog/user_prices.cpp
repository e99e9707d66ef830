#include "catalog/user_prices.h"

#include "catalog/price.h"
#include "catalog/product_data.h"
#include "catalog/user_catalog_json.h"

#include <algorithm>

using namespace Qt::StringLiterals;

UserPrices::UserPrices(const QString& path) : products_(ProductData::PRODUCTS()), file_(path) {}

ProductPrices UserPrices::prices_for(QStringView product_id) const {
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
    user_catalog_json::copy_price(*product, type, market, changes_);
    return true;
}

void UserPrices::adjust(QStringView product_id, int amount) {
    const CatalogProduct* const found = find(product_id);
    if (!found) return;
    const CatalogProduct product = *found;
    for (const PriceType type : {PriceType::default_, PriceType::minimum}) {
        for (const QString& market : product.markets) {
            const double old = price::clamped(product.prices[type].value(market), price::MAX_CATALOG_PRICE);
            const double adjusted = price::clamped(old + amount, price::MAX_CATALOG_PRICE);
            if (adjusted != old) set(product_id, type, market, adjusted);
        }
    }
}

void UserPrices::reset(QStringView product_id) {
    const CatalogProduct* const built_in = ProductData::product(product_id);
    if (!built_in) return;
    find(product_id)->prices = built_in->prices;
    changes_.update(user_catalog_json::from_prices({*built_in}));
}

/// Restores all built-in prices by deleting the prices file. If that fails, returns false and treats the built-in
/// prices as unsaved changes, so that the next save writes them to the file.
bool UserPrices::reset_all() {
    products_ = ProductData::PRODUCTS();
    const bool is_removed = file_.remove();
    changes_ = is_removed ? Json::object() : user_catalog_json::from_prices(products_);
    file_content_ = Json::object();
    return is_removed;
}

void UserPrices::load() {
    const std::optional<Json> prices = json::read_object(file_);
    if (!prices) return;
    file_content_ = *prices;
    products_ = ProductData::PRODUCTS();
    changes_ = Json::object();
    if (!user_catalog_json::merge_prices(*prices, products_))
        file_.mark_damaged(u"some of its prices are not numbers"_s);
}

void UserPrices::retry_load() {
    if (!file_.read_failed()) return;
    const Json changes = changes_;
    load();
    user_catalog_json::merge_prices(changes, products_);
    changes_ = changes;
}

bool UserPrices::save(QString* reason) {
    retry_load();
    Json prices = user_catalog_json::from_prices(products_);
    user_catalog_json::merge_missing_keys(file_content_, prices);
    if (file_.write(json::dump_indented(prices), reason)) changes_ = Json::object();
    return are_saved();
}
