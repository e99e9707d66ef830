/*
 * Checks how a template record read from JSON yields product settings, offered markets and a
 * label, using one JSON text with gaps and malformed values.
 */
#include "store/records/template_record.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(TemplateRecord, ReadsProductsInOrderOfRecord) {
    const TemplateRecord record(json::parse(R"({"name": "Tees", "products": {
        "TUMBLER": {"enabled": true, "markets": ["US", "DE"], "colors": []},
        "STANDARD_TSHIRT": {"enabled": true, "markets": ["US", "JP"], "fit_types": ["Girls", "Youth"],
                            "prices": {"US": 19.99, "JP": 2500.0, "DE": 18, "UK": " 21.50", "FR": "21,50", "IT": null}},
        "TOTE_BAG": {"markets": ["US"], "background_color": "#Ab0000"},
        "RAGLAN": 5}})"));

    const QList<ProductSettings> products = record.products();
    // RAGLAN holds the number 5 instead of an object, so it yields no product and three of the
    // four entries remain.
    ASSERT_EQ(products.size(), 3);
    EXPECT_EQ(products[0].product_id, u"TUMBLER"_s);
    EXPECT_TRUE(products[0].colors && products[0].colors->isEmpty());
    EXPECT_FALSE(products[0].fit_types);
    // Numbers keep their JSON spelling (2500.0, 18), while the text " 21.50" is normalized to
    // 21.5. A comma decimal or null leaves the market in the map with an empty value.
    EXPECT_EQ(products[1].prices, OrderedMap<QString>({{u"US"_s, u"19.99"_s},
                                                       {u"JP"_s, u"2500.0"_s},
                                                       {u"DE"_s, u"18"_s},
                                                       {u"UK"_s, u"21.5"_s},
                                                       {u"FR"_s, {}},
                                                       {u"IT"_s, {}}}));
    EXPECT_EQ(products[2].background_color, u"#Ab0000"_s);
    EXPECT_FALSE(products[2].is_offered()) << "a product without the flag is not enabled";

    EXPECT_EQ(record.enabled_markets(), QStringList({u"US"_s, u"DE"_s, u"JP"_s}));
    // The 5 equals 2 + 2 + 1 listed markets, the tote bag without the flag included.
    EXPECT_EQ(record.label(), u"Tees (5) [Youth/Girls]"_s);
    EXPECT_EQ(TemplateRecord().label(), u"Unnamed Template (0)"_s);
    EXPECT_EQ(TemplateRecord(Json{{"name", " "}}).label(), u"Unnamed Template (0)"_s);
}
