#include "automation/design/design_plan.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QImage>

using namespace Qt::StringLiterals;

namespace {

using Seen = DesignPlan::Seen;
using Step = DesignPlan::Step;
using Boxes = OrderedMap<QStringList>;

const QString SHIRT = u"STANDARD_TSHIRT"_s;
const QString HOODIE = u"ZIP_HOODIE"_s;
const QString ADDRESS = u"https://divav.amazon.com/designs/A1/edit"_s;

/// A shirt for the United States, to be sent as an edit.
CardJob shirt_edit() {
    CardJob job;
    job.template_data = TemplateRecord(json::parse(
        R"({"products": {"STANDARD_TSHIRT": {"enabled": true, "markets": ["US"], "prices": {"US": 20}}}})"));
    job.design.edit_url = ADDRESS;
    job.design.sent_at = u"2026-12-24T10:00:00"_s;
    return job;
}

}  // namespace

TEST(DesignPlan, TakesNothingOutOfADesignThatHasArrived) {
    const KnownDesign early = KnownDesign().early_draft(ADDRESS, {});
    SentListing with_hoodie;
    with_hoodie.add_offer(HOODIE, {u"US"_s});
    const struct {
        const char* name;
        KnownDesign design;
        Boxes ticked;
        Boxes free;
        Step hoodie;        ///< which the template doesn't have
        Step german_shirt;  ///< nor this
    } cases[] = {
        {"a new design", {}, {}, {}, Step::TakeOut, Step::TakeOut},
        {"shown as its own",
         shirt_edit().design,
         {{SHIRT, {u"US"_s, u"DE"_s}}, {HOODIE, {u"US"_s}}},
         {},
         Step::Keep,
         Step::Keep},
        {"seen to be free",
         shirt_edit().design,
         {{SHIRT, {u"US"_s}}},
         {{SHIRT, {u"DE"_s}}, {HOODIE, {u"US"_s}}},
         Step::Keep,
         Step::Keep},
        {"a page that shows no tick yet",
         shirt_edit().design,
         {},
         {{SHIRT, {u"US"_s, u"DE"_s}}, {HOODIE, {u"US"_s}}},
         Step::Keep,
         Step::Keep},
        {"not on the page", shirt_edit().design, {{SHIRT, {u"US"_s}}}, {}, Step::Keep, Step::Keep},
        {"a draft that the marketplace has saved by itself",
         early,
         {{SHIRT, {u"US"_s, u"DE"_s}}, {HOODIE, {u"US"_s}}},
         {},
         Step::TakeOut,
         Step::TakeOut},
        {"the same once the program may have saved it with a hoodie",
         early.unanswered(with_hoodie, false, {}),
         {{SHIRT, {u"US"_s, u"DE"_s}}, {HOODIE, {u"US"_s}}},
         {},
         Step::Keep,
         Step::TakeOut},
        {"the same once a save has arrived",
         early.saved({}, u"Save Draft"_s, {}),
         {{SHIRT, {u"US"_s, u"DE"_s}}, {HOODIE, {u"US"_s}}},
         {},
         Step::Keep,
         Step::Keep},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        CardJob job = shirt_edit();
        job.design = test.design;
        DesignPlan plan(job);
        plan.see_products(test.ticked, test.free);
        EXPECT_EQ(plan.market(SHIRT, u"US"_s), Step::Enter) << "whatever was seen";
        EXPECT_EQ(plan.product(HOODIE), test.hoodie);
        EXPECT_EQ(plan.market(HOODIE, u"US"_s), test.hoodie);
        EXPECT_EQ(plan.market(SHIRT, u"DE"_s), test.german_shirt);
    }
}

TEST(DesignPlan, SkipsFieldsOnlyOfWhatWasThere) {
    SentListing with_shirt;
    with_shirt.add_offer(SHIRT, {u"US"_s});
    const struct {
        const char* name;
        bool skips;
        bool is_early;
        SentListing sent;
        Boxes ticked;
        Boxes free;
        Step step;
    } cases[] = {
        {"nothing is skipped", false, false, with_shirt, {{SHIRT, {u"US"_s}}}, {}, Step::Enter},
        {"shown", true, false, {}, {{SHIRT, {u"US"_s}}}, {}, Step::Keep},
        {"seen to be free", true, false, with_shirt, {{HOODIE, {u"US"_s}}}, {{SHIRT, {u"US"_s}}}, Step::Enter},
        {"known only to the listing", true, false, with_shirt, {}, {}, Step::Keep},
        {"known to nobody", true, false, {}, {}, {{SHIRT, {u"US"_s}}}, Step::Enter},
        {"in a draft that the marketplace has saved by itself", true, true, {}, {{SHIRT, {u"US"_s}}}, {}, Step::Enter},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        CardJob job = shirt_edit();
        job.design.is_early = test.is_early;
        job.settings.skip_colors_on_edit = job.settings.skip_pricing_on_edit = test.skips;
        job.design.sent = test.sent;
        DesignPlan plan(job);
        plan.see_products(test.ticked, test.free);
        EXPECT_EQ(plan.price(SHIRT, u"US"_s), test.step);
        EXPECT_EQ(plan.colors(SHIRT), test.step);
    }
}

