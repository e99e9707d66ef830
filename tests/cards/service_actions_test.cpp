#include "cards/card_fixture.h"
#include "foundation/app_config.h"
#include "foundation/task_pools.h"
#include "services/service_keys.h"
#include "services/service_settings.h"
#include "support/disk.h"
#include "support/fake_service.h"
#include "support/find.h"

#include <gmock/gmock.h>

#include <future>

namespace {

constexpr std::array SERVICE_BUTTONS{"Translate with DeepL", "Translate with AI", "Generate Listing"};

QString colored(QLatin1StringView color, const QString& message) {
    return u"<font color='%1'>%2</font>"_s.arg(color, message);
}

/// A card with an artwork and an English title, before a user who has entered the services' keys.
class ServiceActionsTest : public CardTest {
protected:
    ServiceActionsTest() {
        put(image, "an image");
        keys.store(ServiceKey::Gemini, u"gemini-key"_s);
        keys.store(ServiceKey::DeepL, u"deepl-key"_s);
        GEMINI_MODEL.write(settings, u"models/chosen"_s);
        load(image, u"Cats"_s);
        open();
    }
    ~ServiceActionsTest() override { wait_for(pools::all_idle); }

    void load(const QString& image_path, const QString& title) {
        CardRecord record;
        record.image_path = image_path;
        record.texts.set_text(0, Field::Title, title);
        show(record);
    }
    static QString status_of(const CardWidget& of) { return find<QLabel>(of, "TranslationStatusLabel").text(); }
    QString status() const { return status_of(widget); }
    bool buttons_are(bool enabled) const {
        const auto buttons = widget.findChildren<QPushButton*>(u"TranslateButton"_s);
        return buttons.size() == 3 &&
               std::ranges::all_of(buttons, [&](const auto* button) { return button->isEnabled() == enabled; });
    }
    /// Clicks and waits for the outcome.
    QString outcome_of(const QString& button) {
        click(button);
        EXPECT_TRUE(buttons_are(false));
        EXPECT_TRUE(wait_for([this] { return buttons_are(true); }));
        for (const char* const name : SERVICE_BUTTONS) EXPECT_NO_THROW(control<QPushButton>(QLatin1StringView(name)));
        return status();
    }
    struct ShownCard {
        Card card;
        CardWidget widget;
    };
    /// Another card like this one, opened.
    std::unique_ptr<ShownCard> another_card() {
        std::unique_ptr<ShownCard> other(
            new ShownCard{{u"card_2"_s, card->record(), settings, card->templates()}, {settings, keys, shelf}});
        other->card.set_open(true);
        other->widget.show_card(other->card);
        return other;
    }
    static void click_on(const ShownCard& other, const QString& button) {
        for (auto* const candidate : other.widget.findChildren<QPushButton*>(u"TranslateButton"_s))
            if (candidate->text().trimmed() == button) return candidate->click();
        FAIL() << button.toStdString();
    }
    QStringList titles() const {
        QStringList texts;
        for (int language = 0; language < LANGUAGE_COUNT; ++language) texts.append(card->text(language, Field::Title));
        return texts;
    }

    const QString image = QDir::homePath() + u"/design.png"_s;
};

}  // namespace

TEST_F(ServiceActionsTest, FillsTheEnglishTextsFromTheArtwork) {
    const FakeService gemini({fake::gemini_text(u"Title (EN): Dogs: a love\nDescription (EN): Soft\nand warm"_s)});
    click(u"Generate Listing"_s);
    EXPECT_NO_THROW(control<QPushButton>(u"Generating..."_s));
    EXPECT_EQ(status(), u"Generating listing with AI...");
    click(u"Generating..."_s);
    click(u"Translate with AI"_s);
    ASSERT_TRUE(wait_for([this] { return buttons_are(true); }));

    EXPECT_EQ(status(), colored(AppConfig::SUCCESS_COLOR, u"Listing Generated Successfully!"_s));
    EXPECT_EQ(shown(u"Title"_s), u"Dogs: a love");
    EXPECT_EQ(card->text(0, Field::Description), u"Soft\nand warm");
    EXPECT_EQ(gemini.calls().size(), 1);
    EXPECT_TRUE(gemini.calls().constFirst().target.startsWith("/v1beta/models/chosen:"));
}

