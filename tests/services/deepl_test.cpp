#include "services/deepl_api_runnable.h"
#include "services/deepl_translator_runnable.h"
#include "services/deepl_usage_worker.h"
#include "services/translation.h"
#include "support/fake_service.h"
#include "task_reports.h"

using namespace Qt::StringLiterals;
using Answer = FakeService::Answer;

namespace {

const OrderedMap<QString> TEXTS{{u"Bullet 1"_s, u"Weich"_s}, {u"Brand"_s, u""_s}, {u"Title"_s, u"Katze"_s}};

struct Usage {
    bool valid = false;
    QString message;
    std::optional<UsageData> data = {};

    bool operator==(const Usage&) const = default;
    friend void PrintTo(const Usage& usage, std::ostream* stream) {
        *stream << usage.valid << ' ' << usage.message.toStdString() << ' ' << usage.data.has_value();
    }
};

Usage check_key() {
    QList<Usage> heard;
    auto* const task = new DeepLApiRunnable(KEY);
    QObject page;
    QObject::connect(task->signal_holder.get(), &DeepLApiValidationSignals::validation_finished, &page,
                     [&](bool valid, const QString& message, const std::optional<UsageData>& data) {
                         heard.append({valid, message, data});
                     });
    run_to_the_end(task, task->signal_holder);
    EXPECT_EQ(heard.size(), 1);
    return heard.value(0);
}

Usage refresh_usage() {
    QList<Usage> heard;
    auto* const task = new DeepLUsageWorker(KEY);
    QObject page;
    QObject::connect(task->signal_holder.get(), &DeepLUsageSignals::finished, &page,
                     [&](bool valid, const std::optional<UsageData>& data, const QString& message) {
                         heard.append({valid, message, data});
                     });
    run_to_the_end(task, task->signal_holder);
    EXPECT_EQ(heard.size(), 1);
    return heard.value(0);
}

struct Translated {
    Translations translations;
    QString error;
};

Translated translate_from_german() {
    QList<Translated> heard;
    auto signal_holder = make_signals<DeepLSignals>();
    QObject card;
    QObject::connect(signal_holder.get(), &DeepLSignals::finished, &card, [&](const Translations& translations) {
        heard.append({translations, {}});
    });
    QObject::connect(signal_holder.get(), &DeepLSignals::error, &card, [&](const QString& message) {
        heard.append({{}, message});
    });
    auto* const task = new DeepLTranslatorRunnable(KEY, u"de"_s, TEXTS, translation::targets(u"de"), signal_holder);
    run_to_the_end(task, std::move(signal_holder));
    EXPECT_EQ(heard.size(), 1);
    return heard.value(0);
}

}  // namespace

TEST(DeepL, TranslatesEveryLanguageWithOneRequestEach) {
    const FakeService deepl([](const FakeService::Call& call) {
        QStringList texts;
        for (const Json& text : call.body["text"])
            texts.append(json::to_text(call.body["target_lang"]) + u':' + json::to_text(text));
        return fake::deepl_translations(texts);
    });
    const auto [translations, error] = translate_from_german();
    EXPECT_EQ(error, QString());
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

TEST(DeepL, AFailedLanguageDropsThemAll) {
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
        {fake::deepl_translations({u"a"_s}),
         u"An unexpected error occurred: DeepL's reply is not what was asked for."_s},
        {fake::deepl_translations({u"a"_s, u"b"_s, u" "_s}),
         u"An unexpected error occurred: DeepL's reply is not what was asked for."_s},
        {{.body = R"({"translations": ["a", "b", "c"]})"},
         u"An unexpected error occurred: DeepL's reply is not what was asked for."_s},
    };
    for (const auto& [third, error] : cases) {
        const FakeService deepl{good, good, third};
        const Translated heard = translate_from_german();
        EXPECT_EQ(heard.error, error);
        EXPECT_TRUE(heard.translations.empty());
        EXPECT_EQ(deepl.calls().size(), third.cut ? 5 : 3);
    }
}

TEST(DeepL, AShortFailureIsTriedAgain) {
    const Answer good = fake::deepl_translations({u"a"_s, u"b"_s, u"c"_s});
    const FakeService deepl{good, good, good, good, {.status = 503}, {.status = 429}, good};
    const Translated heard = translate_from_german();
    EXPECT_EQ(heard.error, QString());
    EXPECT_EQ(heard.translations.size(), 5);
    EXPECT_EQ(deepl.calls().size(), 7);
}

TEST(DeepL, TheUsageTellsWhetherTheKeyIsGood) {
    const QString lost = u"Network error: The connection was lost; please try again."_s;
    const QString unexpected = u"An unexpected error occurred: "_s;
    const UsageData usage{5'000'000'000, 1'000'000'000'000};
    const struct {
        Answer answer;
        Usage check;
        Usage refresh;
    } cases[] = {
        {{.body = R"({"character_count": 5000000000, "character_limit": 1000000000000})"},
         {true, u"DeepL Key is valid!"_s, usage},
         {true, u"Usage data refreshed."_s, usage}},
        {{.status = 403},
         {false, u"Authentication failed. Key is invalid."_s},
         {false, u"Authentication failed: DeepL refused the API key; please check it in the Settings page."_s}},
        {{.cut = true}, {false, lost}, {false, lost}},
        {{.status = 456},
         {false, u"Quota exceeded. Please check your DeepL plan."_s},
         {false, unexpected + u"Your DeepL character quota is used up; please check your DeepL plan."_s}},
        {{.status = 429},
         {false, u"Too many requests. Please try again later."_s},
         {false, unexpected + u"DeepL got too many requests; please try again later."_s}},
        {{.body = "[]"},
         {false, unexpected + u"DeepL's reply is not what was asked for."_s},
         {false, unexpected + u"DeepL's reply is not what was asked for."_s}},
        {{.status = 500},
         {false, unexpected + u"DeepL answered with status 500."_s},
         {false, unexpected + u"DeepL answered with status 500."_s}},
    };
    for (const auto& [answer, check, refresh] : cases) {
        const FakeService deepl{answer};
        EXPECT_EQ(check_key(), check);
        EXPECT_EQ(refresh_usage(), refresh);
        EXPECT_EQ(deepl.calls().value(0).target, "/v2/usage");
        EXPECT_EQ(deepl.calls().value(0).authorization, "DeepL-Auth-Key " + KEY.toUtf8());
    }
}
