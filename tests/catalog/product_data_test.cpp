/*
 * Checks the built-in catalog tables: products, prices, colors, page locators, languages, field
 * limits and thumbnail colors. Some tests compare with fixed numbers, so a deliberate change of
 * the data needs a matching change here. Others loop over whole tables and check rules that hold
 * between them, such as each minimum price being below its default price. Lookups of unknown names
 * are covered too, and must give a null or empty result.
 */
#include "catalog/product_data.h"
#include "catalog/languages.h"
#include "catalog/listing_fields.h"
#include "catalog/thumbnail_colors.h"

#include <gmock/gmock.h>

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

/// Returns the products whose prices are checked by their totals. Others can be added to the catalog without changing
/// this list.
QList<CatalogProduct> checked_products() {
    QList<CatalogProduct> products;
    // An id that is no longer in the catalog is skipped here instead of crashing. The product
    // counts and totals then reveal that it is gone.
    for (const char16_t* const id :
         {u"STANDARD_TSHIRT", u"PREMIUM_TSHIRT", u"COMFORT_COLORS_HEAVYWEIGHT_TSHIRT", u"VNECK", u"TANK_TOP",
          u"STANDARD_LONG_SLEEVE", u"RAGLAN", u"STANDARD_SWEATSHIRT", u"STANDARD_PULLOVER_HOODIE", u"ZIP_HOODIE",
          u"PERFORMANCE_POLO", u"PERFORMANCE_QUARTER_ZIPS", u"POP_SOCKET", u"PHONE_CASE_APPLE_IPHONE", u"TOTE_BAG",
          u"THROW_PILLOW", u"TUMBLER", u"CERAMIC_MUG"})
        if (const CatalogProduct* const product = ProductData::product(id)) products.append(*product);
    return products;
}

// Adds up one type of price over the checked products, counting 0 where a product has no price in
// the market. Each price is rounded to a whole number before it is added, because a product such
// as 19.99 * 100 may not be exactly 1999 in floating point.
qint64 total_in_cents(const QString& market, PriceType type) {
    qint64 total = 0;
    for (const CatalogProduct& product : checked_products())
        total += std::llround(product.prices[type].value(market, 0) * 100);
    return total;
}

}  // namespace

TEST(ProductData, PricesHaveExpectedTotals) {
    struct Case {
        const char* market;
        int products;
        qint64 default_cents;
        qint64 minimum_cents;
    };
    // The totals are in hundredths of the market's currency, also for yen: 1722200 stands for
    // 17222 yen over six products.
    const Case cases[] = {
        {"US", 18, 37382, 29275}, {"UK", 11, 22689, 17929}, {"DE", 11, 22989, 18241},    {"FR", 11, 23539, 18704},
        {"IT", 11, 23639, 18803}, {"ES", 11, 23930, 18995}, {"JP", 6, 1722200, 1396600},
    };
    for (const Case& test : cases) {
        const QList<CatalogProduct> products = checked_products();
        const auto is_offered = [&](const CatalogProduct& product) { return product.markets.contains(test.market); };
        EXPECT_EQ(std::ranges::count_if(products, is_offered), test.products) << test.market;
        EXPECT_EQ(total_in_cents(test.market, PriceType::default_), test.default_cents) << test.market;
        EXPECT_EQ(total_in_cents(test.market, PriceType::minimum), test.minimum_cents) << test.market;
    }
}

