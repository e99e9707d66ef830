/*
 * Checks the status line and the details of a card whose content has been uploaded. The fixture
 * marks the present content as sent, and each test then changes the card, its design, the template
 * or a setting and reads the words again. Whether something counts as changed follows from
 * comparing the card with the SentListing kept in its design, limited to what an edit would really
 * send. A changed template or default price has to reach the card through refresh_templates()
 * before the words are read.
 */
#include "store/list/status_words.h"

#include "foundation/user_folders.h"
#include "store/list/card.h"
#include "store/records/run_notices.h"
#include "store/records/store_settings.h"
#include "store/templates/template_store.h"
#include "support/sent.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// The shirt is sold in the US, but its only price is for Germany, so the US price comes from the
// user's default prices. The placeholder %1 is filled in by shirts().
const QByteArray SHIRTS = R"({"name": "Shirts", "products": {"STANDARD_TSHIRT": {"enabled": true, "markets": ["US"],
    "colors": ["Black"], "prices": {"DE": 20}, "print_options": {"print_on_back": %1}}}})";

TemplateRecord shirts(bool are_printed_on_back = false) {
    return TemplateRecord(json::parse(QByteArray(SHIRTS).replace("%1", are_printed_on_back ? "true" : "false")));
}

/// Fixture with a published card that has a picture, a title and the template "Shirts".
class StatusWords : public testing::Test {
protected:
    StatusWords() {
        // The options come first, because the default prices and the skip settings affect how a
        // refreshed template compares with the uploaded one. send() comes last, as it records the
        // card with its template.
        templates_.set_upload_options(prices_, settings_);
        templates_.set(u"shirts"_s, shirts());
        refresh_templates();
        send();
    }

    void refresh_templates() {
        templates_.refresh();
        card_.set_templates(templates_.list());
    }
    void send() {
        SentListing sent = content_to_send(card_);
        // The picture gets its fingerprints by hand, one from its name and FILE for its content.
        // Tests can then present the same picture as FILE and another one as FILE + 1 without
        // having image files.
        sent.front_path = fingerprint_of_name(card_.artwork(ArtworkSide::Front));
        sent.front_file = FILE;
        sent.set_text_fingerprint(ENGLISH, Field::Title, fingerprint_of_text(card_.text(ENGLISH, Field::Title)));
        card_.set_design(KnownDesign::entered_by_user(u"DESIGN1"_s).saved(sent, u"Publish"_s, {}));
        card_.set_status(CardStatus::Success);
    }
    static CardRecord record() {
        CardRecord record;
        record.image_path = u"/art/cat.png"_s;
        record.template_id = u"shirts"_s;
        record.texts.set_text(ENGLISH, Field::Title, u"Cat"_s);
        return record;
    }
    QString line() const { return status_words::line(card_); }
    bool has_detail(const QString& text) const { return status_words::details(card_).contains(text); }

    static constexpr Fingerprint FILE = 7;
    QSettings settings_{user_folders::home() + u"/settings.conf"_s, QSettings::IniFormat};
    UserPrices prices_{user_folders::home() + u"/prices.json"_s};
    TemplateStore templates_{user_folders::home() + u"/templates.json"_s};
    // Declared last because it is built from settings_ and templates_, and members are created in
    // the order of declaration. The constructor body adds "Shirts" only afterwards, so it has to
    // hand the list to the card again.
    Card card_{u"card_1"_s, record(), settings_, templates_.list()};
};

}  // namespace

TEST_F(StatusWords, ShowsChangesUntilTheyAreUploaded) {
    card_.set_text(ENGLISH, Field::Title, u"Dog"_s);
    EXPECT_EQ(line(), u"Success (changed since)");
    EXPECT_TRUE(has_detail(u"Run All skips this listing."_s));
    card_.set_status(CardStatus::Cancelled);
    EXPECT_EQ(line(), u"Cancelled (changed since)");
    card_.set_status(CardStatus::Failed);
    EXPECT_EQ(line(), u"Failed (changed since)");
    // Run All takes failed listings again but skips successful and unconfirmed ones, even if they
    // have changed.
    EXPECT_TRUE(has_detail(u"So does Run All."_s));
    card_.set_status(CardStatus::Unconfirmed);
    EXPECT_TRUE(has_detail(u"Run All skips this listing."_s));

    card_.show_progress(50, u"Uploading..."_s);
    EXPECT_EQ(line(), u"Uploading...");
    // The record passes through JSON, as it does in the store. The restored card no longer shows
    // how the last run ended, but it still knows of the change, so the sent fingerprints must be
    // part of the record.
    const Card next_start(u"card_1"_s, CardRecord::from_json(card_.record_to_store().to_json()), settings_,
                          templates_.list());
    EXPECT_EQ(status_words::line(next_start), u"Changed since upload");
}

TEST_F(StatusWords, ShowsLastSaveWithoutEditUrl) {
    // A new KnownDesign has no edit URL, so the recorded action alone has to tell a published
    // listing from a draft.
    card_.set_design(KnownDesign().saved(content_to_send(card_), u"Publish"_s, {}));
    EXPECT_TRUE(has_detail(u"Published, "_s));
    card_.set_design(KnownDesign().saved(content_to_send(card_), u"Save Draft"_s, {}));
    EXPECT_TRUE(has_detail(u"Saved as a draft, "_s));
}

TEST_F(StatusWords, AsksForDesignIdUntilItIsEntered) {
    card_.set_design(KnownDesign().unconfirmed_save({}, true, {}));
    card_.set_status(CardStatus::Unconfirmed);
    EXPECT_TRUE(has_detail(ENTER_DESIGN_ID));
    // Entering the ID is enough to end the request. The test does not set another status.
    card_.apply_design_id(u"DESIGN2"_s);
    EXPECT_FALSE(has_detail(ENTER_DESIGN_ID));
}

