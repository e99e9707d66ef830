#include "automation/design/design_plan.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QImage>

using namespace Qt::StringLiterals;

namespace {

using Presence = DesignPlan::Presence;
using Action = DesignPlan::Action;
using Boxes = OrderedMap<QStringList>;

const QString SHIRT = u"STANDARD_TSHIRT"_s;
const QString HOODIE = u"ZIP_HOODIE"_s;
const QString EDIT_URL = u"https://divav.amazon.com/designs/A1/edit"_s;

/// Returns the job for editing a design with a shirt for the United States.
CardJob shirt_edit() {
    CardJob job;
    job.template_data = TemplateRecord(json::parse(
        R"({"products": {"STANDARD_TSHIRT": {"enabled": true, "markets": ["US"], "prices": {"US": 20}}}})"));
    job.design.edit_url = EDIT_URL;
    job.design.sent_at = u"2026-12-24T10:00:00"_s;
    return job;
}

}  // namespace

TEST(DesignPlan, RemovesNothingFromSubmittedDesign) {
    const KnownDesign autosaved = KnownDesign().autosaved_draft(EDIT_URL, {});
    SentListing with_hoodie;
    with_hoodie.add_offer(HOODIE, {u"US"_s});
    const struct {
        const char* name;
        KnownDesign design;
        Boxes checked;
        Boxes unchecked;
        Action hoodie;        ///< expected action for the hoodie, a product that the template doesn't have
        Action german_shirt;  ///< expected action for the shirt in Germany, a market that the template doesn't have
    } cases[] = {
        {"a new design", {}, {}, {}, Action::Remove, Action::Remove},
        {"shown as checked",
         shirt_edit().design,
         {{SHIRT, {u"US"_s, u"DE"_s}}, {HOODIE, {u"US"_s}}},
         {},
         Action::Keep,
         Action::Keep},
        {"shown as unchecked",
         shirt_edit().design,
         {{SHIRT, {u"US"_s}}},
         {{SHIRT, {u"DE"_s}}, {HOODIE, {u"US"_s}}},
         Action::Keep,
         Action::Keep},
        {"a page that shows nothing as checked yet",
         shirt_edit().design,
         {},
         {{SHIRT, {u"US"_s, u"DE"_s}}, {HOODIE, {u"US"_s}}},
         Action::Keep,
         Action::Keep},
        {"not on the page", shirt_edit().design, {{SHIRT, {u"US"_s}}}, {}, Action::Keep, Action::Keep},
        {"an autosaved draft",
         autosaved,
         {{SHIRT, {u"US"_s, u"DE"_s}}, {HOODIE, {u"US"_s}}},
         {},
         Action::Remove,
         Action::Remove},
        {"an autosaved draft that the program may have saved with a hoodie",
         autosaved.unconfirmed_save(with_hoodie, false, {}),
         {{SHIRT, {u"US"_s, u"DE"_s}}, {HOODIE, {u"US"_s}}},
         {},
         Action::Keep,
         Action::Remove},
        {"an autosaved draft that the program has saved",
         autosaved.saved({}, u"Save Draft"_s, {}),
         {{SHIRT, {u"US"_s, u"DE"_s}}, {HOODIE, {u"US"_s}}},
         {},
         Action::Keep,
         Action::Keep},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        CardJob job = shirt_edit();
        job.design = test.design;
        DesignPlan plan(job);
        plan.record_products(test.checked, test.unchecked);
        EXPECT_EQ(plan.market_action(SHIRT, u"US"_s), Action::Enter) << "always entered, whatever the page shows";
        EXPECT_EQ(plan.product_action(HOODIE), test.hoodie);
        EXPECT_EQ(plan.market_action(HOODIE, u"US"_s), test.hoodie);
        EXPECT_EQ(plan.market_action(SHIRT, u"DE"_s), test.german_shirt);
    }
}