TEST(ProductData, ProductsAreConsistent) {
    QStringList accessories;
    for (const CatalogProduct& product : ProductData::PRODUCTS()) {
        SCOPED_TRACE(product.id.toStdString());
        // Builds the expected list by removing the markets without the product from the full list.
        // Comparing with it finds a wrong order as well as duplicate or unknown markets, since
        // none of these can occur in the expected list.
        QStringList markets = ProductData::ALL_MARKETS().keys();
        markets.removeIf([&](const QString& market) { return !product.markets.contains(market); });
        EXPECT_EQ(product.markets, markets) << "markets must be in their usual order";
        EXPECT_EQ(product.prices.default_.keys(), markets);
        EXPECT_EQ(product.prices.minimum.keys(), markets);
        for (const auto& [market, price] : product.prices.default_)
            EXPECT_LT(product.prices.minimum.value(market), price) << market.toStdString();
        for (const QString& color : product.colors)
            EXPECT_TRUE(ProductData::ALL_COLORS().contains(color)) << color.toStdString();

        // Products with a background color have no color list, and all others must have one.
        const bool accessory = product.has_background_color();
        if (accessory) accessories.append(product.id);
        EXPECT_EQ(product.colors.isEmpty(), accessory);
        // Fit types and a printable back go together: a product has both or neither.
        EXPECT_EQ(product.fit_types.isEmpty(), !product.prints_on_back());
    }
    EXPECT_THAT(accessories,
                testing::IsSupersetOf({"POP_SOCKET", "PHONE_CASE_APPLE_IPHONE", "TOTE_BAG", "THROW_PILLOW"}));
}

TEST(ProductData, ContainsUnusualPrices) {
    // Dereferences the product without a check, so the id must exist in the catalog.
    const auto price = [](const char16_t* product, PriceType type, const char16_t* market) {
        return ProductData::product(product)->prices[type].value(market);
    };
    EXPECT_EQ(price(u"VNECK", PriceType::default_, u"ES"), 16.98);
    EXPECT_EQ(price(u"VNECK", PriceType::default_, u"UK"), 14.99);
    EXPECT_EQ(price(u"TANK_TOP", PriceType::minimum, u"IT"), 13.84);
    EXPECT_EQ(price(u"ZIP_HOODIE", PriceType::default_, u"DE"), 27.99);
    EXPECT_EQ(price(u"ZIP_HOODIE", PriceType::default_, u"JP"), 3890.0);
    EXPECT_EQ(price(u"STANDARD_TSHIRT", PriceType::minimum, u"ES"), 13.31);
    EXPECT_EQ(ProductData::product(u"MOUSE_PAD"), nullptr);
}

TEST(ProductData, ColorsAreComplete) {
    const OrderedMap<QStringList>& colors = ProductData::ALL_COLORS();
    EXPECT_EQ(colors.size(), 71);
    for (const auto& [name, parts] : colors) {
        EXPECT_THAT(parts.size(), testing::AnyOf(1, 2)) << name.toStdString();
        for (const QString& part : parts) EXPECT_TRUE(part.startsWith(u'#') && part.size() == 7) << name.toStdString();
        // Works on a copy, since replace() changes the string in place. A name with a slash must
        // also be listed with a blank and have the same parts, as "Red/White" would need "Red
        // White". For names without a slash this compares the entry with itself.
        const QString with_blank = QString(name).replace(u'/', u' ');
        EXPECT_EQ(parts, colors.value(with_blank)) << name.toStdString();
    }
    EXPECT_EQ(colors.value(u"Red White"), QStringList({"#c1272d", "#FFFFFF"}));
    EXPECT_EQ(ProductData::LIGHT_COLORS().size(), 13);
    EXPECT_EQ(ProductData::DARK_COLORS().size(), 25);
    for (const QString& name : ProductData::LIGHT_COLORS() + ProductData::DARK_COLORS())
        EXPECT_TRUE(colors.contains(name)) << name.toStdString();
}

