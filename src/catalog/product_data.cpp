#include "catalog/product_data.h"

#include "catalog/preferred_colors.h"
#include "catalog/user_prices.h"
#include "foundation/app_paths.h"

#include <QDir>

#include <algorithm>

namespace {

void make_base_folder() { QDir().mkpath(AppPaths::BASE_DIR()); }

}  // namespace

UserPrices& ProductData::prices() {
    static UserPrices instance(FACTORY_PRODUCTS(), AppPaths::PRICES_FILE());
    return instance;
}

PreferredColors& ProductData::colors() {
    static PreferredColors instance({FACTORY_LIGHT_COLORS(), FACTORY_DARK_COLORS()}, AppPaths::COLORS_FILE());
    return instance;
}

const QList<CatalogProduct> ProductData::PRODUCTS() { return prices().products(); }

std::optional<CatalogProduct> ProductData::product(QStringView product_id) {
    const QList<CatalogProduct>& products = prices().products();
    const auto product = std::ranges::find(products, product_id, &CatalogProduct::id);
    return product == products.end() ? std::nullopt : std::optional(*product);
}

bool ProductData::set_price(QStringView product_id, PriceType type, const QString& market, double price) {
    return prices().set(product_id, type, market, price);
}

void ProductData::raise_prices(QStringView product_id, int amount) { prices().raise(product_id, amount); }

void ProductData::reset_prices(QStringView product_id) { prices().reset(product_id); }

bool ProductData::reset_all_prices_to_factory() { return prices().reset_all(); }

void ProductData::load_custom_prices() {
    make_base_folder();
    prices().load();
}

bool ProductData::save_custom_prices(QString* reason) {
    make_base_folder();
    return prices().save(reason);
}

bool ProductData::are_prices_saved() { return prices().are_saved(); }

QStringList ProductData::PREFERRED_LIGHT_COLORS() { return colors().lists().light; }

QStringList ProductData::PREFERRED_DARK_COLORS() { return colors().lists().dark; }

void ProductData::set_preferred_colors(const QStringList& light, const QStringList& dark) {
    colors().set({light, dark});
}

void ProductData::load_preferred_colors() {
    make_base_folder();
    colors().load();
}

bool ProductData::save_preferred_colors(QString* reason) {
    make_base_folder();
    return colors().save(reason);
}

bool ProductData::are_preferred_colors_saved() { return colors().are_saved(); }

bool ProductData::retry_unread_files() {
    prices().retry_load();
    colors().retry_load();
    return prices().are_known();
}

std::optional<ProductPrices> ProductData::get_factory_product_prices(QStringView product_id) {
    const QList<CatalogProduct>& products = FACTORY_PRODUCTS();
    const auto product = std::ranges::find(products, product_id, &CatalogProduct::id);
    return product == products.end() ? std::nullopt : std::optional(product->prices);
}
