/*
 * Covers the way from a templates file to a chosen template: reading records, looking one up by id
 * or name, and polling the file for changes. The record and lookup tests build their input in
 * memory. The file test is one sequence in which each read depends on what the previous read saw,
 * so its steps can't be reordered.
 */
#include "store/template_record.h"
#include "store/templates_file.h"
#include "support/disk.h"

#include <gtest/gtest.h>

#include <QDir>

using namespace Qt::StringLiterals;

TEST(TemplateRecord, ReadsProductsInTheirOwnOrder) {
    const TemplateRecord record(json::parse(R"({"name": "Tees", "products": {
        "TUMBLER": {"enabled": true, "markets": ["US", "DE"], "colors": []},
        "STANDARD_TSHIRT": {"enabled": true, "markets": ["US", "JP"], "fit_types": ["Girls", "Youth"],
                            "prices": {"US": 19.99, "JP": 2500.0, "DE": 18, "UK": " 21.50", "FR": "21,50", "IT": null}},
        "TOTE_BAG": {"markets": ["US"], "background_color": "#Ab0000"},
        "RAGLAN": 5}})"));

    const QList<ProductSettings> products = record.products();
    ASSERT_EQ(products.size(), 3);
    EXPECT_EQ(products[0].product_id, u"TUMBLER"_s);
    // An empty color list differs from a missing one: the first gives a value that is empty, the
    // second, as with the fit types below, gives no value.
    EXPECT_TRUE(products[0].colors && products[0].colors->isEmpty());
    EXPECT_FALSE(products[0].fit_types);
    EXPECT_EQ(products[1].prices, OrderedMap<QString>({{u"US"_s, u"19.99"_s},
                                                       {u"JP"_s, u"2500.0"_s},
                                                       {u"DE"_s, u"18"_s},
                                                       {u"UK"_s, u"21.5"_s},
                                                       {u"FR"_s, {}},
                                                       {u"IT"_s, {}}}));
    EXPECT_EQ(products[2].background_color, u"#Ab0000"_s);
    EXPECT_FALSE(products[2].is_offered()) << "a product without the flag is not enabled";

    EXPECT_EQ(record.enabled_markets(), QStringList({u"US"_s, u"DE"_s, u"JP"_s}));
    EXPECT_EQ(record.label(), u"Tees (5) [Youth/Girls]"_s);
    EXPECT_EQ(TemplateRecord().label(), u"Unnamed Template (0)"_s);
}

TEST(TemplateRecord, IsFoundByItsIdOrByAnUnmistakableName) {
    const auto named = [](const char* name) { return TemplateRecord(Json{{"name", name}}); };
    const Templates templates{{u"t1"_s, named("Tees (2024)")}, {u"t2"_s, named("Tees (2025)")},
                              {u"t3"_s, named(" Mugs ")},      {u"t4"_s, named("hats")},
                              {u"t5"_s, named("Hats")},        {u"t6"_s, named("(2024)")}};
    struct Case {
        QString id;
        QString name;
        QString found;
    };
    // A given id decides alone: "gone" finds nothing even though the name Mugs would match.
    // Without an id, "mugs (3)" finds " Mugs " because case, outer spaces and a trailing number in
    // brackets are ignored. "Hats" picks t5 by exact case, but "HATS" fits both t4 and t5 and so
    // finds nothing.
    const Case cases[] = {
        {u"t1"_s, u"Mugs"_s, u"t1"_s},
        {u"gone"_s, u"Mugs"_s, {}},
        {u"custom"_s, {}, u"custom"_s},
        {{}, u"custom SETTINGS"_s, u"custom"_s},
        {{}, u"Tees (2025)"_s, u"t2"_s},
        {{}, u"tees (2024)"_s, u"t1"_s},
        {{}, u"Tees"_s, {}},
        {{}, u"mugs (3)"_s, u"t3"_s},
        {{}, u"Hats"_s, u"t5"_s},
        {{}, u"HATS"_s, {}},
        {{}, u"(2025)"_s, {}},
        {{}, {}, {}},
    };
    for (const Case& test : cases)
        EXPECT_EQ(find_template(test.id, test.name, templates), test.found)
            << test.id.toStdString() << ' ' << test.name.toStdString();
}

TEST(TemplatesFile, TellsChangesAndKeepsQuietOtherwise) {
    const QString path = QDir::homePath() + u"/templates.json"_s;
    TemplatesFile file(path);
    // The first read reports an empty set even without a file. The second has nothing new to tell
    // and returns no value.
    EXPECT_TRUE(file.read_changes()->empty()) << "without a file there are no templates";
    EXPECT_FALSE(file.read_changes());

    put(path, R"({"t1": {"name": "Tees"}})");
    EXPECT_EQ(file.read_changes()->value(u"t1"_s).name(), u"Tees"_s);
    EXPECT_FALSE(file.read_changes());
    for (const char* damaged : {"[1, 2]", "{\"t1\": ", ""}) {
        put(path, damaged);
        EXPECT_FALSE(file.read_changes()) << damaged;
    }
    // This is the same text as before the damage, yet it is reported again, because the damaged
    // contents came in between.
    put(path, R"({"t1": {"name": "Tees"}})");
    EXPECT_EQ(file.read_changes()->size(), 1);
}
