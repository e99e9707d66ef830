#include "store/templates/template_history.h"
#include "foundation/user_folders.h"

#include "store/templates/editable_template.h"
#include "support/disk.h"

#include <gtest/gtest.h>

#include <functional>

using namespace Qt::StringLiterals;

namespace {

TemplateRecord named(const QString& name) { return TemplateRecord(Json{{"name", name.toStdString()}}); }

class TemplateHistoryTest : public testing::Test {
protected:
    TemplateHistoryTest() {
        TemplateEditing editing(prices);
        editing.name = u"Tees"_s;
        templates.set(u"t1"_s, editing.record());
    }

    static ProductEditing& shirt(TemplateEditing& editing) {
        return *std::ranges::find(editing.products, u"STANDARD_TSHIRT"_s,
                                  [](const ProductEditing& one) { return one.product().id; });
    }
    TemplateRecord changed(const QString& id, const std::function<void(TemplateEditing&)>& change) const {
        TemplateEditing editing(prices);
        editing.open(templates.templates()->value(id));
        change(editing);
        return editing.record();
    }
    bool use_tool(const QString& what, const std::function<void(TemplateEditing&)>& change) {
        return history.change(u"t1"_s, changed(u"t1"_s, change), what);
    }
    QString undo() {
        history.undo();
        return history.next().isEmpty() ? history.said() : history.said() + u" Next: "_s + history.next();
    }
    void edit_by_hand(const std::function<void(TemplateEditing&)>& change) {
        templates.set(u"t1"_s, changed(u"t1"_s, change));
    }
    Json record(const QString& id = u"t1"_s) const { return templates.templates()->value(id).json(); }
    Json shown_shirt() const {
        return changed(u"t1"_s, [](TemplateEditing&) {}).json()["products"]["STANDARD_TSHIRT"];
    }

    const QString path = user_folders::home() + u"/templates.json"_s;
    UserPrices prices{user_folders::home() + u"/prices.json"_s};
    TemplateStore templates{path};
    TemplateHistory history{templates, prices};
};

}  // namespace

TEST_F(TemplateHistoryTest, TakesBackTheNewestFirstAndOnlyWhatHadAnEffect) {
    const Json at_first = record();
    use_tool(u"All out."_s, [](TemplateEditing& editing) { editing.set_all_markets(false); });
    EXPECT_EQ(history.said(), u"Template 'Tees': All out.");
    const Json without_markets = record();
    const auto choose_one_color = [](TemplateEditing& editing) { shirt(editing).colors.choose_first(); };
    EXPECT_TRUE(use_tool(u"One color."_s, choose_one_color));
    EXPECT_FALSE(use_tool(u"One color."_s, choose_one_color));

    EXPECT_EQ(undo(), u"Taken back in template 'Tees': One color. Next: Template 'Tees': All out.");
    EXPECT_EQ(record().dump(), without_markets.dump());
    EXPECT_EQ(undo(), u"Taken back in template 'Tees': All out.");
    EXPECT_EQ(record().dump(), at_first.dump());
    EXPECT_FALSE(history.can_undo());
}

TEST_F(TemplateHistoryTest, WhatTheUserChangedSinceStays) {
    edit_by_hand([](TemplateEditing& editing) {
        shirt(editing).markets.choose_only({u"US"_s, u"UK"_s, u"FR"_s});
        shirt(editing).colors.choose_only({u"Asphalt"_s, u"Navy"_s});
    });
    use_tool(u"Prices raised."_s, [](TemplateEditing& editing) { shirt(editing).raise_prices(3); });
    use_tool(u"All out."_s, [](TemplateEditing& editing) {
        editing.set_all_markets(false);
        shirt(editing).colors.flip();
    });
    edit_by_hand([](TemplateEditing& editing) {
        editing.name = u"Summer"_s;
        shirt(editing).markets.choose_only({u"UK"_s, u"JP"_s});
        shirt(editing).colors.set(u"Navy"_s, true);
        shirt(editing).colors.set(u"Black"_s, false);
        shirt(editing).set_price(u"US"_s, 30);
    });
    EXPECT_EQ(undo(), u"Taken back in template 'Summer': All out. Next: Template 'Summer': Prices raised.");
    EXPECT_EQ(shown_shirt()["markets"], Json({"US", "UK", "FR", "JP"}));
    EXPECT_EQ(shown_shirt()["enabled"], true);
    EXPECT_EQ(shown_shirt()["colors"], Json({"Asphalt", "Navy"}));
    EXPECT_EQ(undo(), u"Taken back in template 'Summer': Prices raised. One value was changed since and stays.");
    EXPECT_EQ(shown_shirt()["prices"]["US"], 30);
    EXPECT_EQ(shown_shirt()["prices"]["UK"], 17.99);
    EXPECT_EQ(record()["name"], "Summer");
}

