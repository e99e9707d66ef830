/*
 * Checks that bulk changes and deletions of templates can be undone, newest first, without losing
 * what happened in between. Bulk actions pass a complete new record and a description to the
 * history, whereas manual edits go straight to the store and leave no step. An undo therefore has
 * to compare a step with the current record and take back just the values that nobody has changed
 * since. The tests follow this through user edits, deletions, files rewritten by other programs
 * and the limit on steps.
 */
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
    // Starts with a record written by the editor, so it is already complete, and a later pass
    // through the editor differs just by the change under test.
    TemplateHistoryTest() {
        EditableTemplate editable(prices);
        editable.name = u"Tees"_s;
        templates.set(u"t1"_s, editable.record());
    }

    static EditableProduct& shirt(EditableTemplate& editable) {
        return *std::ranges::find(editable.products, u"STANDARD_TSHIRT"_s,
                                  [](const EditableProduct& product) { return product.product().id; });
    }
    // Applies the change to a copy in a temporary editor and returns the result without storing
    // it. The caller decides whether it goes through the history or directly into the store.
    TemplateRecord changed(const QString& id, const std::function<void(EditableTemplate&)>& change) const {
        EditableTemplate editable(prices);
        editable.open(templates.templates()->value(id));
        change(editable);
        return editable.record();
    }
    // Returns false if the new record equals the stored one, in which case no step is added.
    bool apply_bulk_action(const QString& description, const std::function<void(EditableTemplate&)>& change) {
        return history.change(u"t1"_s, changed(u"t1"_s, change), description);
    }
    QString undo() {
        history.undo();
        // Asked after the undo, so this names the step that would come next; it is empty when none
        // is left.
        return history.next_undo().isEmpty() ? history.message()
                                             : history.message() + u" Next: "_s + history.next_undo();
    }
    // Bypasses the history, and so stands for a newer change by the user that a later undo must
    // respect.
    void edit_manually(const std::function<void(EditableTemplate&)>& change) {
        templates.set(u"t1"_s, changed(u"t1"_s, change));
    }
    Json record(const QString& id = u"t1"_s) const { return templates.templates()->value(id).json(); }
    // Shows the product as the editor would, with missing values filled in, whereas record()
    // returns the stored JSON.
    Json shown_shirt() const {
        return changed(u"t1"_s, [](EditableTemplate&) {}).json()["products"]["STANDARD_TSHIRT"];
    }

    // The order of these members matters: the store is built from the path, and the history from
    // the store and the prices.
    const QString path = user_folders::home() + u"/templates.json"_s;
    UserPrices prices{user_folders::home() + u"/prices.json"_s};
    TemplateStore templates{path};
    TemplateHistory history{templates, prices};
};

}  // namespace

TEST_F(TemplateHistoryTest, UndoesNewestStepFirstAndSkipsStepsWithoutEffect) {
    const Json original = record();
    apply_bulk_action(u"All out."_s, [](EditableTemplate& editable) { editable.set_all_markets(false); });
    EXPECT_EQ(history.message(), u"Template 'Tees': All out.");
    const Json without_markets = record();
    const auto choose_one_color = [](EditableTemplate& editable) { shirt(editable).colors.choose_first(); };
    EXPECT_TRUE(apply_bulk_action(u"One color."_s, choose_one_color));
    EXPECT_FALSE(apply_bulk_action(u"One color."_s, choose_one_color));

    // The repeated action above left no step, so the first undo already takes back the one that
    // had an effect.
    EXPECT_EQ(undo(), u"Undone in template 'Tees': One color. Next: Template 'Tees': All out.");
    EXPECT_EQ(record().dump(), without_markets.dump());
    EXPECT_EQ(undo(), u"Undone in template 'Tees': All out.");
    EXPECT_EQ(record().dump(), original.dump());
    EXPECT_FALSE(history.can_undo());
}

TEST_F(TemplateHistoryTest, KeepsValuesThatUserChangedSince) {
    edit_manually([](EditableTemplate& editable) {
        shirt(editable).markets.choose_only({u"US"_s, u"UK"_s, u"FR"_s});
        shirt(editable).colors.choose_only({u"Asphalt"_s, u"Navy"_s});
    });
    apply_bulk_action(u"Prices raised."_s, [](EditableTemplate& editable) { shirt(editable).adjust_prices(3); });
    apply_bulk_action(u"All out."_s, [](EditableTemplate& editable) {
        editable.set_all_markets(false);
        shirt(editable).colors.flip();
    });
    edit_manually([](EditableTemplate& editable) {
        editable.name = u"Summer"_s;
        shirt(editable).markets.choose_only({u"UK"_s, u"JP"_s});
        shirt(editable).colors.set(u"Navy"_s, true);
        shirt(editable).colors.set(u"Black"_s, false);
        shirt(editable).set_price(u"US"_s, 30);
    });
    EXPECT_EQ(undo(), u"Undone in template 'Summer': All out. Next: Template 'Summer': Prices raised.");
    // The step removed US, UK and FR, and the user then chose UK and JP. Undoing adds US and FR
    // again and keeps JP, which the step had not touched.
    EXPECT_EQ(shown_shirt()["markets"], Json({"US", "UK", "FR", "JP"}));
    EXPECT_EQ(shown_shirt()["enabled"], true);
    // The flip swapped Asphalt and Navy for all other colors. Undoing removes those and brings
    // Asphalt back; Navy, which the user has chosen again, and Black, which the user has removed,
    // already fit.
    EXPECT_EQ(shown_shirt()["colors"], Json({"Asphalt", "Navy"}));
    // The step raised US to 22.99 and UK to 20.99. US is 30 by now, so it stays and is counted as
    // the one newer value, while UK returns to 17.99.
    EXPECT_EQ(undo(), u"Undone in template 'Summer': Prices raised. One value has a newer change, which was kept.");
    EXPECT_EQ(shown_shirt()["prices"]["US"], 30);
    EXPECT_EQ(shown_shirt()["prices"]["UK"], 17.99);
    EXPECT_EQ(record()["name"], "Summer");
}