TEST_F(ServiceActionsTest, TellsWhyNoTextsWereGenerated) {
    const FakeService gemini({fake::gemini_text(u"I cannot help with that."_s),
                              fake::gemini_text(u"Title (EN): Dogs"_s),
                              fake::google_error(400, u"<b>"_s + QString(200, u'x'))});
    const auto error = [](const QString& message) { return colored(AppConfig::DANGER_COLOR, u"Error: "_s + message); };
    EXPECT_EQ(outcome_of(u"Generate Listing"_s), error(u"The reply contained no listing texts."_s));

    click(u"Generate Listing"_s);
    const QString other_image = QDir::homePath() + u"/other.png"_s;
    put(other_image, "another image");
    card->set_artwork(ArtworkSide::Front, other_image);
    ASSERT_TRUE(wait_for([this] { return buttons_are(true); }));
    EXPECT_EQ(status(), error(u"The image was changed in the meantime."_s));

    EXPECT_THAT(outcome_of(u"Generate Listing"_s).toStdString(),
                testing::AllOf(testing::HasSubstr("API Error 400: &lt;b&gt;xxx"), testing::HasSubstr("…")));
    EXPECT_EQ(titles().constFirst(), u"Cats");

    load(QDir::homePath() + u"/gone.png"_s, u"Cats"_s);
    EXPECT_EQ(outcome_of(u"Generate Listing"_s),
              colored(AppConfig::DANGER_COLOR, u"Image path is invalid or not found."_s));
    load(image, u"Cats"_s);
    keys.forget(ServiceKey::Gemini);
    EXPECT_EQ(outcome_of(u"Generate Listing"_s), colored(AppConfig::DANGER_COLOR, u"API Key Missing in Settings."_s));
    EXPECT_TRUE(buttons_are(true));
    EXPECT_EQ(gemini.calls().size(), 3);
}

TEST_F(ServiceActionsTest, TranslatesFromTheChosenLanguageAndNamesWhatIsMissing) {
    const FakeService gemini({
        fake::gemini_text(uR"({"en": {"Title": "Cats"}, "fr": {"Title": "Chats"}, "ja": {"Title": "猫"}})"_s),
        fake::gemini_text(uR"({"en": {"Title": "Cats"}, "fr": {"Titre": "Chats"}, "it": {"Title": ""},
                               "es": {"Title": "Gatos"}, "ja": {"Title": "猫"}})"_s),
        fake::gemini_text(uR"({"en": {"Title": "Cats"}, "fr": {"Title": "Chats"}, "it": {"Title": "Gatti"},
                               "es": {"Title": "Gatos"}, "ja": {"Title": "猫"}})"_s),
        fake::google_error(429, u"Quota exceeded"_s),
    });
    EXPECT_TRUE(control<QPushButton>(u"Translate with AI"_s).toolTip().startsWith("Translates the English texts"_L1));
    click_mark(u"de"_s);
    EXPECT_EQ(control<QPushButton>(u"Translate with DeepL"_s).toolTip(),
              u"Translates the German texts into English, French, Italian, Spanish and Japanese, and replaces the "
              "texts there.");
    type(u"Title"_s, u"Katzen"_s);
    EXPECT_EQ(outcome_of(u"Translate with AI"_s),
              colored(AppConfig::WARNING_COLOR, u"Translation incomplete: Italian, Spanish"_s));
    EXPECT_EQ(titles(), QStringList({u"Cats"_s, u"Katzen"_s, u"Chats"_s, {}, {}, u"猫"_s}));
    const QString prompt = json::to_text(gemini.calls().constFirst().body["contents"][0]["parts"][0]["text"]);
    EXPECT_TRUE(prompt.contains(u"Source Data (German):"_s));
    EXPECT_TRUE(prompt.contains(u"\"Title\": \"Katzen\""_s));

    EXPECT_EQ(outcome_of(u"Translate with AI"_s),
              colored(AppConfig::WARNING_COLOR, u"Translation incomplete: French, Italian"_s));
    EXPECT_EQ(outcome_of(u"Translate with AI"_s), colored(AppConfig::SUCCESS_COLOR, u"✔ All translations complete!"_s));
    EXPECT_TRUE(user.dialogs.isEmpty());
    EXPECT_EQ(outcome_of(u"Translate with AI"_s), u"");
    ASSERT_EQ(user.dialogs.size(), 1);  // for all five languages
    EXPECT_EQ(user.dialogs.constFirst().title, u"Daily Usage Limit Reached");
}

