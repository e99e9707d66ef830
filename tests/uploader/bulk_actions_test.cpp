/*
 * Checks the actions that change several listings at once, the filter that matches cards by status
 * and text, and the footer. The fixture fills a deck with three cards that have English and German
 * titles; tests select cards by index, call BulkActions directly and read the results from the
 * cards. Feedback is observed in three ways: dialogs recorded by FakeUser, tooltips, and the undo
 * text that CardHistory emits. The footer test uses only the fixture's settings.
 */
#include "uploader/bulk_actions.h"
#include "automation/run/automation_settings.h"
#include "foundation/app_paths.h"
#include "store/list/card_history.h"
#include "store/list/card_saver.h"
#include "support/fake_user.h"
#include "uploader/card_filter.h"
#include "uploader/uploader_footer.h"

#include <gtest/gtest.h>

#include <QProgressBar>
#include <QPushButton>
#include <QSettings>
#include <QToolTip>

using namespace Qt::StringLiterals;

namespace {

class BulkActionsTest : public testing::Test {
protected:
    BulkActionsTest() {
        AppPaths::init_dirs();
        for (const QString& title : {u"Dog"_s, u"CAT"_s, u"Äpfel"_s}) {
            CardRecord record;
            record.texts.set_text(ENGLISH, Field::Title, title);
            record.texts.set_text(GERMAN, Field::Title, u"deutsch "_s + title);
            deck.add_new_cards(-1, {record});
        }
    }
    Card& card(int index) const { return *deck.cards().at(index); }
    // Sets the exact selection: cards whose index isn't listed are deselected, so a test needn't
    // clear its earlier choice.
    void select(const QList<int>& indexes) const {
        for (int i = 0; i < deck.cards().size(); ++i) card(i).set_selected(indexes.contains(i));
    }
    // Returns a null string if no dialog was shown, because value(0) then yields a default entry.
    // The records are cleared so that the next check sees only newer dialogs.
    QString take_dialog_title() {
        const QString title = user.dialogs.value(0).title;
        user.dialogs.clear();
        return title;
    }

    static constexpr int GERMAN = 1;
    FakeUser user;
    QSettings settings{AppPaths::APP_SETTINGS(), QSettings::IniFormat};
    CardSaver saver{AppPaths::DB_FILE(), settings};
    CardDeck deck{settings, saver};
    QWidget page;
    CardHistory history{deck};
    BulkActions actions{deck, history, &page};
};

}  // namespace

TEST_F(BulkActionsTest, CopiesTextsInSelectedCardsOnly) {
    actions.copy_listing_to_selected_cards(ENGLISH, Card::ALL_OTHER_LANGUAGES);
    EXPECT_EQ(take_dialog_title(), u"No Listings Selected"_s);
    // The English brand is empty, so copying must erase this one.
    card(1).set_text(GERMAN, Field::Brand, u"old"_s);
    select({1, 2});
    actions.copy_listing_to_selected_cards(ENGLISH, GERMAN);
    EXPECT_EQ(card(1).text(GERMAN, Field::Title), u"CAT"_s);
    EXPECT_EQ(card(1).text(GERMAN, Field::Brand), QString()) << "empty texts are copied, too";
    EXPECT_EQ(card(1).text(2, Field::Title), QString());
    // By now the German title of card 2 is "Äpfel", copied from English above. Without that step,
    // language 5 would get "deutsch Äpfel".
    actions.copy_listing_to_selected_cards(GERMAN, Card::ALL_OTHER_LANGUAGES);
    EXPECT_EQ(card(2).text(5, Field::Title), u"Äpfel"_s);
    EXPECT_EQ(card(0).text(GERMAN, Field::Title), u"deutsch Dog"_s);
}

TEST_F(BulkActionsTest, SkipsCardsWithoutTextInSourceLanguage) {
    QString line;
    QObject::connect(&history, &CardHistory::undo_available, &page, [&](const QString& text) { line = text; });
    constexpr int FRENCH = 2;
    card(0).set_text(FRENCH, Field::Title, u"Chien"_s);
    select({0, 1, 2});
    actions.copy_listing_to_selected_cards(FRENCH, ENGLISH);
    EXPECT_EQ(card(0).text(ENGLISH, Field::Title), u"Chien"_s);
    EXPECT_EQ(card(1).text(ENGLISH, Field::Title), u"CAT"_s);
    // The message numbers listings from 1, so card 0 is #1. The other two selected cards are the
    // ones skipped.
    EXPECT_EQ(line, u"English texts replaced in listing #1. 2 were skipped because they have no French text."_s);
    // Neither of these cards has French text, so the English titles must stay, and the reason is
    // given in a tooltip.
    select({1, 2});
    actions.copy_listing_to_selected_cards(FRENCH, ENGLISH);
    EXPECT_EQ(card(1).text(ENGLISH, Field::Title), u"CAT"_s);
    EXPECT_EQ(QToolTip::text(), u"Nothing copied: there is no French text."_s);
}

TEST_F(BulkActionsTest, ResetsOnlySelectedCardsInEditMode) {
    actions.reset_edit_mode_for_selected_cards();
    EXPECT_EQ(take_dialog_title(), u"No Listings Selected"_s);
    select({0, 1});
    actions.reset_edit_mode_for_selected_cards();
    EXPECT_EQ(take_dialog_title(), u"No Edit Mode Listings"_s);
    // A design id is what puts a card into edit mode. Cards 0 and 1 are still selected, so only
    // card 1 meets both conditions.
    for (const int i : {1, 2}) card(i).apply_design_id(u"ABC"_s);
    card(0).set_status(CardStatus::Failed);
    actions.reset_edit_mode_for_selected_cards();
    EXPECT_FALSE(card(1).is_edit_mode());
    EXPECT_TRUE(card(2).is_edit_mode()) << "not selected";
    EXPECT_EQ(card(0).status(), CardStatus::Failed);
    EXPECT_EQ(user.dialogs.value(0).message,
              u"The next time you run this listing, it will be uploaded as a new design. "
              "The existing design stays on the marketplace."_s);
    EXPECT_TRUE(QToolTip::text().startsWith(u"Edit mode cleared."_s));

    user.answer = [](const QDialog&) { return QDialog::Rejected; };
    select({2});
    actions.reset_edit_mode_for_selected_cards();
    EXPECT_TRUE(card(2).is_edit_mode());
}