TEST_F(StatusWords, GivesNoAdviceWhileListingRunsAgain) {
    card_.set_design(KnownDesign().unconfirmed_save(content_to_send(card_), true, {}));
    card_.set_status(CardStatus::Queued);
    EXPECT_EQ(status_words::details(card_), u"");
    card_.show_progress(50, u"Uploading..."_s);
    EXPECT_EQ(status_words::details(card_), u"");
    card_.set_status(CardStatus::Cancelled);
    // Cancelling the new run does not settle whether the earlier save arrived, so both hints
    // return. The whole text is compared, so nothing else may appear and the order counts.
    EXPECT_EQ(status_words::details(card_), MAYBE_SUBMITTED + u'\n' + ENTER_DESIGN_ID);
}

TEST_F(StatusWords, ShowsProductsOutsideTemplate) {
    const SentListing sent =
        SentListing::from_json({{"still_offered", "Standard T-shirt in Germany (19.99)"}});  // as in stored records
    // Apart from the products still online, this sent listing is empty. Writing and reading it
    // once more makes the test fail if that text gets lost in the store.
    card_.set_design(card_.design().saved(SentListing::from_json(sent.to_json()), u"Publish"_s, {}));
    EXPECT_TRUE(line().endsWith(u" · More online than in the template"_s)) << line().toStdString();
    EXPECT_TRUE(
        has_detail(u"More online than in the template: Standard T-shirt in Germany (19.99). None of this was in the "
                   u"template at the last "
                   "upload."_s));
}

TEST_F(StatusWords, NamesSettingThatSkipsTexts) {
    const QString name = u"Skip Fields During Upload"_s;
    SKIP_UPLOAD_LISTING.write(settings_, true);
    // With the setting on, an edit would leave out the new title, so the details must name the
    // setting responsible.
    card_.set_text(ENGLISH, Field::Title, u"Dog"_s);
    EXPECT_TRUE(has_detail(name));
    KnownDesign autosaved = card_.design();
    autosaved.is_autosaved = true;
    card_.set_design(autosaved);
    EXPECT_FALSE(has_detail(name)) << "an autosaved draft gets all texts";
    card_.set_text(ENGLISH, Field::Title, u"Cat"_s);
    EXPECT_FALSE(has_detail(name));
}

TEST_F(StatusWords, ShowsFrontPictureThatEditsDoNotReplace) {
    // The path is still the uploaded one, but the content is now 8 instead of 7, as if the file
    // had been overwritten.
    card_.set_front_fingerprint(FILE + 1);
    EXPECT_TRUE(has_detail(FRONT_NOT_REPLACED)) << "the file holds another picture";
    card_.set_artwork(ArtworkSide::Front, u"/moved/cat.png"_s);
    EXPECT_TRUE(has_detail(FRONT_NOT_REPLACED));
    EXPECT_EQ(line(), u"Success") << "edits do not replace the picture";
    // Content counts more than the path: the card still points to /moved/cat.png, but its
    // fingerprint is 7 again, as sent.
    card_.set_front_fingerprint(FILE);
    EXPECT_FALSE(has_detail(FRONT_NOT_REPLACED)) << "it is the same picture";

    card_.set_artwork(ArtworkSide::Front, u"/art/dog.png"_s);
    card_.set_text(ENGLISH, Field::Bullet1, u"Soft"_s);
    EXPECT_EQ(line(), u"Success (changed since)") << "the text can be sent";
    send();
    // Once the shirt is printed on the back, an edit does upload the front picture. The new
    // picture then counts as a change, and the hint disappears.
    templates_.set(u"shirts"_s, shirts(true));
    refresh_templates();
    card_.set_artwork(ArtworkSide::Front, u"/art/fox.png"_s);
    EXPECT_FALSE(has_detail(FRONT_NOT_REPLACED));
    EXPECT_TRUE(line().startsWith(u"Success (changed since)"_s));
    send();
    card_.set_front_fingerprint(FILE + 1);
    EXPECT_FALSE(has_detail(FRONT_NOT_REPLACED)) << "edits upload the overwritten file again";
    Json with_hoodie = shirts(true).json();
    // The hoodie copies the shirt without a back print. One such product is enough to bring the
    // hint back, although the shirt itself would get the new picture.
    with_hoodie["products"]["HOODIE"] = shirts().json()["products"]["STANDARD_TSHIRT"];
    templates_.set(u"shirts"_s, TemplateRecord(with_hoodie));
    refresh_templates();
    EXPECT_TRUE(has_detail(FRONT_NOT_REPLACED)) << "the hoodie keeps the old picture";
}

TEST_F(StatusWords, ShowsTemplateChangesThatEditsUpload) {
    EXPECT_EQ(line(), u"Success");
    prices_.set(u"STANDARD_TSHIRT", PriceType::default_, u"US"_s, 25);
    refresh_templates();
    EXPECT_EQ(line(), u"Success · Template changed") << "the template uses the user's default prices";
    EXPECT_TRUE(has_detail(u"The template \"Shirts\" has changed since the last upload."_s));

    SKIP_UPLOAD_PRICING.write(settings_, true);
    refresh_templates();
    EXPECT_EQ(line(), u"Success") << "an edit would not send it";
    // The back print is not a price, so the setting that skips pricing does not hide this change.
    templates_.set(u"shirts"_s, shirts(true));
    refresh_templates();
    EXPECT_EQ(line(), u"Success · Template changed");
    card_.choose_template(CUSTOM_SETTINGS_ID);
    EXPECT_EQ(line(), u"Success (changed since)") << "the card has another template now";
}
