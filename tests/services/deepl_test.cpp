#include "console_output.h"
#include "services/deepl_usage.h"
#include "services/key_checks.h"
#include "services/translation.h"
#include "support/fake_service.h"
#include "support/wait.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;
using Answer = FakeService::Answer;

namespace {

const OrderedMap<QString> TEXTS{{u"Bullet 1"_s, u"Weich"_s}, {u"Brand"_s, u""_s}, {u"Title"_s, u"Katze"_s}};

TaskResult<Translations> translate_from_german() {
    return result_of([] { return translation::translate_with_deepl(KEY, u"de"_s, TEXTS); });
}

}  // namespace

TEST(DeepL, TranslatesEveryLanguageWithOneRequestEach) {
    const FakeService deepl([](const FakeService::Call& call) {
        QStringList texts;
        for (const Json& text : call.body["text"])
            texts.append(json::to_text(call.body["target_lang"]) + u':' + json::to_text(text));
        return fake::deepl_translations(texts);
    });
    const Translations translations = *translate_from_german();
    EXPECT_EQ(translations.keys(), QStringList({u"en"_s, u"fr"_s, u"it"_s, u"es"_s, u"ja"_s}));
    EXPECT_EQ(translations.value(u"en"),
              (OrderedMap<QString>{
                  {u"Bullet 1"_s, u"EN-US:Weich"_s}, {u"Brand"_s, u"EN-US:"_s}, {u"Title"_s, u"EN-US:Katze"_s}}));
    EXPECT_EQ(translations.value(u"ja").value(u"Title"), u"JA:Katze"_s);

    ASSERT_EQ(deepl.calls().size(), 5);
    const FakeService::Call first = deepl.calls().constFirst();
    EXPECT_EQ(first.method + ' ' + first.target, "POST /v2/translate");
    EXPECT_EQ(first.authorization, "DeepL-Auth-Key " + KEY.toUtf8());
    EXPECT_EQ(json::dump_line(first.body),
              R"({"text": ["Weich", "", "Katze"], "source_lang": "DE", "target_lang": "EN-US"})");
}

TEST(DeepL, DiscardsAllTranslationsIfOneLanguageFails) {
    const Answer good = fake::deepl_translations({u"a"_s, u"b"_s, u"c"_s});
    const struct {
        Answer third;
        QString error;
    } cases[] = {
        {{.status = 403}, u"Authentication failed. Check API Key."_s},
        {{.status = 403, .body = R"({"message": "Wrong endpoint."})"},
         u"Authentication failed. Check API Key. Reason: Wrong endpoint."_s},
        {{.status = 456, .body = R"({"message": "Quota exceeded"})"},
         u"DeepL API Error: Your DeepL character quota is used up; please check your DeepL plan. Reason: Quota "
         "exceeded"_s},
        {{.status = 400, .body = R"({"message": "Bad request of )" + KEY.toUtf8() + "\"}"},
         u"DeepL API Error: Bad request of ***"_s},
        {{.cut = true}, u"DeepL API Error: The connection was lost; please try again."_s},
        {fake::deepl_translations({u"a"_s}), u"An unexpected error occurred: DeepL returned an unexpected response."_s},
        {fake::deepl_translations({u"a"_s, u"b"_s, u" "_s}),
         u"An unexpected error occurred: DeepL returned an unexpected response."_s},
        {{.body = R"({"translations": ["a", "b", "c"]})"},
         u"An unexpected error occurred: DeepL returned an unexpected response."_s},
    };
    for (const auto& [third, error] : cases) {
        const FakeService deepl{good, good, third};
        const TaskResult<Translations> result = translate_from_german();
        EXPECT_EQ(result ? QString() : result.error().message, error);
        EXPECT_EQ(deepl.calls().size(), third.cut ? 5 : 3);
    }
}

TEST(DeepL, RetriesTemporaryFailures) {
    const Answer good = fake::deepl_translations({u"a"_s, u"b"_s, u"c"_s});
    const FakeService deepl{good, good, good, good, {.status = 503}, {.status = 429}, good};
    EXPECT_EQ(translate_from_german()->size(), 5);
    EXPECT_EQ(deepl.calls().size(), 7);
}

TEST(DeepL, ChecksKeyByRequestingUsage) {
    const QString lost = u"Network error: The connection was lost; please try again."_s;
    const QString unexpected = u"An unexpected error occurred: "_s;
    const UsageData usage{5'000'000'000, 1'000'000'000'000};
    const QString unexpected_response = unexpected + u"DeepL returned an unexpected response."_s;
    const struct {
        Answer answer;
        QString check;
        QString refresh;
    } cases[] = {
        {{.body = R"({"character_count": 5000000000, "character_limit": 1000000000000})"}, {}, {}},
        {{.status = 403},
         u"Authentication failed. Key is invalid."_s,
         u"Authentication failed: DeepL rejected the API key; please check it in the Settings page."_s},
        {{.cut = true}, lost, lost},
        {{.status = 456},
         u"Quota exceeded. Please check your DeepL plan."_s,
         unexpected + u"Your DeepL character quota is used up; please check your DeepL plan."_s},
        {{.status = 429},
         u"Too many requests. Please try again later."_s,
         unexpected + u"Too many requests to DeepL; please try again later."_s},
        {{.body = "[]"}, unexpected_response, unexpected_response},
        {{.status = 500}, unexpected + u"DeepL returned status 500."_s, unexpected + u"DeepL returned status 500."_s},
    };
    const QTemporaryDir folder;
    QSettings settings(folder.filePath(u"settings.conf"_s), QSettings::IniFormat);
    ServiceKeys keys(settings);
    keys.store(ServiceKey::DeepL, KEY);
    for (const auto& [answer, check, refresh] : cases) {
        const FakeService deepl{answer};
        const TaskResult<UsageData> result = result_of([] { return key_checks::check_deepl_key(KEY); });
        EXPECT_EQ(result ? QString() : result.error().message, check);
        DeepLUsage stored(keys);
        stored.refresh();
        ASSERT_TRUE(wait_for([&] { return !stored.is_refreshing(); }));
        EXPECT_EQ(stored.problem(), refresh);
        if (result) {
            EXPECT_EQ(*result, usage);
            EXPECT_EQ(stored.figures(), usage);
        }
        EXPECT_EQ(deepl.calls().value(0).target, "/v2/usage");
        EXPECT_EQ(deepl.calls().value(0).authorization, "DeepL-Auth-Key " + KEY.toUtf8());
    }
}