TEST_F(ServiceActionsTest, DeepLTranslatesAllLanguagesOrNone) {
    const FakeService::Answer translated = fake::deepl_translations({{}, {}, {}, {}, u"Katzen"_s});
    const FakeService deepl({translated, translated, {.status = 456}, translated});
    int uses = 0;
    QObject::connect(&widget, &CardWidget::deepl_used, [&] { ++uses; });

    EXPECT_TRUE(outcome_of(u"Translate with DeepL"_s)
                    .startsWith(u"<font color='%1'>DeepL Error: "_s.arg(AppConfig::DANGER_COLOR)));
    EXPECT_EQ(titles(), QStringList({u"Cats"_s, {}, {}, {}, {}, {}}));
    EXPECT_EQ(uses, 0);
    EXPECT_EQ(outcome_of(u"Translate with DeepL"_s),
              colored(AppConfig::SUCCESS_COLOR, u"DeepL translation successful!"_s));
    EXPECT_EQ(titles(), QStringList({u"Cats"_s}) + QStringList(5, u"Katzen"_s));
    EXPECT_EQ(uses, 1);
    EXPECT_EQ(deepl.calls().constFirst().authorization, "DeepL-Auth-Key deepl-key");
}

TEST_F(ServiceActionsTest, ASilentServiceHoldsUpNoOther) {
    std::promise<void> gemini_answers;
    const FakeService services([wait = gemini_answers.get_future().share()](const FakeService::Call& call) {
        if (call.target == "/v2/translate") return fake::deepl_translations({{}, {}, {}, {}, u"Katzen"_s});
        wait.wait();
        return fake::gemini_text(u"Title (EN): Dogs"_s);
    });
    const std::unique_ptr<ShownCard> other = another_card();
    click_on(*other, u"Generate Listing"_s);
    ASSERT_TRUE(wait_for([&] { return services.calls().size() == 1; }));
    EXPECT_EQ(outcome_of(u"Translate with DeepL"_s),
              colored(AppConfig::SUCCESS_COLOR, u"DeepL translation successful!"_s));
    gemini_answers.set_value();
}

TEST_F(ServiceActionsTest, ExplainsWhatATranslationNeeds) {
    const auto dialog_after = [this](const QString& button) {
        click(button);
        EXPECT_TRUE(buttons_are(true));
        return user.dialogs.isEmpty() ? QString() : user.dialogs.takeLast().message;
    };
    click_mark(u"de"_s);
    EXPECT_EQ(dialog_after(u"Translate with AI"_s), u"There is no text in the source language fields to translate");
    EXPECT_EQ(dialog_after(u"Translate with DeepL"_s), u"There is no text in the German fields to translate.");
    settings.remove(QLatin1StringView(GEMINI_MODEL.key));
    EXPECT_EQ(dialog_after(u"Translate with AI"_s), u"Please select a translation model in the Settings page.");
    keys.forget(ServiceKey::Gemini);
    keys.forget(ServiceKey::DeepL);
    EXPECT_EQ(dialog_after(u"Translate with AI"_s), u"Please set your Gemini API key in the Settings page.");
    EXPECT_EQ(dialog_after(u"Translate with DeepL"_s), u"Please set your DeepL API key in the API Settings tab.");
    EXPECT_TRUE(user.dialogs.isEmpty());
}