TEST_F(TemplateHistoryTest, NeverLeavesAProductWithoutTheColorsItHad) {
    edit_by_hand([](TemplateEditing& editing) { shirt(editing).colors.choose_only({u"Navy"_s}); });
    use_tool(u"Colors added."_s, [](TemplateEditing& editing) { shirt(editing).colors.set_all(true); });
    edit_by_hand([](TemplateEditing& editing) { shirt(editing).colors.set(u"Navy"_s, false); });
    EXPECT_EQ(undo(), u"Not taken back in template 'Tees', because it was changed since: Colors added.");
    EXPECT_EQ(shown_shirt()["colors"].size(), 33);
}

TEST_F(TemplateHistoryTest, ADeletedTemplateComesBackToItsPlaceWithItsId) {
    templates.set(u"t2"_s, TemplateRecord(Json{{"name", "Mugs"}, {"note", 7}}));
    templates.set(u"t3"_s, named(u"Caps"_s));
    history.remove(u"t2"_s);
    EXPECT_EQ(history.said(), u"Template 'Mugs' deleted.");
    history.remove(u"t3"_s);
    templates.set(u"t4"_s, named(u"Bags"_s));
    ASSERT_TRUE(templates.save());
    EXPECT_EQ(history.undo(), u"t3");
    EXPECT_EQ(history.undo(), u"t2");
    EXPECT_EQ(templates.templates()->keys(), QStringList({u"t1"_s, u"t2"_s, u"t3"_s, u"t4"_s}));
    ASSERT_TRUE(templates.save());
    EXPECT_EQ(json::parse(contents(path)).dump(), Json({{"t1", record()},
                                                        {"t2", {{"name", "Mugs"}, {"note", 7}}},
                                                        {"t3", {{"name", "Caps"}}},
                                                        {"t4", {{"name", "Bags"}}}})
                                                      .dump());
}

TEST_F(TemplateHistoryTest, LeavesAloneWhatSomebodyElseWroteIntoTheFile) {
    templates.set(u"t2"_s, named(u"Mugs"_s));
    history.remove(u"t2"_s);
    use_tool(u"Prices raised."_s, [](TemplateEditing& editing) { shirt(editing).raise_prices(3); });
    use_tool(u"All out."_s, [](TemplateEditing& editing) { editing.set_all_markets(false); });
    ASSERT_TRUE(templates.save());

    const QByteArray theirs = R"({"t2": {"name": "Cups"}, "t1": {"products": {"STANDARD_TSHIRT": {"prices": 5}}}})";
    put(path, theirs);
    EXPECT_EQ(undo(),
              u"Taken back in template 'Unnamed Template': All out. "
              "Next: Template 'Unnamed Template': Prices raised.");
    EXPECT_EQ(undo(),
              u"Not taken back in template 'Unnamed Template', because it was changed since: Prices raised. "
              "Next: Template 'Mugs' deleted.");
    EXPECT_EQ(undo(), u"Template 'Cups' is back.");
    ASSERT_TRUE(templates.save());
    EXPECT_EQ(contents(path), theirs);

    use_tool(u"All in."_s, [](TemplateEditing& editing) { editing.set_all_markets(true); });
    ASSERT_TRUE(templates.save());
    put(path, R"({"t2": {"name": "Cups"}})");
    EXPECT_EQ(undo(), u"Template 'Unnamed Template' is gone, so this is not taken back: All in.");
}

TEST_F(TemplateHistoryTest, ForgetsTheOldestSteps) {
    const double price = shown_shirt()["prices"]["US"];
    for (std::size_t step = 0; step <= TemplateHistory::MOST_STEPS; ++step)
        use_tool(u"Prices raised."_s, [](TemplateEditing& editing) { shirt(editing).raise_prices(1); });
    while (history.can_undo()) history.undo();
    EXPECT_EQ(shown_shirt()["prices"]["US"], price + 1);
}
