/*
 * Tests the editing model behind templates: a record is opened into editable products, changed
 * there, and turned back into a record. Opening combines the stored JSON with the user's own
 * prices and the product catalog, so gaps are filled and invalid values replaced, while entries
 * the catalog doesn't know are carried through. The fixture shares one price store and one editor
 * within a test. Selections, price limits, exclusive print designs and the naming of new templates
 * and copies are checked separately.
 */
#include "store/templates/editable_template.h"
#include "foundation/user_folders.h"
#include "support/offers.h"

#include <gtest/gtest.h>

#include <QDir>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

class EditableTemplateTest : public testing::Test {
protected:
    // The id must belong to a product of the open template, because the search result is
    // dereferenced without a check for the end.
    EditableProduct& product(const char* id) {
        return *std::ranges::find(editable.products, QString::fromLatin1(id),
                                  [](const EditableProduct& product) { return product.product().id; });
    }
    void open(const char* record) { editable.open(TemplateRecord(json::parse(record))); }
    Json saved_product(const char* id) const { return editable.record().json()["products"][id]; }

    // Must be declared before the editor, which is constructed from it; members are initialized in
    // order of declaration.
    UserPrices prices{user_folders::home() + u"/prices.json"_s};
    EditableTemplate editable{prices};
};

// Ids count up from t0, because each is made from the size before the insertion.
Templates named(const QStringList& names) {
    Templates templates;
    for (const QString& name : names)
        templates.set(u"t%1"_s.arg(templates.size()), TemplateRecord(Json{{"name", name.toStdString()}}));
    return templates;
}

}  // namespace

TEST_F(EditableTemplateTest, CreatesTemplateWithAllProductsAtUserPrices) {
    ASSERT_TRUE(prices.set(u"STANDARD_TSHIRT", PriceType::default_, u"JP"_s, 2600));
    // A new editor is needed here: the fixture's editor was built before the price was set, and
    // nothing is opened that would make it read prices again.
    EditableTemplate fresh(prices);
    fresh.name = u"Summer"_s;
    EXPECT_EQ(fresh.label(), u"Summer (%1)"_s.arg(count_offers()));
    EXPECT_EQ(fresh.record().label(), u"Summer (%1)"_s.arg(count_offers()));
    const Json shirt = fresh.record().json()["products"]["STANDARD_TSHIRT"];
    EXPECT_EQ(shirt["fit_types"], Json({"Men", "Women"}));
    EXPECT_EQ(shirt["colors"].size(), 34);
    // Comparing the text also checks the order of the markets and the number format, such as
    // 2600.0 for the user's price.
    EXPECT_EQ(shirt["prices"].dump(),
              R"({"US":19.99,"UK":17.99,"DE":18.99,"FR":18.99,"IT":18.99,"ES":18.99,"JP":2600.0})");
    EXPECT_EQ(fresh.record().json()["products"]["TOTE_BAG"]["background_color"], "#000000");
    EXPECT_FALSE(fresh.record().json()["products"]["TOTE_BAG"].contains("colors"));
}

TEST_F(EditableTemplateTest, UploadsPricesThatTheEditorShows) {
    ASSERT_TRUE(prices.set(u"STANDARD_TSHIRT", PriceType::default_, u"UK"_s, 23.5));
    const TemplateRecord record(json::parse(R"({"products": {
        "STANDARD_TSHIRT": {"enabled": true, "markets": ["US", "UK", "DE", "JP"],
                            "prices": {"US": 24.999, "DE": "cheap", "JP": 2600, "FR": 0}},
        "VNECK": {"enabled": true, "markets": ["US"], "prices": [1]},
        "CAPE": {"enabled": true, "markets": ["US"]}, "RAGLAN": 5}})"));
    // Opening reads the user's prices at this moment, so the UK price set after the fixture was
    // built still shows up as 23.5.
    editable.open(record);
    EXPECT_EQ(product("STANDARD_TSHIRT").prices.value(u"UK"_s), 23.5);
    const Json shown = with_shown_prices(record, prices).json()["products"];
    // 24.999 is rounded to 25.0, and the offered UK market without a price gets the user's 23.5 at
    // the end. The unreadable "cheap" and the 0 for FR, which is not offered, stay as stored.
    EXPECT_EQ(shown["STANDARD_TSHIRT"]["prices"].dump(), R"({"US":25.0,"DE":"cheap","JP":2600,"FR":0,"UK":23.5})");
    // The list [1] can't hold prices by market, so it is replaced with an object that has the
    // editor's price.
    EXPECT_EQ(shown["VNECK"]["prices"]["US"], product("VNECK").prices.value(u"US"_s));
    EXPECT_EQ(shown["CAPE"], record.json()["products"]["CAPE"]);
}

