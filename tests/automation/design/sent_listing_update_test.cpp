#include "automation/design/sent_listing_update.h"

#include "automation/design/card_job.h"
#include "automation/design/design_plan.h"
#include "automation/design/entered_listing.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

const QByteArray SHIRTS = R"({"products": {"STANDARD_TSHIRT": {"enabled": true, "markets": ["US", "DE"],
    "colors": ["Black"], "prices": {"US": 19.99, "DE": 18.99}}}})";

EnteredProduct entered(const QString& id, const QStringList& markets) {
    EnteredProduct product;
    product.settings.product_id = id;
    product.settings.markets = markets;
    return product;
}

/// A run of a shirt, new or as an edit, that came to its last click.
struct ShirtRun {
    ShirtRun() {
        job.image_path = u"/art/cat.png"_s;
        job.template_id = u"shirts"_s;
        job.template_data = TemplateRecord(json::parse(SHIRTS));
        job.listings_data.set_text(ENGLISH, Field::Title, u"Cat"_s);
        job.listings_data.set_text(ENGLISH, Field::Bullet1, u"Soft and warm"_s);
        page.artwork = 7;
        page.products.products = {entered(u"STANDARD_TSHIRT"_s, {u"US"_s, u"DE"_s})};
        page.texts = {{u"en"_s, {{"title", "Cat"}, {"featureBullet1", "Soft and"}, {"description", ""}}}};
    }
    SentListing end(const EnteredTexts& old_texts = {}) const {
        return after_submission(job, DesignPlan(job), page, old_texts);
    }

    /// The same listing once more, after its first run.
    ShirtRun edit() const {
        ShirtRun run = *this;
        run.job.design.sent = end();
        run.job.design.edit_url = u"https://divav.amazon.com/designs/A1/edit"_s;
        return run;
    }

    CardJob job;
    EnteredListing page;
};

}  // namespace

TEST(SentListingUpdate, ANewDesignIsAsThePageHasTakenIt) {
    ShirtRun run;
    run.job.design.sent.add_offer(u"HOODIE"_s, {u"US"_s});  // by an earlier design of the card
    const SentListing sent = run.end();
    EXPECT_EQ(sent.front_path, mark_of_name(u"/art/cat.png"_s));
    EXPECT_EQ(sent.front_file, Mark{7});
    EXPECT_EQ(sent.text(ENGLISH, Field::Title), mark_of_text(u"Cat"_s));
    EXPECT_EQ(sent.text(ENGLISH, Field::Bullet1), mark_of_text(u"Soft and"_s)) << "the page has shortened it";
    EXPECT_EQ(sent.text(ENGLISH, Field::Description), Mark{0});
    EXPECT_EQ(sent.template_marks, TemplateMarks(*run.job.template_data));
    EXPECT_EQ(sent.offers.keys(), QStringList{u"STANDARD_TSHIRT"_s});
}

TEST(SentListingUpdate, AnEditKeepsWhatItHasLeftAlone) {
    ShirtRun edit = ShirtRun().edit();
    const SentListing before = edit.job.design.sent;
    edit.job.image_path = u"/art/dog.png"_s;
    edit.job.settings.skip_pricing_on_edit = true;
    edit.job.template_data = TemplateRecord(json::parse(
        R"({"products": {"HOODIE": {"enabled": true, "markets": ["FR"], "colors": ["Navy"], "prices": {"FR": 30}}}})"));
    edit.page.products.products = {entered(u"HOODIE"_s, {u"FR"_s})};
    edit.page.products.products[0].artwork.is_on_back = true;
    edit.page.products.products[0].settings.print_options.use_back_image = true;
    edit.page.texts = {{u"en"_s, {{"title", "What somebody else typed"}, {"featureBullet1", ""}}}};

    SentListing after = edit.end();
    EXPECT_EQ(after.front_path, before.front_path);
    EXPECT_EQ(after.template_marks.prices, before.template_marks.prices);
    EXPECT_NE(after.template_marks.colors, before.template_marks.colors);
    EXPECT_NE(after.template_marks.products, before.template_marks.products);
    EXPECT_EQ(after.text(ENGLISH, Field::Title), before.text(ENGLISH, Field::Title));
    EXPECT_EQ(after.text(ENGLISH, Field::Bullet1), Mark{0});
    EXPECT_EQ(after.offers.keys(), QStringList({u"STANDARD_TSHIRT"_s, u"HOODIE"_s})) << "an edit takes nothing away";
    EXPECT_EQ(after.back_prints, QStringList{u"HOODIE"_s});

    edit.page.products.products[0].settings.print_options.use_back_image = false;
    EXPECT_EQ(edit.end().front_path, mark_of_name(u"/art/dog.png"_s)) << "it moves to the back of all products";
}