TEST_F(BulkActionsTest, AppliesValueToOtherSelectedCards) {
    select({0});
    actions.handle_apply_to_selected(&card(0), {CardValueKind::Text, Field::Title});
    EXPECT_EQ(take_dialog_title(), u"No Other Listings Selected"_s);
    select({0, 1});
    // The value comes from the language that the source card shows. Card 1 therefore gets the
    // German title and keeps its English one.
    card(0).set_language(GERMAN);
    card(0).set_thumbnail_color(u"Red"_s);
    card(0).choose_template(CUSTOM_SETTINGS_ID);
    actions.handle_apply_to_selected(&card(0), {CardValueKind::Text, Field::Title});
    actions.handle_apply_to_selected(&card(0), {CardValueKind::BackgroundColor});
    actions.handle_apply_to_selected(&card(0), {CardValueKind::Template});
    EXPECT_TRUE(take_dialog_title().isNull());
    EXPECT_EQ(card(1).text(GERMAN, Field::Title), u"deutsch Dog"_s);
    EXPECT_EQ(card(1).text(ENGLISH, Field::Title), u"CAT"_s);
    EXPECT_EQ(card(1).record().thumbnail_bg_color, u"Red"_s);
    EXPECT_EQ(card(1).template_choice(), CUSTOM_SETTINGS_ID);
    EXPECT_EQ(card(2).template_choice(), QString());

    select({0, 1, 2});
    // Card 2 has no template, and that is applied as well: both other cards lose the choice they
    // had.
    actions.handle_apply_to_selected(&card(2), {CardValueKind::Template});
    EXPECT_TRUE(card(0).template_choice().isNull());
    EXPECT_EQ(user.dialogs.size(), 1) << "one dialog, not one for each card";
}

TEST_F(BulkActionsTest, FiltersCardsByStatusAndText) {
    using Status = CardFilter::Status;
    const auto shown = [&](Status status) {
        QList<bool> result;
        for (const Card* const card : deck.cards()) result.append(CardFilter{status}.matches(*card));
        return result;
    };
    card(0).set_status(CardStatus::Success);
    card(1).set_status(CardStatus::running(u"Uploading"_s));
    card(2).apply_design_id(u"ABC"_s);
    EXPECT_EQ(shown(Status::All), (QList{true, true, true}));
    EXPECT_EQ(shown(Status::Successful), (QList{true, false, false}));
    EXPECT_EQ(shown(Status::Failed), (QList{false, true, false}));
    EXPECT_EQ(shown(Status::EditMode), (QList{false, false, true}));
    card(1).set_status(CardStatus::Queued);
    EXPECT_EQ(shown(Status::Failed), (QList{false, false, false}));

    // The status is left at its default, which has to let these cards through, so only the text
    // decides.
    const auto mentions = [&](int number, const QString& needle) {
        return CardFilter{.needle = needle}.matches(card(number));
    };
    // Case is ignored, also beyond ASCII: "at" is found in "CAT" and "äp" in "Äpfel".
    EXPECT_TRUE(mentions(1, u"at"_s));
    EXPECT_TRUE(mentions(2, u"äp"_s));
    EXPECT_FALSE(mentions(1, u"deutsch"_s)) << "only the language shown is searched";
    card(1).set_language(GERMAN);
    EXPECT_TRUE(mentions(1, u"deutsch"_s));
    EXPECT_FALSE((CardFilter{Status::Successful, u"deutsch"_s}.matches(card(1))))
        << "the card is queued, not successful";
}

TEST_F(BulkActionsTest, FooterShowsSubmitModeAndDeepLUsage) {
    ServiceKeys keys(settings);
    DeepLUsage usage(keys);
    UploaderFooter footer(settings, keys, usage);
    // The footer is never shown, so isVisible() would be false for its labels. isHidden() tells
    // whether a label itself has been hidden.
    const auto shows = [&](const QString& text) {
        const QList<QLabel*> labels = footer.findChildren<QLabel*>();
        return std::ranges::any_of(
            labels, [&](const QLabel* label) { return !label->isHidden() && label->text().contains(text); });
    };
    EXPECT_TRUE(shows(u"Draft"_s));
    EXPECT_TRUE(footer.findChild<QProgressBar*>()->parentWidget()->isHidden()) << "hidden without a key";
    SUBMIT_ACTION.write(settings, u"publish"_s);
    keys.store(ServiceKey::DeepL, u"key"_s);
    usage.set_usage({.character_count = 901'000, .character_limit = 1'000'000});
    footer.refresh_deepl_usage();
    EXPECT_TRUE(shows(u"Publish"_s));
    EXPECT_TRUE(shows(u"901,000</b> / <b>1,000,000"_s));
    // 901,000 of 1,000,000 is 90.1 percent, and the bar holds whole numbers.
    EXPECT_EQ(footer.findChild<QProgressBar*>()->value(), 90);
    EXPECT_FALSE(footer.findChild<QPushButton*>()->isEnabled()) << "disabled during a refresh";
}
