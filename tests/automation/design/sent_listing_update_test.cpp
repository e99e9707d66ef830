/*
 * These tests check what expected_listing() records about a design once it has been submitted,
 * given the card's job, its plan and the data on the marketplace's page. ShirtRun holds that data:
 * a test changes its job or page and calls submit(), which derives the record anew each time.
 * edit() stores such a record in the copied job, so the next submit() has to merge old values with
 * new ones. The record's fingerprints decide later which texts still differ from the card.
 */
#include "automation/design/sent_listing_update.h"

#include "automation/design/card_job.h"
#include "automation/design/design_plan.h"
#include "automation/design/entered_listing.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// "18.99" occurs once in this text, so a test can change just the German price by replacing it.
const QByteArray SHIRTS = R"({"products": {"STANDARD_TSHIRT": {"enabled": true, "markets": ["US", "DE"],
    "colors": ["Black"], "prices": {"US": 19.99, "DE": 18.99}}}})";

EnteredProduct entered(const QString& id, const QStringList& markets) {
    EnteredProduct product;
    product.settings.product_id = id;
    product.settings.markets = markets;
    return product;
}

/// Data of a run that has entered a T-shirt design on the marketplace's page and is about to submit it.
struct ShirtRun {
    // Page and card differ on purpose: the card's bullet is "Soft and warm", but the page holds
    // "Soft and". A record built from the card instead of the page would therefore have a
    // different fingerprint.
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
    // The plan is built from the job at each call, so changes to the job's template or settings
    // take effect with the next call.
    SentListing submit(const EnteredTexts& old_texts = {}) const {
        return expected_listing(job, DesignPlan(job), page, old_texts);
    }

    /// Returns a second run, which edits the design that this run has submitted.
    ShirtRun edit() const {
        // The copy keeps the page data of the first run too. A test has to replace products and
        // texts that its edit should not find there.
        ShirtRun run = *this;
        run.job.design.sent = submit();
        run.job.design.edit_url = u"https://divav.amazon.com/designs/A1/edit"_s;
        return run;
    }

    CardJob job;
    EnteredListing page;
};

}  // namespace

TEST(SentListingUpdate, StoresNewDesignAsPageAcceptedIt) {
    ShirtRun run;
    // The job has no edit address here, so the run creates a new design. The hoodie must vanish
    // from the offers, whereas an edit would keep it.
    run.job.design.sent.add_offer(u"HOODIE"_s, {u"US"_s});  // submitted with an earlier design of the card
    const SentListing sent = run.submit();
    EXPECT_EQ(sent.front_path, fingerprint_of_name(u"/art/cat.png"_s));
    EXPECT_EQ(sent.front_file, Fingerprint{7});
    EXPECT_EQ(sent.text_fingerprint(ENGLISH, Field::Title), fingerprint_of_text(u"Cat"_s));
    EXPECT_EQ(sent.text_fingerprint(ENGLISH, Field::Bullet1), fingerprint_of_text(u"Soft and"_s))
        << "the page has shortened the text";
    // An empty text on the page is recorded as fingerprint 0, which also stands for a bullet that
    // an edit has emptied.
    EXPECT_EQ(sent.text_fingerprint(ENGLISH, Field::Description), Fingerprint{0});
    EXPECT_EQ(sent.template_fingerprints, TemplateFingerprints(*run.job.template_data));
    EXPECT_EQ(sent.offers.keys(), QStringList{u"STANDARD_TSHIRT"_s});
}

TEST(SentListingUpdate, EditKeepsValuesThatItDidNotEnter) {
    ShirtRun edit = ShirtRun().edit();
    const SentListing before = edit.job.design.sent;
    // The new picture isn't entered as front artwork below, so its path must not replace the
    // recorded one.
    edit.job.image_path = u"/art/dog.png"_s;
    // The new template differs in products, colors and prices. As only pricing is skipped, the
    // price fingerprints stay as they were while the other two follow the template.
    edit.job.settings.skip_pricing_on_edit = true;
    edit.job.template_data = TemplateRecord(json::parse(
        R"({"products": {"HOODIE": {"enabled": true, "markets": ["FR"], "colors": ["Navy"], "prices": {"FR": 30}}}})"));
    edit.page.products.products = {entered(u"HOODIE"_s, {u"FR"_s})};
    // The artwork on the back is the product's own back image, which says nothing about the front.
    // That is why front_path stays and only back_prints gains the hoodie.
    edit.page.products.products[0].artwork.is_on_back = true;
    edit.page.products.products[0].settings.print_options.use_back_image = true;
    // The title on the page is neither the card's text nor a shortened form of it, so the
    // fingerprint from before is kept. The bullet is empty on the page and is recorded as such.
    edit.page.texts = {{u"en"_s, {{"title", "Written by others"}, {"featureBullet1", ""}}}};

    SentListing after = edit.submit();
    EXPECT_EQ(after.front_path, before.front_path);
    EXPECT_EQ(after.template_fingerprints.prices, before.template_fingerprints.prices);
    EXPECT_NE(after.template_fingerprints.colors, before.template_fingerprints.colors);
    EXPECT_NE(after.template_fingerprints.products, before.template_fingerprints.products);
    EXPECT_EQ(after.text_fingerprint(ENGLISH, Field::Title), before.text_fingerprint(ENGLISH, Field::Title));
    EXPECT_EQ(after.text_fingerprint(ENGLISH, Field::Bullet1), Fingerprint{0});
    EXPECT_EQ(after.offers.keys(), QStringList({u"STANDARD_TSHIRT"_s, u"HOODIE"_s})) << "an edit removes no products";
    EXPECT_EQ(after.back_prints, QStringList{u"HOODIE"_s});

    // is_on_back is still true from above. Without a separate back image, it is the front picture
    // that was uploaded there, so its path now counts as sent.
    edit.page.products.products[0].settings.print_options.use_back_image = false;
    EXPECT_EQ(edit.submit().front_path, fingerprint_of_name(u"/art/dog.png"_s))
        << "the front artwork is now on the back of all products";
}