/// "Also offered" names it for as long as it is there.
TEST(SentListingUpdate, APatternStaysUntilTheFrontIsPrintedAnew) {
    const QString shirt = u"STANDARD_TSHIRT"_s;
    ShirtRun run;
    run.page.products.products[0].settings.print_options.pattern_enabled = true;
    ShirtRun edit = run.edit();
    EnteredProduct& product = edit.page.products.products[0];
    product.settings.print_options = {.scale = 50};
    EXPECT_EQ(edit.end().prints.value(shirt).artwork, SentPrint::Pattern);
    EXPECT_EQ(edit.end().prints.value(shirt).scale, 50);
    product.artwork.is_on_front = true;
    EXPECT_EQ(edit.end().prints.value(shirt).artwork, SentPrint::Plain);
}

TEST(SentListingUpdate, WhatSkipFieldsLeftAloneMayBeAsTheTemplateSaysAllTheSame) {
    ShirtRun edit = ShirtRun().edit();
    const TemplateMarks before = edit.job.design.sent.template_marks;
    edit.job.settings.skip_pricing_on_edit = edit.job.settings.skip_colors_on_edit = true;
    edit.job.template_data = TemplateRecord(json::parse(QByteArray(SHIRTS).replace("18.99", "17.99")));
    EnteredProduct& shirt = edit.page.products.products[0];
    shirt.has_template_colors = true;
    EXPECT_EQ(edit.end().template_marks, before) << "the old price is online";
    shirt.has_template_prices = true;
    EXPECT_EQ(edit.end().template_marks, TemplateMarks(*edit.job.template_data));
}

/// "Changed since" stays for a text that has not gone online, though the rest has.
TEST(SentListingUpdate, ATextThatStaysAsItWasIsStillToBeSent) {
    constexpr int GERMAN = 1;
    ShirtRun first;
    first.job.listings_data.set_text(GERMAN, Field::Title, u"Katze"_s);
    first.page.texts.set(u"de"_s, {{"title", "Katze"}});
    const auto unsent = [](const ShirtRun& run, const SentListing& sent) {
        const CardMarks now(run.job.listings_data, run.job.template_id, run.job.image_path, {});
        return now.languages_that_differ(sent.typed);
    };
    EXPECT_EQ(unsent(first, first.end()), QList<int>());

    ShirtRun edit = first.edit();
    edit.job.listings_data.set_text(ENGLISH, Field::Title, u"Dog"_s);
    edit.job.listings_data.set_text(GERMAN, Field::Title, u"Hund"_s);
    const EnteredTexts english{{u"en"_s, {{"title", "Dog"}, {"featureBullet1", "Soft and"}}}};
    edit.page.texts = english;
    EXPECT_EQ(unsent(edit, edit.end()), QList<int>{GERMAN}) << "the template has no German country any more";
    edit.page.is_translated = true;
    EXPECT_EQ(unsent(edit, edit.end()), QList<int>()) << "the marketplace writes it";

    edit.page.is_translated = false;
    edit.page.texts.set(u"de"_s, {{"title", "Hund"}});
    EXPECT_EQ(unsent(edit, edit.end()), QList<int>());
    EXPECT_EQ(unsent(edit, edit.end({{u"en"_s, {{"title", "Dog"}}}})), QList<int>{ENGLISH})
        << "a look finds the old one";
    edit.page.texts.set(u"de"_s, {{"title", "Katze"}});
    EXPECT_EQ(unsent(edit, edit.end()), QList<int>{GERMAN}) << "the page has kept it";
}
