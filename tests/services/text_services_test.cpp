#include "services/text_services.h"
#include "foundation/task_pools.h"
#include "services/deepl_usage.h"
#include "services/service_settings.h"
#include "store/list/card_history.h"
#include "store/list/card_saver.h"
#include "support/disk.h"
#include "support/translated_title.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QDir>

#include <future>

using namespace Qt::StringLiterals;
using Message = Card::ServiceMessage;
using enum Card::TextRequest;

namespace {

const int GERMAN = language_index(u"de"_s);

/// Fixture with a card that has an artwork and an English title, and with stored API keys.
class TextServicesTest : public testing::Test {
protected:
    TextServicesTest() {
        put(image, "an image");
        keys.store(ServiceKey::Gemini, u"gemini-key"_s);
        keys.store(ServiceKey::DeepL, u"deepl-key"_s);
        GEMINI_MODEL.write(settings, u"models/chosen"_s);
        QObject::connect(&texts, &TextServices::notice_ready, [this](const ServiceNotice& notice) {
            notices.append(notice);
            if (on_notice) on_notice();
        });
    }
    ~TextServicesTest() override { wait_for(pools::all_idle); }

    std::unique_ptr<Card> make_card(const QString& image_path) const {
        CardRecord record;
        record.image_path = image_path;
        record.texts.set_text(ENGLISH, Field::Title, u"Cats"_s);
        return std::make_unique<Card>(u"card"_s, record, settings, std::make_shared<const TemplateList>());
    }
    /// Runs a request and returns the card's final message, prefixed with "!" for a failure and "?" for a warning.
    /// `source` is the index of the language to translate from.
    QString outcome_of(Card::TextRequest request, int source = ENGLISH) {
        texts.request_texts(*card, request, source);
        EXPECT_EQ(card->text_request(), request);
        EXPECT_TRUE(wait_for([this] { return !card->awaits_texts(); }));
        const auto& [message, tone] = card->service_message();
        return (tone == Message::Failure ? u"!"_s : tone == Message::Warning ? u"?"_s : QString()) + message;
    }
    QStringList titles() const {
        QStringList all;
        for (int language = 0; language < LANGUAGE_COUNT; ++language) all.append(card->text(language, Field::Title));
        return all;
    }

    const QString image = QDir::homePath() + u"/design.png"_s;
    QSettings settings{QDir::homePath() + u"/settings.conf"_s, QSettings::IniFormat};
    ServiceKeys keys{settings};
    DeepLUsage usage{keys};
    CardSaver saver{QDir::homePath() + u"/data.db"_s, settings};
    CardDeck deck{settings, saver};
    CardHistory history{deck};
    TextServices texts{settings, keys, usage, history};
    QList<ServiceNotice> notices;
    std::function<void()> on_notice;
    std::unique_ptr<Card> card = make_card(image);
};

}  // namespace

TEST_F(TextServicesTest, FillTheEnglishTextsFromTheArtwork) {
    const FakeService gemini({fake::gemini_text(u"Title (EN): Dogs: a love\nDescription (EN): Soft\nand warm"_s)});
    EXPECT_EQ(outcome_of(Generation), u"Listing Generated Successfully!");
    EXPECT_EQ(card->text(ENGLISH, Field::Title), u"Dogs: a love");
    EXPECT_EQ(card->text(ENGLISH, Field::Description), u"Soft\nand warm");
    EXPECT_TRUE(gemini.calls().constFirst().target.startsWith("/v1beta/models/chosen:"));
}