/// Turning off a pattern doesn't remove it from the saved design until the front artwork is replaced, too.
TEST(SentListingUpdate, KeepsPatternUntilFrontIsReplaced) {
    const QString shirt = u"STANDARD_TSHIRT"_s;
    ShirtRun run;
    run.page.products.products[0].settings.print_options.pattern_enabled = true;
    ShirtRun edit = run.edit();
    // This is a reference into the run's page, so the changes below affect the following calls of
    // submit().
    EnteredProduct& product = edit.page.products.products[0];
    // Assigning all options at once also resets pattern_enabled. The new scale is recorded right
    // away, but the artwork remains a pattern as long as is_on_front is false.
    product.settings.print_options = {.scale = 50};
    EXPECT_EQ(edit.submit().prints.value(shirt).artwork, SentPrint::Pattern);
    EXPECT_EQ(edit.submit().prints.value(shirt).scale, 50);
    product.artwork.is_on_front = true;
    EXPECT_EQ(edit.submit().prints.value(shirt).artwork, SentPrint::Plain);
}

TEST(SentListingUpdate, RecordsSkippedFieldsIfPageShowsTemplateValues) {
    ShirtRun edit = ShirtRun().edit();
    const TemplateFingerprints before = edit.job.design.sent.template_fingerprints;
    // Both groups of values are skipped, so the record may only follow the template if the page
    // already shows the same values. The colors haven't changed; the price for DE went from 18.99
    // to 17.99, so has_template_prices decides the result.
    edit.job.settings.skip_pricing_on_edit = edit.job.settings.skip_colors_on_edit = true;
    edit.job.template_data = TemplateRecord(json::parse(QByteArray(SHIRTS).replace("18.99", "17.99")));
    EnteredProduct& shirt = edit.page.products.products[0];
    shirt.has_template_colors = true;
    EXPECT_EQ(edit.submit().template_fingerprints, before) << "the old price is online";
    shirt.has_template_prices = true;
    EXPECT_EQ(edit.submit().template_fingerprints, TemplateFingerprints(*edit.job.template_data));
}

/// If the page accepts only some of the texts, the others still count as changed since the last upload.
TEST(SentListingUpdate, KeepsTextsPendingThatPageDidNotAccept) {
    constexpr int GERMAN = 1;
    ShirtRun first;
    first.job.listings_data.set_text(GERMAN, Field::Title, u"Katze"_s);
    first.page.texts.set(u"de"_s, {{"title", "Katze"}});
    // Compares the card as it is now with the card as recorded at submission, and returns the
    // languages whose texts would have to be sent again.
    const auto unsent = [](const ShirtRun& run, const SentListing& sent) {
        const CardFingerprints now(run.job.listings_data, run.job.template_id, run.job.image_path, {});
        return now.languages_that_differ(sent.card_when_sent);
    };
    EXPECT_EQ(unsent(first, first.submit()), QList<int>());

    ShirtRun edit = first.edit();
    edit.job.listings_data.set_text(ENGLISH, Field::Title, u"Dog"_s);
    edit.job.listings_data.set_text(GERMAN, Field::Title, u"Hund"_s);
    const EnteredTexts english{{u"en"_s, {{"title", "Dog"}, {"featureBullet1", "Soft and"}}}};
    // The page has no German entry at all, so "Hund" can't have been sent and German stays
    // pending, although the submission itself succeeded.
    edit.page.texts = english;
    EXPECT_EQ(unsent(edit, edit.submit()), QList<int>{GERMAN}) << "the template no longer has a German country";
    edit.page.is_translated = true;
    EXPECT_EQ(unsent(edit, edit.submit()), QList<int>()) << "the marketplace translates the text";

    edit.page.is_translated = false;
    edit.page.texts.set(u"de"_s, {{"title", "Hund"}});
    EXPECT_EQ(unsent(edit, edit.submit()), QList<int>());
    // Page and card are the same as in the line before. Only the argument differs: an English
    // title listed in old_texts counts as not accepted, even though the page data contain the new
    // one.
    EXPECT_EQ(unsent(edit, edit.submit({{u"en"_s, {{"title", "Dog"}}}})), QList<int>{ENGLISH})
        << "the check has found the old text";
    // Here the language is present, but with the previous title "Katze" instead of "Hund". An
    // entry for a language isn't enough; its text must match the card.
    edit.page.texts.set(u"de"_s, {{"title", "Katze"}});
    EXPECT_EQ(unsent(edit, edit.submit()), QList<int>{GERMAN}) << "the page has kept the old text";
}