TEST(DesignPlan, SkipsFieldsOnlyOfExistingProducts) {
    SentListing with_shirt;
    with_shirt.add_offer(SHIRT, {u"US"_s});
    const struct {
        const char* name;
        bool skips;
        bool is_autosaved;
        SentListing sent;
        Boxes checked;
        Boxes unchecked;
        Action action;
    } cases[] = {
        {"nothing is skipped", false, false, with_shirt, {{SHIRT, {u"US"_s}}}, {}, Action::Enter},
        {"shown", true, false, {}, {{SHIRT, {u"US"_s}}}, {}, Action::Keep},
        {"shown as unchecked", true, false, with_shirt, {{HOODIE, {u"US"_s}}}, {{SHIRT, {u"US"_s}}}, Action::Enter},
        {"known only from the last submission", true, false, with_shirt, {}, {}, Action::Keep},
        {"unknown", true, false, {}, {}, {{SHIRT, {u"US"_s}}}, Action::Enter},
        {"an autosaved draft", true, true, {}, {{SHIRT, {u"US"_s}}}, {}, Action::Enter},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        CardJob job = shirt_edit();
        job.design.is_autosaved = test.is_autosaved;
        job.settings.skip_colors_on_edit = job.settings.skip_pricing_on_edit = test.skips;
        job.design.sent = test.sent;
        DesignPlan plan(job);
        plan.record_products(test.checked, test.unchecked);
        EXPECT_EQ(plan.price_action(SHIRT, u"US"_s), test.action);
        EXPECT_EQ(plan.colors_action(SHIRT), test.action);
    }
}

TEST(DesignPlan, EntersTextsOfNewLanguagesDespiteSkipFields) {
    CardJob job = shirt_edit();
    job.template_data =
        TemplateRecord(json::parse(R"({"products": {"STANDARD_TSHIRT": {"enabled": true, "markets": ["US", "DE"]}}})"));
    const int german = language_index(u"de"_s);
    const int french = language_index(u"fr"_s);
    EXPECT_EQ(DesignPlan(job).texts_action(ENGLISH), Action::Enter) << "nothing is skipped";

    job.settings.skip_listing_on_edit = true;
    DesignPlan plan(job);
    plan.record_products({{SHIRT, {u"US"_s}}}, {{SHIRT, {u"DE"_s, u"FR"_s}}});
    EXPECT_EQ(plan.texts_action(ENGLISH), Action::Keep);
    EXPECT_EQ(plan.texts_action(german), Action::Enter);
    EXPECT_EQ(plan.texts_action(french), Action::Keep) << "the template has no country for it";

    DesignPlan plan_without_checks(job);
    EXPECT_EQ(plan_without_checks.language_presence(german), Presence::NotKnown);
    plan_without_checks.record_form(german, true);
    plan_without_checks.record_form(ENGLISH, false);
    EXPECT_EQ(plan_without_checks.texts_action(german), Action::Keep);
    EXPECT_EQ(plan_without_checks.texts_action(ENGLISH), Action::Enter);
}

TEST(DesignPlan, ClearsOnlyTextsThatItSubmitted) {
    const auto text_action = [](const KnownDesign& design, const QString& shown, const QString& typed, Field field) {
        CardJob job = shirt_edit();
        job.design = design;
        job.listings_data.set_text(ENGLISH, field, typed);
        DesignPlan plan(job);
        plan.before.texts = {{u"en"_s, {{"featureBullet1", shown.toStdString()}, {"title", shown.toStdString()}}}};
        return plan.text_action(ENGLISH, field);
    };
    KnownDesign own = shirt_edit().design;
    own.sent.set_text_fingerprint(ENGLISH, Field::Bullet1, fingerprint_of_text(u"Soft"_s));
    SentListing newer = own.sent;
    newer.set_text_fingerprint(ENGLISH, Field::Bullet1, fingerprint_of_text(u"Softer"_s));
    EXPECT_EQ(text_action(own, u"Soft"_s, u"Warm"_s, Field::Bullet1), Action::Enter);
    EXPECT_EQ(text_action(own, u"Soft"_s, {}, Field::Bullet1), Action::Remove);
    EXPECT_EQ(text_action(own, u"By others"_s, {}, Field::Bullet1), Action::Keep);
    EXPECT_EQ(text_action(own.unconfirmed_save(newer, false, {}), u"Softer"_s, {}, Field::Bullet1), Action::Remove)
        << "the newer text may have arrived";
    EXPECT_EQ(text_action(own, u"Soft"_s, {}, Field::Title), Action::Keep);
    EXPECT_EQ(text_action({}, u"Typed last"_s, {}, Field::Bullet1), Action::Remove)
        << "a new design contains no texts by others";
}