TEST_F(TextServicesTest, ReportWhyNoTextsWereGenerated) {
    const FakeService gemini({fake::gemini_text(u"I cannot help with that."_s),
                              fake::gemini_text(u"Title (EN): Dogs"_s), fake::google_error(400, u"<b>"_s)});
    EXPECT_EQ(outcome_of(Generation), u"!Error: The response contained no listing texts.");

    const QString other_image = QDir::homePath() + u"/other.png"_s;
    put(other_image, "another image");
    texts.request_texts(*card, Generation, ENGLISH);
    card->set_artwork(ArtworkSide::Front, other_image);
    ASSERT_TRUE(wait_for([this] { return !card->awaits_texts(); }));
    EXPECT_EQ(card->service_message().text, u"Error: The image was changed in the meantime.");

    EXPECT_EQ(outcome_of(Generation), u"!Error: API Error 400: <b>");
    EXPECT_EQ(titles().constFirst(), u"Cats");

    keys.forget(ServiceKey::Gemini);
    EXPECT_EQ(outcome_of(Generation), u"!API Key Missing in Settings.");
    card = make_card(QDir::homePath() + u"/gone.png"_s);
    EXPECT_EQ(outcome_of(Generation), u"!Image path is invalid or not found.");
    EXPECT_EQ(gemini.calls().size(), 3);
}

TEST_F(TextServicesTest, TranslateFromChosenLanguageAndNameMissingOnes) {
    const FakeService gemini({
        fake::gemini_text(uR"({"en": {"Title": "Cats"}, "fr": {"Title": "Chats"}, "ja": {"Title": "猫"}})"_s),
        fake::gemini_text(uR"({"en": {"Title": "Cats"}, "fr": {"Titre": "Chats"}, "it": {"Title": ""},
                               "es": {"Title": "Gatos"}, "ja": {"Title": "猫"}})"_s),
        fake::gemini_text(uR"({"en": {"Title": "Cats"}, "fr": {"Title": "Chats"}, "it": {"Title": "Gatti"},
                               "es": {"Title": "Gatos"}, "ja": {"Title": "猫"}})"_s),
        fake::google_error(429, u"Quota exceeded"_s),
    });
    card->set_text(GERMAN, Field::Title, u"Katzen"_s);
    EXPECT_EQ(outcome_of(GeminiTranslation, GERMAN), u"?Translation incomplete: Italian, Spanish");
    EXPECT_EQ(titles(), QStringList({u"Cats"_s, u"Katzen"_s, u"Chats"_s, {}, {}, u"猫"_s}));
    const QString prompt = json::to_text(gemini.calls().constFirst().body["contents"][0]["parts"][0]["text"]);
    EXPECT_TRUE(prompt.contains(u"Source Data (German):"_s));
    EXPECT_TRUE(prompt.contains(u"\"Title\": \"Katzen\""_s));

    EXPECT_EQ(outcome_of(GeminiTranslation, GERMAN), u"?Translation incomplete: French, Italian");
    EXPECT_EQ(outcome_of(GeminiTranslation, GERMAN), u"✔ All translations complete!");
    EXPECT_TRUE(notices.isEmpty());
    EXPECT_EQ(outcome_of(GeminiTranslation, GERMAN), u"");
    ASSERT_EQ(notices.size(), 1);
    EXPECT_EQ(notices.constFirst().title, u"Daily Usage Limit Reached");
}

TEST_F(TextServicesTest, TranslateAllLanguagesOrNoneWithDeepL) {
    const FakeService::Answer translated = translated_title(u"Katzen"_s);
    const FakeService deepl({translated, translated, {.status = 456}, translated});
    EXPECT_TRUE(outcome_of(DeepLTranslation).startsWith(u"!DeepL Error: "_s));
    EXPECT_EQ(titles(), QStringList({u"Cats"_s, {}, {}, {}, {}, {}}));
    EXPECT_FALSE(usage.is_refreshing());
    EXPECT_EQ(outcome_of(DeepLTranslation), u"DeepL translation successful!");
    EXPECT_EQ(titles(), QStringList({u"Cats"_s}) + QStringList(5, u"Katzen"_s));
    EXPECT_TRUE(wait_for([&deepl] { return deepl.calls().constLast().target == "/v2/usage"; }))
        << "usage must be refreshed after a translation";
    EXPECT_EQ(deepl.calls().constFirst().authorization, "DeepL-Auth-Key deepl-key");
}