TEST_F(EditableTemplateTest, KeepsUnknownDataAndFillsInMissingValues) {
    open(R"({"name": "Old", "note": 7, "products": {
        "CAPE": {"markets": ["US", "UK"]},
        "STANDARD_TSHIRT": {"enabled": true, "markets": ["JP", "XX", "US"], "fit_types": ["Girls"],
                            "colors": ["Navy", "Black", "No such color"],
                            "prices": {"US": 12000, "UK": "21.505", "DE": "cheap", "JP": 0},
                            "print_options": {"use_back_image": true}},
        "TOTE_BAG": {"background_color": "red; border: 9px"},
        "TUMBLER": {"print_options": {"dual_design": true, "duplicate_design": true, "pattern_scale_percent": 2,
                                      "pattern_vertical_gap": 7}},
        "RAGLAN": 5}})");
    EXPECT_EQ(editable.label(), u"Old (2) [Girls]");
    const TemplateRecord record = editable.record();
    EXPECT_EQ(record.json()["note"], 7);
    EXPECT_EQ(record.json()["products"]["CAPE"]["markets"].size(), 2);
    // The extra entry is CAPE, which is kept as it was. RAGLAN with its malformed value adds no
    // further entry.
    EXPECT_EQ(record.json()["products"].size(), ProductData::PRODUCTS().size() + 1);

    const Json shirt = saved_product("STANDARD_TSHIRT");
    // Markets and colors come back in catalog order, not in the order of the record, and unknown
    // ones such as XX are dropped.
    EXPECT_EQ(shirt["markets"], Json({"US", "JP"}));
    EXPECT_EQ(shirt["colors"], Json({"Black", "Navy"}));
    // 12000 is lowered to the maximum 9999.99, and 0 is raised to the minimum 0.01, even for JP.
    // The text "21.505" is read and rounded to 21.51, while "cheap" gives way to the default price
    // 18.99, just like a missing price.
    EXPECT_EQ(shirt["prices"].dump(),
              R"({"US":9999.99,"UK":21.51,"DE":18.99,"FR":18.99,"IT":18.99,"ES":18.99,"JP":0.01})");
    EXPECT_EQ(shirt["print_options"]["use_back_image"], false);
    EXPECT_EQ(saved_product("TOTE_BAG")["background_color"], "#000000");
    const Json tumbler = saved_product("TUMBLER");
    EXPECT_EQ(tumbler["enabled"], false);
    EXPECT_TRUE(tumbler["colors"].empty());
    // Dual and duplicate design exclude each other. The record asks for both, and the duplicate is
    // switched off.
    EXPECT_EQ(tumbler["print_options"]["duplicate_design"], false);
    EXPECT_EQ(tumbler["print_options"]["duplicate_scale"], 90);
    // Values out of range move to the nearest limit: 2 becomes 5 percent, and a gap of 7 becomes
    // 1.0.
    EXPECT_EQ(tumbler["print_options"]["pattern_scale_percent"], 5);
    EXPECT_EQ(tumbler["print_options"]["pattern_vertical_gap"], 1.0);
    EXPECT_EQ(tumbler["print_options"]["pattern_clip_edges"], true);

    // A record that isn't an object opens as a blank template. Nothing of the previous one may
    // remain, so the entry for CAPE is gone and the product count has no extra.
    open("[]");
    EXPECT_EQ(editable.label(), u"Unnamed Template (0)");
    EXPECT_EQ(editable.record().json()["products"].size(), ProductData::PRODUCTS().size());
}

