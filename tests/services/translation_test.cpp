#include "services/translation.h"
#include "console_output.h"
#include "support/fake_service.h"

using namespace Qt::StringLiterals;
using Answer = FakeService::Answer;

namespace {

const OrderedMap<QString> TARGETS{{u"de"_s, u"German"_s}, {u"fr"_s, u"French"_s}};

/// Returns the translated texts, one entry for each language, then the kind of failure, if any.
QStringList translate() {
    ConsoleOutput console;
    const auto [translations, failure] =
        translation::translate_with_gemini(KEY, u"models/g"_s, u"en"_s, {{u"Title"_s, u"Cat"_s}});
    EXPECT_EQ(console.end(), QString());
    QStringList result;
    for (const auto& [code, texts] : translations) {
        result += code;
        for (const auto& [field, text] : texts) result.last() += u' ' + field + u'=' + text;
    }
    if (failure) {
        EXPECT_FALSE(failure->message.contains(KEY)) << failure->message.toStdString();
        result += QString::number(failure->kind);
    }
    return result;
}

}  // namespace

TEST(Translation, PromptNamesSourceLanguageAndKeepsFieldOrder) {
    const OrderedMap<QString> texts{{u"Title"_s, u"Chat \"noir\" 猫"_s}, {u"Brand"_s, u""_s}};
    const QString german = translation::prompt(u"German"_s, texts, {{u"en"_s, u"English"_s}});
    EXPECT_TRUE(
        german.contains(u"Translate the following German source data into all of the following languages: "
                        "English.\n"_s));
    EXPECT_TRUE(german.contains(u"\nSource Data (German):\n"_s));
    EXPECT_EQ(translation::prompt(u"English"_s, texts, TARGETS),
              uR"(You are a professional translator for e-commerce listings.
Translate the following English source data into all of the following languages: German, French.
Return a single JSON object. The keys of this object must be the language codes: 'de', 'fr'.
The value for each language key must be another JSON object containing the translated 'Brand', 'Title', 'Bullet 1', 'Bullet 2', and 'Description'.
Your response must be ONLY the raw JSON object, with no extra text, explanations, or markdown formatting.

Source Data (English):
{
  "Title": "Chat \"noir\" 猫",
  "Brand": ""
})"_s);
}

TEST(Translation, KeepsAllValidTextsOfResponse) {
    const QString unreadable = QString::number(TaskError::InvalidResponse);
    const struct {
        Answer answer;
        QStringList expected;
    } cases[] = {
        {fake::gemini_text(u"```json\n{\"fr\": {\"Title\": \"Chat\", \"Brand\": \"\"}, \"en\": {}, \"de\": {}}\n```"_s),
         {u"fr Title=Chat Brand="_s, u"de"_s}},
        {fake::gemini_text(uR"({"de": {"Title": "Katze", "Tags": ["x"], "Price": 5}})"_s), {u"de Title=Katze"_s}},
        {fake::gemini_text(uR"({"de": {"Title": " ", "Brand": ""}})"_s), {u"de Brand="_s}},
        {{.body = R"({"candidates": [{"content": {"parts": [{"text": "{\"de\": "}, {"text": "{}}"}]}}]})"}, {u"de"_s}},
        {fake::gemini_text(uR"({"fr": {"Title": "Chat"}, "de": "Katze"})"_s), {u"fr Title=Chat"_s, unreadable}},
    };
    for (const auto& [answer, expected] : cases) {
        const FakeService gemini{answer};
        EXPECT_EQ(translate(), expected) << answer.body.toStdString();
    }
}

TEST(Translation, ReportsKindOfFailure) {
    const QString with_key = u"No good: "_s + KEY;
    const struct {
        Answer answer;
        TaskError::Kind kind;
    } cases[] = {
        {fake::google_error(429, with_key), TaskError::QuotaExceeded},
        {fake::google_error(429, with_key, u"GenerateRequestsPerMinutePerProjectPerModel"_s),
         TaskError::TooManyRequests},
        {fake::google_error(403, with_key, u"SERVICE_DISABLED"_s), TaskError::ServiceDisabled},
        {fake::google_error(403, with_key), TaskError::KeyRejected},
        {fake::google_error(400, with_key, u"API_KEY_INVALID"_s), TaskError::KeyRejected},
        {fake::google_error(400, with_key), TaskError::BadRequest},
        {fake::google_error(500, with_key), TaskError::ServiceFailure},
        {fake::gemini_text(with_key), TaskError::InvalidResponse},
        {{.body = R"({"promptFeedback": {"blockReason": "SAFETY"}})"}, TaskError::InvalidResponse},
        {{.cut = true}, TaskError::ConnectionLost},
    };
    for (const auto& [answer, kind] : cases) {
        const FakeService gemini{answer};
        EXPECT_EQ(translate(), QStringList(QString::number(kind)));
    }
}

TEST(Translation, RetriesWhenServiceIsOverloaded) {
    const Answer overload = fake::google_error(503, u"The model is overloaded."_s);
    const FakeService gemini{overload, overload, fake::gemini_text(uR"({"de": {"Title": "Katze"}})"_s)};
    EXPECT_EQ(translate(), QStringList({u"de Title=Katze"_s}));
}

TEST(Translation, ListsTargetLanguagesAndMissingOnes) {
    const OrderedMap<QString> targets = translation::targets(u"de");
    EXPECT_EQ(targets.keys(), QStringList({u"en"_s, u"fr"_s, u"it"_s, u"es"_s, u"ja"_s}));

    const OrderedMap<QString> sent{{u"Title"_s, u"Katze"_s}, {u"Brand"_s, u"Club"_s}, {u"Bullet 1"_s, u" "_s}};
    const OrderedMap<OrderedMap<QString>> received{
        {u"ja"_s, {{u"Title"_s, u"猫"_s}, {u"Brand"_s, u"クラブ"_s}}},
        {u"en"_s, {{u"Title"_s, u"Cat"_s}, {u"Brand"_s, u""_s}}},
        {u"fr"_s, {{u"Titre"_s, u"Chat"_s}, {u"Marque"_s, u"Club"_s}}},
        {u"it"_s, {{u"Brand"_s, u"Club"_s}, {u"Title"_s, u"Gatto"_s}}},
    };
    EXPECT_EQ(translation::missing_languages(targets, sent, received),
              QStringList({u"English"_s, u"French"_s, u"Spanish"_s}));
}