TEST_F(TextServicesTest, RunWhileAnotherServiceIsUnresponsive) {
    std::promise<void> gemini_answers;
    const FakeService services([gemini_answer = gemini_answers.get_future().share()](const FakeService::Call& call) {
        if (call.target == "/v2/translate") return translated_title(u"Katzen"_s);
        if (call.target.startsWith("/v1beta")) gemini_answer.wait();
        return fake::gemini_text(u"Title (EN): Dogs"_s);
    });
    const std::unique_ptr<Card> other = make_card(image);
    texts.request_texts(*other, Generation, ENGLISH);
    ASSERT_TRUE(wait_for([&] { return services.calls().size() == 1; }));
    EXPECT_EQ(outcome_of(DeepLTranslation), u"DeepL translation successful!");
    gemini_answers.set_value();
}

TEST_F(TextServicesTest, ReportWhatATranslationRequires) {
    const auto notice_after = [this](Card::TextRequest request) {
        texts.request_texts(*card, request, GERMAN);
        EXPECT_FALSE(card->awaits_texts());
        return notices.isEmpty() ? QString() : notices.takeLast().message;
    };
    EXPECT_EQ(notice_after(GeminiTranslation), u"There is no text in the source language fields to translate");
    EXPECT_EQ(notice_after(DeepLTranslation), u"There is no text in the German fields to translate.");
    settings.remove(QLatin1StringView(GEMINI_MODEL.key));
    EXPECT_EQ(notice_after(GeminiTranslation), u"Please select a translation model in the Settings page.");
    keys.forget(ServiceKey::Gemini);
    keys.forget(ServiceKey::DeepL);
    EXPECT_EQ(notice_after(GeminiTranslation), u"Please set your Gemini API key in the Settings page.");
    EXPECT_EQ(notice_after(DeepLTranslation), u"Please set your DeepL API key in the API Settings tab.");
    EXPECT_TRUE(notices.isEmpty());
}

TEST_F(TextServicesTest, AllowCardToBeDeletedDuringRequest) {
    const FakeService gemini({fake::gemini_text(u"Title (EN): Dogs"_s), fake::google_error(403, u"Denied"_s)});
    texts.request_texts(*card, Generation, ENGLISH);
    ASSERT_TRUE(wait_for([&] { return gemini.calls().size() == 1; }));
    card.reset();
    ASSERT_TRUE(wait_for(pools::all_idle));

    card = make_card(image);
    on_notice = [this] { card.reset(); };
    texts.request_texts(*card, GeminiTranslation, ENGLISH);
    EXPECT_TRUE(wait_for([this] { return !card; }));
    EXPECT_EQ(notices.constFirst().title, u"API Key Problem");
}

TEST_F(TextServicesTest, ClearTemporaryMessageButNotTheNextOne) {
    std::promise<void> answer;
    const FakeService gemini([asked = answer.get_future().share()](const FakeService::Call&) {
        asked.wait();
        return fake::google_error(403, u"Denied"_s);
    });
    card = make_card({});
    const std::unique_ptr<Card> other = make_card({});
    outcome_of(Generation);
    texts.request_texts(*card, GeminiTranslation, ENGLISH);
    // Cause an error on `other`, too. When its message disappears, the timer for the earlier error on `card` has also
    // expired. That timer must not clear the message of the new request on `card`.
    texts.request_texts(*other, Generation, ENGLISH);
    ASSERT_TRUE(wait_for([&] { return !other->awaits_texts(); }));
    EXPECT_NE(other->service_message().text, u"");
    EXPECT_TRUE(wait_for([&] { return other->service_message().text.isEmpty(); }));
    EXPECT_EQ(card->service_message().text, u"Translating with AI...");
    answer.set_value();
}