TEST(DesignPlan, KeepsPrintIfPictureIsMissing) {
    const QString picture = QDir::homePath() + u"/there.png"_s;
    QImage(10, 10, QImage::Format_Mono).save(picture);
    const auto print_action = [&](bool uses_back, const QString& front, const QString& back, const Boxes& unchecked) {
        CardJob job = shirt_edit();
        job.image_path = front;
        job.secondary_image_path = back;
        DesignPlan plan(job);
        plan.record_products({{HOODIE, {u"US"_s}}}, unchecked);
        ProductSettings shirt;
        shirt.product_id = SHIRT;
        shirt.print_options.print_on_back = true;
        shirt.print_options.use_back_image = uses_back;
        return plan.print_action(shirt);
    };
    EXPECT_EQ(print_action(true, {}, picture, {}), Action::Enter);
    EXPECT_EQ(print_action(true, picture, u"/gone.png"_s, {}), Action::Keep)
        << "the back would get the front's picture";
    EXPECT_EQ(print_action(false, picture, {}, {}), Action::Enter);
    EXPECT_EQ(print_action(false, u"/gone.png"_s, picture, {}), Action::Keep) << "the front would get the back's scale";
    EXPECT_EQ(print_action(true, picture, {}, {{SHIRT, {u"US"_s}}}), Action::Enter)
        << "a new product has no print to keep";
}

TEST(DesignPlan, ListsSubmittedProductsThatTemplateLacks) {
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
    EXPECT_EQ(plan.extra_offers_text(), QString()) << "the page has not been read yet";
    plan.record_products({{SHIRT, {u"US"_s, u"DE"_s}}, {u"TUMBLER"_s, {u"US"_s}}, {u"RAGLAN"_s, {u"US"_s}}},
                         {{HOODIE, {u"FR"_s}}});
    plan.before.editors = {{SHIRT, {.has_back = true, .scale = 40}}};
    EXPECT_EQ(plan.extra_offers_text(),
              u"Standard T-shirt in Germany; Standard T-shirt at a scale of 40%; Tumbler with its pattern; "
              "Standard T-shirt with a print on its back"_s)
        << "this listing did not submit the raglan, and the hoodie is no longer there";
}

TEST(DesignPlan, ListsMarketsThatAppearLate) {
    CardJob job = shirt_edit();
    job.design.sent.add_offer(SHIRT, {u"US"_s, u"JP"_s});
    DesignPlan plan(job);
    plan.record_products({{SHIRT, {u"US"_s, u"FR"_s}}}, {{SHIRT, {u"DE"_s, u"JP"_s, u"UK"_s}}, {HOODIE, {u"US"_s}}});
    plan.record_prices(SHIRT, {{u"US"_s, u"20"_s}, {u"FR"_s, u"25"_s}, {u"DE"_s, u"19.99"_s}, {u"ES"_s, u"18"_s}});
    plan.record_ticked({{SHIRT, {u"US"_s, u"FR"_s, u"DE"_s, u"JP"_s}}, {HOODIE, {u"US"_s}}});
    EXPECT_TRUE(plan.appeared_late(SHIRT, u"DE"_s));
    EXPECT_FALSE(plan.appeared_late(SHIRT, u"FR"_s)) << "it was checked before";
    EXPECT_FALSE(plan.appeared_late(SHIRT, u"ES"_s)) << "the dialog did not show it as unchecked";
    EXPECT_EQ(plan.extra_offers_text(),
              u"Standard T-shirt in Germany (19.99) and Japan; Zip hoodie in the United States"_s);
    plan.record_saved({.markets = {{SHIRT, {u"US"_s}}}, .editors = {{SHIRT, {.prices = {{u"DE"_s, u"19.99"_s}}}}}});
    EXPECT_FALSE(plan.appeared_late(SHIRT, u"DE"_s)) << "its editor has prices for countries that are not checked";
    EXPECT_TRUE(plan.appeared_late(HOODIE, u"US"_s)) << "the saved design may still add it later";

    DesignPlan plan_without_checks(job);
    plan_without_checks.record_products({}, {{SHIRT, {u"US"_s, u"DE"_s}}, {HOODIE, {u"US"_s}}});
    plan_without_checks.record_prices(SHIRT, {{u"US"_s, u"20"_s}, {u"DE"_s, u"19.99"_s}});
    EXPECT_EQ(plan_without_checks.extra_offers_text(), QString()) << "the dialog may never show what is checked";
    plan_without_checks.record_ticked({{HOODIE, {u"US"_s}}});
    EXPECT_EQ(plan_without_checks.extra_offers_text(), u"Zip hoodie in the United States"_s);

    job.design.is_autosaved = true;
    DesignPlan autosaved_plan(job);
    autosaved_plan.record_ticked({{HOODIE, {u"US"_s}}});
    EXPECT_EQ(autosaved_plan.extra_offers_text(), QString()) << "the run removes it";
}