TEST_F(TemplateHistoryTest, NeverRemovesLastColorOfProduct) {
    edit_manually([](EditableTemplate& editable) { shirt(editable).colors.choose_only({u"Navy"_s}); });
    apply_bulk_action(u"Colors added."_s, [](EditableTemplate& editable) { shirt(editable).colors.set_all(true); });
    edit_manually([](EditableTemplate& editable) { shirt(editable).colors.set(u"Navy"_s, false); });
    // The step added every color but Navy, and the user then removed Navy. Taking back the added
    // colors would leave none, so the step is refused and the other 33 stay.
    EXPECT_EQ(undo(), u"Template 'Tees' has newer changes, so this was not undone: Colors added.");
    EXPECT_EQ(shown_shirt()["colors"].size(), 33);
}

TEST_F(TemplateHistoryTest, RestoresDeletedTemplateAtOldPositionWithSameId) {
    templates.set(u"t2"_s, TemplateRecord(Json{{"name", "Mugs"}, {"note", 7}}));
    templates.set(u"t3"_s, named(u"Caps"_s));
    history.remove(u"t2"_s);
    EXPECT_EQ(history.message(), u"Template 'Mugs' deleted.");
    history.remove(u"t3"_s);
    templates.set(u"t4"_s, named(u"Bags"_s));
    ASSERT_TRUE(templates.save());
    // Undoing returns the id of the restored template. Caps goes in front of Bags, which was added
    // after the deletion, and Mugs then returns to its place between Tees and Caps.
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

TEST_F(TemplateHistoryTest, KeepsChangesByOtherPrograms) {
    templates.set(u"t2"_s, named(u"Mugs"_s));
    history.remove(u"t2"_s);
    apply_bulk_action(u"Prices raised."_s, [](EditableTemplate& editable) { shirt(editable).adjust_prices(3); });
    apply_bulk_action(u"All out."_s, [](EditableTemplate& editable) { editable.set_all_markets(false); });
    ASSERT_TRUE(templates.save());

    const QByteArray other_content =
        R"({"t2": {"name": "Cups"}, "t1": {"products": {"STANDARD_TSHIRT": {"prices": 5}}}})";
    put(path, other_content);
    // No refresh is called: the undo itself has to notice the rewritten file, which is why the
    // message already shows the template without its name.
    EXPECT_EQ(undo(),
              u"Undone in template 'Unnamed Template': All out. "
              "Next: Template 'Unnamed Template': Prices raised.");
    // The prices are now the number 5 instead of an object, so there is no raised price left to
    // take back.
    EXPECT_EQ(undo(),
              u"Template 'Unnamed Template' has newer changes, so this was not undone: Prices raised. "
              "Next: Template 'Mugs' deleted.");
    // The other program has already brought t2 back under a new name. Its version stays and is not
    // replaced with the deleted Mugs.
    EXPECT_EQ(undo(), u"Template 'Cups' restored.");
    ASSERT_TRUE(templates.save());
    // None of the three undos may alter the other program's data, so the file must stay the same
    // byte for byte.
    EXPECT_EQ(contents(path), other_content);

    apply_bulk_action(u"All in."_s, [](EditableTemplate& editable) { editable.set_all_markets(true); });
    ASSERT_TRUE(templates.save());
    put(path, R"({"t2": {"name": "Cups"}})");
    EXPECT_EQ(undo(), u"Template 'Unnamed Template' was deleted, so this was not undone: All in.");
}

TEST_F(TemplateHistoryTest, DropsOldestSteps) {
    const double price = shown_shirt()["prices"]["US"];
    // Runs one time more than the limit, so the first step is dropped. Undoing all the others
    // leaves exactly that first raise, hence the price + 1 below.
    for (std::size_t step = 0; step <= TemplateHistory::MAX_STEPS; ++step)
        apply_bulk_action(u"Prices raised."_s, [](EditableTemplate& editable) { shirt(editable).adjust_prices(1); });
    while (history.can_undo()) history.undo();
    EXPECT_EQ(shown_shirt()["prices"]["US"], price + 1);
}