TEST_F(ServiceActionsTest, ASecondBlankOnAButtonWipesNothing) {
    const FakeService gemini({fake::gemini_text(u"Title (EN): Dogs"_s)});
    auto& button = control<QPushButton>(u"Generate Listing"_s);
    button.setFocus();
    for (int i = 0; i < 2; ++i) QTest::keyClick(QApplication::focusWidget(), Qt::Key_Space);
    EXPECT_EQ(titles().constFirst(), u"Cats");
    EXPECT_TRUE(wait_for([this] { return buttons_are(true); }));
    EXPECT_EQ(gemini.calls().size(), 1);
}

TEST_F(ServiceActionsTest, ACardMayGoAtAnyTime) {
    const FakeService gemini({fake::gemini_text(u"Title (EN): Dogs"_s), fake::google_error(403, u"Denied"_s)});
    std::unique_ptr<ShownCard> other = another_card();
    click_on(*other, u"Generate Listing"_s);
    ASSERT_TRUE(wait_for([&] { return gemini.calls().size() == 1; }));
    other.reset();
    ASSERT_TRUE(wait_for(pools::all_idle));

    other = another_card();
    user.answer = [&](QDialog&) {
        other.reset();
        return QDialog::Rejected;
    };
    click_on(*other, u"Translate with AI"_s);
    EXPECT_TRUE(wait_for([&] { return !other; }));
    EXPECT_EQ(user.dialogs.constFirst().title, u"API Key Problem");
}

TEST_F(ServiceActionsTest, AnAnswerForACardThatHasGoneIsDropped) {
    const FakeService gemini({fake::gemini_text(u"Title (EN): Dogs"_s)});
    click(u"Generate Listing"_s);
    EXPECT_TRUE(widget.is_in_use());
    widget.let_go();
    card.reset();
    EXPECT_TRUE(wait_for([this] { return buttons_are(true); }));
    EXPECT_EQ(gemini.calls().size(), 1);
}

TEST_F(ServiceActionsTest, AFailureIsShownWithItsOwnCardUntilTheNextMessage) {
    const FakeService gemini({fake::google_error(403, u"Denied"_s)});
    const QString failure = outcome_of(u"Generate Listing"_s);
    EXPECT_TRUE(failure.contains(u"Denied"_s));
    const std::unique_ptr<Card> failed = std::move(card);
    load(image, u"Dogs"_s);
    open();
    EXPECT_EQ(status(), u"");
    keys.forget(ServiceKey::Gemini);
    EXPECT_NE(outcome_of(u"Generate Listing"_s), u"");
    widget.show_card(*failed);
    EXPECT_EQ(status(), failure);
    widget.show_card(*card);
    EXPECT_EQ(status(), u"") << "a refusal goes after a moment";
}

TEST_F(ServiceActionsTest, ABriefMessageGoesWithoutTakingTheNextOneAlong) {
    std::promise<void> answer;
    const FakeService gemini([asked = answer.get_future().share()](const FakeService::Call&) {
        asked.wait();
        return fake::google_error(403, u"Denied"_s);
    });
    load({}, u"Cats"_s);
    const std::unique_ptr<ShownCard> other = another_card();
    outcome_of(u"Generate Listing"_s);
    click(u"Translate with AI"_s);
    click_on(*other, u"Generate Listing"_s);  // its message is the younger one
    EXPECT_NE(status_of(other->widget), u"");
    EXPECT_TRUE(wait_for([&] { return status_of(other->widget).isEmpty(); }));
    EXPECT_EQ(status(), u"Translating with AI...");
    answer.set_value();
}