TEST(SelectionTest, KeepsOrderAndLastItem) {
    Selection fits(QStringList{u"Men"_s, u"Women"_s, u"Youth"_s});
    fits.set(u"Men"_s, false);
    fits.set(u"Men"_s, true);
    EXPECT_EQ(fits.chosen(), fits.offered());
    // Each fit is switched off in turn, but the call for Youth has no effect because it is the
    // last one left.
    for (const QString& fit : fits.offered()) fits.set_keeping_one(fit, false);
    EXPECT_EQ(fits.chosen(), QStringList{u"Youth"_s});
    fits.flip();
    EXPECT_EQ(fits.chosen(), QStringList({u"Men"_s, u"Women"_s}));
    fits.set_all(true);
    // Flipping a full selection would leave nothing, so the first item is chosen instead.
    fits.flip();
    EXPECT_EQ(fits.chosen(), QStringList{u"Men"_s});
    // Unlike flipping, this can leave the selection empty: Girls isn't offered, and no other item
    // takes its place.
    fits.choose_only({u"Girls"_s});
    EXPECT_TRUE(fits.chosen().isEmpty());
    // With nothing offered there is no first item, and the call must cope with that.
    Selection().choose_first();
}

TEST_F(EditableTemplateTest, KeepsPricesWithinLimits) {
    EditableProduct& shirt = product("STANDARD_TSHIRT");
    shirt.use_catalog_prices(PriceType::minimum);
    EXPECT_EQ(shirt.prices.value(u"US"), 13.38);
    EXPECT_EQ(shirt.prices.value(u"JP"), 1616);
    shirt.set_price(u"US"_s, 9997);
    shirt.set_price(u"UK"_s, 19.99);
    // 9997 + 5 would exceed the maximum, so US stops at 9999.99, while UK becomes 19.99 + 5 =
    // 24.99.
    shirt.adjust_prices(5);
    EXPECT_EQ(shirt.prices.value(u"US"), 9999.99);
    EXPECT_EQ(shirt.prices.value(u"UK"), 24.99);
    shirt.adjust_prices(-100);
    EXPECT_EQ(shirt.prices.value(u"UK"), 0.01);
    // The same amount applies to every currency: 1616 + 5 - 100 = 1521.
    EXPECT_EQ(shirt.prices.value(u"JP"), 1521);
}

TEST_F(EditableTemplateTest, SwitchesOtherDrinkwareDesignsOff) {
    EditableProduct& mug = product("CERAMIC_MUG");
    const PrintOptions& options = mug.print_options;
    mug.set_drinkware_design(&PrintOptions::duplicate_design, true);
    mug.set_drinkware_design(&PrintOptions::pattern_enabled, true);
    EXPECT_TRUE(options.pattern_enabled && !options.duplicate_design);
    mug.set_drinkware_design(&PrintOptions::dual_design, true);
    // Switching off a design that is already off must not touch the dual design that replaced it.
    mug.set_drinkware_design(&PrintOptions::pattern_enabled, false);
    EXPECT_TRUE(options.dual_design && !options.pattern_enabled);
}

TEST(TemplateNamesTest, AreUnique) {
    EXPECT_EQ(template_names::for_new({}), u"New Template 1");
    // The existing name matches despite its case and outer spaces. The result is 4, although 1 and
    // 2 are free.
    EXPECT_EQ(template_names::for_new(named({u"a"_s, u" new template 3 "_s})), u"New Template 4");
    struct Case {
        QString name, copy;
    };
    // Copying a copy continues the numbering of its base name instead of adding a second suffix.
    // "(Copy)" without a space before it counts as part of the name. Case matters here: "Summer
    // (Copy)" doesn't block "summer (Copy)".
    for (const Case& each : {Case{u"Summer"_s, u"Summer (Copy 3)"_s}, Case{u"Summer (Copy 2)"_s, u"Summer (Copy 3)"_s},
                             Case{u"Summer(Copy)"_s, u"Summer(Copy) (Copy)"_s}, Case{u"summer"_s, u"summer (Copy)"_s}})
        EXPECT_EQ(template_names::for_copy(
                      each.name, named({u"Summer"_s, u"Summer (Copy)"_s, u"Summer (Copy 2)"_s, u"Summer(Copy)"_s})),
                  each.copy);
}