TEST(ProductData, LocatorsMatchDesignPage) {
    const OrderedMap<ProductLocators>& selectors = ProductData::SELECTORS();
    EXPECT_EQ(selectors.size(), ProductData::PRODUCTS().size());

    const ProductLocators tshirt = selectors.value(u"STANDARD_TSHIRT");
    EXPECT_EQ(tshirt.edit_button, "button.STANDARD_TSHIRT-edit-btn");
    EXPECT_EQ(tshirt.fit_types.keys(), QStringList({"Men", "Women", "Youth", "Girls"}));
    EXPECT_EQ(tshirt.fit_types.value(u"Youth"), "flowcheckbox.youth-checkbox");
    EXPECT_EQ(tshirt.prices.value(u"UK"),
              "//price-editor[.//strong[text()='.co.uk']]//input[@formcontrolname='amount']");
    // Comparing the keys as a list also fixes their order.
    EXPECT_EQ(tshirt.print_options.keys(), QStringList({"scale_slider", "horizontal_btn", "vertical_btn", "fill_btn",
                                                        "front_delete_btn", "back_toggle_btn", "back_upload_input"}));
    EXPECT_EQ(tshirt.print_options.value(u"back_upload_input"), "input#STANDARD_TSHIRT-BACK-wizzy");
    // The id of the tumbler's upload field contains DESIGN, where the back of the T-shirt has
    // BACK.
    EXPECT_EQ(selectors.value(u"TUMBLER").print_options.value(u"front_upload_input"), "input#TUMBLER-DESIGN-wizzy");

    EXPECT_TRUE(selectors.value(u"VNECK").fit_types.empty()) << "a single fit type has no checkbox";
    // The locators describe the page and not the catalog, so they may include a market in which
    // the product has no price.
    EXPECT_TRUE(selectors.value(u"POP_SOCKET").prices.contains(u"JP")) << "the page has a price field for Japan";
    for (const QString& accessory : QStringList{"TOTE_BAG", "THROW_PILLOW", "POP_SOCKET"}) {
        const QString button = selectors.value(accessory).print_options.value(u"background_color_btn");
        // Compares two truth values: the tote bag and the pop socket must use this selector, and
        // the throw pillow must use a different one.
        EXPECT_EQ(button == "button#color-btn", accessory != "THROW_PILLOW") << button.toStdString();
    }
}

TEST(Languages, ReturnsLanguageOfMarket) {
    EXPECT_EQ(languages::LANGUAGES_MAPPING().keys(), QStringList({"en", "de", "fr", "it", "es", "ja"}));
    for (const auto& [code, market] : ProductData::ALL_MARKETS())
        EXPECT_TRUE(languages::LANGUAGES_MAPPING().contains(market.language)) << code.toStdString();
    // The code "GB" is accepted here, although the price tables use "UK" for this market.
    EXPECT_EQ(languages::language_for_market(u"GB"), "en");
    EXPECT_EQ(languages::language_for_market(u"JP"), "ja");
    // QString() equals any empty string, so this check accepts a null result as well as an empty
    // one.
    EXPECT_EQ(languages::language_for_market(u"CA"), QString());
    EXPECT_EQ(languages::language_for_market(u""), QString());
}

TEST(FieldLimits, ReturnsLimitsByFieldName) {
    EXPECT_EQ(FIELD_LIMITS().value(u"Title").max, 60);
    EXPECT_EQ(FIELD_LIMITS().value(u"Title").min, 3);
    EXPECT_FALSE(FIELD_LIMITS().find(u"Keywords"));
}

TEST(ThumbnailColors, ResolvesOnlyKnownNames) {
    EXPECT_EQ(ThumbnailColorManager::color_names().size(), 53);
    EXPECT_TRUE(ThumbnailColorManager::has_color(u"Royal Blue"));
    // Names must match completely and in the same case: neither the beginning of "Royal Blue" nor
    // its lowercase form is accepted.
    for (const QString& name : {QString(), u""_s, u"Royal"_s, u"royal blue"_s})
        EXPECT_FALSE(ThumbnailColorManager::has_color(name)) << name.toStdString();
    EXPECT_EQ(ThumbnailColorManager::resolve_css(u"Navy Blue"), "#1a2b4a");
    // A color with a pattern still resolves to a single CSS color.
    EXPECT_EQ(ThumbnailColorManager::resolve_css(u"Blue Tie Dye"), "#1E3A8A");
    // An unknown name gives a null string and not some default color.
    EXPECT_TRUE(ThumbnailColorManager::resolve_css(u"Navy").isNull());
}
