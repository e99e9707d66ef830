#include "catalog/product_data.h"

#include "catalog/choices_json.h"
#include "foundation/app_paths.h"
#include "foundation/files.h"

#include <QDir>

#include <algorithm>

using namespace Qt::StringLiterals;

/// What the user may change, and the files that keep it.
struct ProductData::Choices {
    QList<CatalogProduct> products = FACTORY_PRODUCTS();
    QStringList light_colors = FACTORY_LIGHT_COLORS();
    QStringList dark_colors = FACTORY_DARK_COLORS();
    UserFile prices_file{AppPaths::PRICES_FILE()};
    UserFile colors_file{AppPaths::COLORS_FILE()};

    CatalogProduct* find(QStringView product_id) {
        const auto product = std::ranges::find(products, product_id, &CatalogProduct::id);
        return product == products.end() ? nullptr : &*product;
    }
};

ProductData::Choices& ProductData::choices() {
    static Choices instance;
    return instance;
}

const QList<CatalogProduct> ProductData::PRODUCTS() { return choices().products; }

std::optional<CatalogProduct> ProductData::product(QStringView product_id) {
    const CatalogProduct* const product = choices().find(product_id);
    return product ? std::optional(*product) : std::nullopt;
}

bool ProductData::set_price(QStringView product_id, PriceType type, const QString& market, double price) {
    CatalogProduct* const product = choices().find(product_id);
    if (!product || !product->markets.contains(market)) return false;
    product->prices[type].set(market, price);
    return true;
}

QStringList ProductData::PREFERRED_LIGHT_COLORS() { return choices().light_colors; }

QStringList ProductData::PREFERRED_DARK_COLORS() { return choices().dark_colors; }

void ProductData::set_preferred_colors(const QStringList& light, const QStringList& dark) {
    choices().light_colors = light;
    choices().dark_colors = dark;
}

void ProductData::load_custom_prices() {
    QDir().mkpath(AppPaths::BASE_DIR());
    UserFile& file = choices().prices_file;
    if (const std::optional<Json> prices = json::read_object(file)) {
        if (!choices_json::merge_prices(*prices, choices().products))
            file.mark_damaged(u"some of its prices are no numbers"_s);
    }
}

void ProductData::save_custom_prices() {
    QDir().mkpath(AppPaths::BASE_DIR());
    choices().prices_file.write(json::dump_file(choices_json::from_prices(choices().products)));
}

void ProductData::load_preferred_colors() {
    QDir().mkpath(AppPaths::BASE_DIR());
    UserFile& file = choices().colors_file;
    if (const std::optional<Json> colors = json::read_object(file)) {
        const auto replace = [&](const char* key, QStringList& list) {
            if (!colors->contains(key)) return;
            if (const std::optional<QStringList> names = choices_json::to_colors((*colors)[key]))
                list = *names;
            else
                file.mark_damaged(u"\"%1\" is no list of colour names"_s.arg(QLatin1StringView(key)));
        };
        replace("light", choices().light_colors);
        replace("dark", choices().dark_colors);
    }
}

void ProductData::save_preferred_colors() {
    QDir().mkpath(AppPaths::BASE_DIR());
    choices().colors_file.write(json::dump_file({{"light", choices_json::from_colors(choices().light_colors)},
                                                 {"dark", choices_json::from_colors(choices().dark_colors)}}));
}

std::optional<ProductPrices> ProductData::get_factory_product_prices(QStringView product_id) {
    const QList<CatalogProduct>& products = FACTORY_PRODUCTS();
    const auto product = std::ranges::find(products, product_id, &CatalogProduct::id);
    return product == products.end() ? std::nullopt : std::optional(product->prices);
}

void ProductData::reset_all_prices_to_factory() {
    choices().products = FACTORY_PRODUCTS();
    choices().prices_file.remove();
}