TEST(DesignPlan, BringsTheTextsOfNewLanguagesInSpiteOfSkipFields) {
    CardJob job = shirt_edit();
    job.template_data =
        TemplateRecord(json::parse(R"({"products": {"STANDARD_TSHIRT": {"enabled": true, "markets": ["US", "DE"]}}})"));
    const int german = language_index(u"de"_s);
    const int french = language_index(u"fr"_s);
    EXPECT_EQ(DesignPlan(job).texts(ENGLISH), Step::Enter) << "nothing is skipped";

    job.settings.skip_listing_on_edit = true;
    DesignPlan plan(job);
    plan.see_products({{SHIRT, {u"US"_s}}}, {{SHIRT, {u"DE"_s, u"FR"_s}}});
    EXPECT_EQ(plan.texts(ENGLISH), Step::Keep);
    EXPECT_EQ(plan.texts(german), Step::Enter);
    EXPECT_EQ(plan.texts(french), Step::Keep) << "the template has no country for it";

    DesignPlan blind(job);
    EXPECT_EQ(blind.seen_language(german), Seen::NotKnown);
    blind.see_form(german, true);
    blind.see_form(ENGLISH, false);
    EXPECT_EQ(blind.texts(german), Step::Keep);
    EXPECT_EQ(blind.texts(ENGLISH), Step::Enter);
}

TEST(DesignPlan, EmptiesOnlyTextsOfItsOwn) {
    const auto step = [](const KnownDesign& design, const QString& shown, const QString& typed, Field field) {
        CardJob job = shirt_edit();
        job.design = design;
        job.listings_data.set_text(ENGLISH, field, typed);
        DesignPlan plan(job);
        plan.before.texts = {{u"en"_s, {{"featureBullet1", shown.toStdString()}, {"title", shown.toStdString()}}}};
        return plan.text(ENGLISH, field);
    };
    KnownDesign own = shirt_edit().design;
    own.sent.set_text(ENGLISH, Field::Bullet1, mark_of_text(u"Soft"_s));
    SentListing newer = own.sent;
    newer.set_text(ENGLISH, Field::Bullet1, mark_of_text(u"Softer"_s));
    EXPECT_EQ(step(own, u"Soft"_s, u"Warm"_s, Field::Bullet1), Step::Enter);
    EXPECT_EQ(step(own, u"Soft"_s, {}, Field::Bullet1), Step::TakeOut);
    EXPECT_EQ(step(own, u"Somebody else's"_s, {}, Field::Bullet1), Step::Keep);
    EXPECT_EQ(step(own.unanswered(newer, false, {}), u"Softer"_s, {}, Field::Bullet1), Step::TakeOut)
        << "it may have arrived";
    EXPECT_EQ(step(own, u"Soft"_s, {}, Field::Title), Step::Keep);
    EXPECT_EQ(step({}, u"Typed last"_s, {}, Field::Bullet1), Step::TakeOut) << "a new design has no texts of others";
}

TEST(DesignPlan, KeepsThePrintWhosePictureIsMissing) {
    const QString picture = QDir::homePath() + u"/there.png"_s;
    QImage(10, 10, QImage::Format_Mono).save(picture);
    const auto step = [&](bool uses_back, const QString& front, const QString& back, const Boxes& free) {
        CardJob job = shirt_edit();
        job.image_path = front;
        job.secondary_image_path = back;
        DesignPlan plan(job);
        plan.see_products({{HOODIE, {u"US"_s}}}, free);
        ProductSettings shirt;
        shirt.product_id = SHIRT;
        shirt.print_options.print_on_back = true;
        shirt.print_options.use_back_image = uses_back;
        return plan.print(shirt);
    };
    EXPECT_EQ(step(true, {}, picture, {}), Step::Enter);
    EXPECT_EQ(step(true, picture, u"/gone.png"_s, {}), Step::Keep) << "the back would get the front's picture";
    EXPECT_EQ(step(false, picture, {}, {}), Step::Enter);
    EXPECT_EQ(step(false, u"/gone.png"_s, picture, {}), Step::Keep) << "the front would get the back's scale";
    EXPECT_EQ(step(true, picture, {}, {{SHIRT, {u"US"_s}}}), Step::Enter) << "a new product keeps nothing";
}

