#include "store/list/status_words.h"

#include "foundation/user_folders.h"
#include "store/list/card.h"
#include "store/records/run_notices.h"
#include "store/records/store_settings.h"
#include "store/templates/template_store.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

const QByteArray SHIRTS = R"({"name": "Shirts", "products": {"STANDARD_TSHIRT": {"enabled": true, "markets": ["US"],
    "colors": ["Black"], "prices": {"DE": 20}, "print_options": {"print_on_back": %1}}}})";

TemplateRecord shirts(bool are_printed_on_back = false) {
    return TemplateRecord(json::parse(QByteArray(SHIRTS).replace("%1", are_printed_on_back ? "true" : "false")));
}

/// A card that was published with a picture, a title and the template "Shirts".
class StatusWords : public testing::Test {
protected:
    StatusWords() {
        templates_.set_terms(prices_, settings_);
        templates_.set(u"shirts"_s, shirts());
        follow_templates();
        send();
    }

    void follow_templates() {
        templates_.refresh();
        card_.follow_templates(templates_.list());
    }
    void send() {
        SentListing sent = card_.listing_to_send();
        sent.front_path = mark_of_name(card_.artwork(ArtworkSide::Front));
        sent.front_file = FILE;
        sent.set_text(ENGLISH, Field::Title, mark_of_text(card_.text(ENGLISH, Field::Title)));
        card_.set_design(KnownDesign::named(u"DESIGN1"_s).saved(sent, u"Publish"_s, {}));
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
    bool tells(const QString& text) const { return status_words::details(card_).contains(text); }

    static constexpr Mark FILE = 7;
    QSettings settings_{user_folders::home() + u"/settings.conf"_s, QSettings::IniFormat};
    UserPrices prices_{user_folders::home() + u"/prices.json"_s};
    TemplateStore templates_{user_folders::home() + u"/templates.json"_s};
    Card card_{u"card_1"_s, record(), settings_, templates_.list()};
};

}  // namespace

TEST_F(StatusWords, ACorrectionIsNamedUntilItIsOnline) {
    card_.set_text(ENGLISH, Field::Title, u"Dog"_s);
    EXPECT_EQ(line(), u"Success (changed since)");
    EXPECT_TRUE(tells(u"Run All leaves it out."_s));
    card_.set_status(CardStatus::Cancelled);
    EXPECT_EQ(line(), u"Cancelled (changed since)");
    card_.set_status(CardStatus::Failed);
    EXPECT_EQ(line(), u"Failed (changed since)");
    EXPECT_TRUE(tells(u"Run All does, too."_s));
    card_.set_status(CardStatus::Unproven);
    EXPECT_TRUE(tells(u"Run All leaves it out."_s));

    card_.show_progress(50, u"Uploading..."_s);
    EXPECT_EQ(line(), u"Uploading...");
    const Card next_start(u"card_1"_s, CardRecord::from_json(card_.record_to_store().to_json()), settings_,
                          templates_.list());
    EXPECT_EQ(status_words::line(next_start), u"Changed since");
}

TEST_F(StatusWords, ItsLastSaveIsNamedAlsoWhereNobodyKnowsTheAddress) {
    card_.set_design(KnownDesign().saved(card_.listing_to_send(), u"Publish"_s, {}));
    EXPECT_TRUE(tells(u"Published, "_s));
    card_.set_design(KnownDesign().saved(card_.listing_to_send(), u"Save Draft"_s, {}));
    EXPECT_TRUE(tells(u"Saved as a draft, "_s));
}

TEST_F(StatusWords, WhatIsOfferedBesideTheTemplateIsNamed) {
    const SentListing sent =
        SentListing::from_json({{"still_offered", "Standard T-shirt in Germany (19.99)"}});  // as stored files have it
    card_.set_design(card_.design().saved(SentListing::from_json(sent.to_json()), u"Publish"_s, {}));
    EXPECT_TRUE(line().endsWith(u" · Also offered"_s)) << line().toStdString();
    EXPECT_TRUE(tells(u"Also offered: Standard T-shirt in Germany (19.99). The template didn't have that"_s));
}

TEST_F(StatusWords, TextsThatSkipFieldsHoldsBackNameTheSwitch) {
    const QString name = u"Skip Fields: Listing"_s;
    SKIP_UPLOAD_LISTING.write(settings_, true);
    card_.set_text(ENGLISH, Field::Title, u"Dog"_s);
    EXPECT_TRUE(tells(name));
    KnownDesign early = card_.design();
    early.is_early = true;
    card_.set_design(early);
    EXPECT_FALSE(tells(name)) << "it gets all texts";
    card_.set_text(ENGLISH, Field::Title, u"Cat"_s);
    EXPECT_FALSE(tells(name));
}

TEST_F(StatusWords, ANewFrontPictureIsSentOnlyWhereItIsPrintedAgain) {
    card_.set_front_file(FILE + 1);
    EXPECT_TRUE(tells(FRONT_STAYS)) << "the file holds another picture";
    card_.set_artwork(ArtworkSide::Front, u"/moved/cat.png"_s);
    EXPECT_TRUE(tells(FRONT_STAYS));
    EXPECT_EQ(line(), u"Success") << "no run sends it";
    card_.set_front_file(FILE);
    EXPECT_FALSE(tells(FRONT_STAYS)) << "it is the same picture";

    card_.set_artwork(ArtworkSide::Front, u"/art/dog.png"_s);
    card_.set_text(ENGLISH, Field::Bullet1, u"Soft"_s);
    EXPECT_EQ(line(), u"Success (changed since)") << "the text can be sent";
    send();
    templates_.set(u"shirts"_s, shirts(true));
    follow_templates();
    card_.set_artwork(ArtworkSide::Front, u"/art/fox.png"_s);
    EXPECT_FALSE(tells(FRONT_STAYS));
    EXPECT_TRUE(line().startsWith(u"Success (changed since)"_s));
}

TEST_F(StatusWords, ATemplateThatSaysSomethingElseIsNamed) {
    EXPECT_EQ(line(), u"Success");
    prices_.set(u"STANDARD_TSHIRT", PriceType::default_, u"US"_s, 25);
    follow_templates();
    EXPECT_EQ(line(), u"Success · Template changed") << "it leaves its price to the user's own";
    EXPECT_TRUE(tells(u"The template \"Shirts\" has changed since."_s));

    SKIP_UPLOAD_PRICING.write(settings_, true);
    follow_templates();
    EXPECT_EQ(line(), u"Success") << "an edit would not send it";
    templates_.set(u"shirts"_s, shirts(true));
    follow_templates();
    EXPECT_EQ(line(), u"Success · Template changed");
    card_.choose_template(CUSTOM_SETTINGS_ID);
    EXPECT_EQ(line(), u"Success (changed since)") << "it is no longer the card's";
}