TEST(DesignPlan, NamesWhatStaysOfItsOwn) {
    CardJob job = shirt_edit();
    job.template_data = TemplateRecord(json::parse(R"({"products": {
        "STANDARD_TSHIRT": {"enabled": true, "markets": ["US"]}, "TUMBLER": {"enabled": true, "markets": ["US"]}}})"));
    SentListing& sent = job.design.sent;
    sent.add_offer(SHIRT, {u"US"_s, u"DE"_s});
    sent.add_offer(HOODIE, {u"FR"_s});
    sent.add_back_print(SHIRT);
    PrintOptions pattern;
    pattern.pattern_enabled = true;
    sent.prints.set(u"TUMBLER"_s, SentPrint(pattern));
    PrintOptions small;
    small.scale = 40;
    sent.prints.set(SHIRT, SentPrint(small));

    DesignPlan plan(job);
    EXPECT_EQ(plan.also_offered(), QString()) << "nobody has seen it there";
    plan.see_products({{SHIRT, {u"US"_s, u"DE"_s}}, {u"TUMBLER"_s, {u"US"_s}}, {u"RAGLAN"_s, {u"US"_s}}},
                      {{HOODIE, {u"FR"_s}}});
    plan.before.editors = {{SHIRT, {.has_back = true, .scale = 40}}};
    EXPECT_EQ(plan.also_offered(),
              u"Standard T-shirt in Germany; Standard T-shirt at a scale of 40%; Tumbler with its pattern; "
              "Standard T-shirt with a print on its back"_s)
        << "the raglan is somebody else's, and the hoodie has gone";
}

TEST(DesignPlan, NamesWhatComesLate) {
    CardJob job = shirt_edit();
    job.design.sent.add_offer(SHIRT, {u"US"_s, u"JP"_s});
    DesignPlan plan(job);
    plan.see_products({{SHIRT, {u"US"_s, u"FR"_s}}}, {{SHIRT, {u"DE"_s, u"JP"_s, u"UK"_s}}, {HOODIE, {u"US"_s}}});
    plan.see_prices(SHIRT, {{u"US"_s, u"20"_s}, {u"FR"_s, u"25"_s}, {u"DE"_s, u"19.99"_s}, {u"ES"_s, u"18"_s}});
    plan.see_ticked({{SHIRT, {u"US"_s, u"FR"_s, u"DE"_s, u"JP"_s}}, {HOODIE, {u"US"_s}}});
    EXPECT_TRUE(plan.came_late(SHIRT, u"DE"_s));
    EXPECT_FALSE(plan.came_late(SHIRT, u"FR"_s)) << "it was there";
    EXPECT_FALSE(plan.came_late(SHIRT, u"ES"_s)) << "nobody has seen that it was not";
    EXPECT_EQ(plan.also_offered(), u"Standard T-shirt in Germany (19.99) and Japan; Zip hoodie in the United States"_s);
    plan.see_saved({.markets = {{SHIRT, {u"US"_s}}}, .editors = {{SHIRT, {.prices = {{u"DE"_s, u"19.99"_s}}}}}});
    EXPECT_FALSE(plan.came_late(SHIRT, u"DE"_s)) << "its editor has prices for countries that are not ticked";
    EXPECT_TRUE(plan.came_late(HOODIE, u"US"_s)) << "it may come late once more";

    DesignPlan blind(job);
    blind.see_products({}, {{SHIRT, {u"US"_s, u"DE"_s}}, {HOODIE, {u"US"_s}}});
    blind.see_prices(SHIRT, {{u"US"_s, u"20"_s}, {u"DE"_s, u"19.99"_s}});
    EXPECT_EQ(blind.also_offered(), QString()) << "its dialog may never show a tick";
    blind.see_ticked({{HOODIE, {u"US"_s}}});
    EXPECT_EQ(blind.also_offered(), u"Zip hoodie in the United States"_s);

    job.design.is_early = true;
    DesignPlan exact(job);
    exact.see_ticked({{HOODIE, {u"US"_s}}});
    EXPECT_EQ(exact.also_offered(), QString()) << "it does not stay";
}
