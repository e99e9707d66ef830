#include "services/api_runnable.h"
#include "services/search_api_runnable.h"
#include "support/fake_service.h"
#include "task_reports.h"

using namespace Qt::StringLiterals;
using Answer = FakeService::Answer;

namespace {

struct Verdict {
    bool valid = false;
    QString message;
    QStringList models = {};

    bool operator==(const Verdict&) const = default;
    friend void PrintTo(const Verdict& verdict, std::ostream* stream) {
        *stream << verdict.valid << ' ' << verdict.message.toStdString() << ' '
                << verdict.models.join(u' ').toStdString();
    }
};

Verdict check_gemini(const QString& key) {
    QList<Verdict> heard;
    auto* const task = new ApiRunnable(key);
    QObject page;
    QObject::connect(task->signal_holder.get(), &ValidatorSignals::validation_finished, &page,
                     [&](bool valid, const QString& message, const QStringList& models) {
                         heard.append({valid, message, models});
                     });
    run_to_the_end(task, task->signal_holder);
    EXPECT_EQ(heard.size(), 1);
    return heard.value(0);
}

Verdict check_search(const QString& key, const QString& engine) {
    QList<Verdict> heard;
    auto* const task = new SearchApiRunnable(key, engine);
    QObject page;
    QObject::connect(task->signal_holder.get(), &SearchValidatorSignals::validation_finished, &page,
                     [&](bool valid, const QString& message) {
                         heard.append({valid, message});
                     });
    run_to_the_end(task, task->signal_holder);
    EXPECT_EQ(heard.size(), 1);
    return heard.value(0);
}

}  // namespace

TEST(GeminiKeyCheck, NamesTheModelsOfAllPages) {
    const FakeService gemini({
        {.body = R"({"models": [{"name": "models/b", "supportedGenerationMethods": ["countTokens", "generateContent"]},
                                {"name": "models/embed", "supportedGenerationMethods": ["embedContent"]}],
                     "nextPageToken": "p/2"})"},
        {.body = R"({"models": [{"name": "models/a", "supportedGenerationMethods": ["generateContent"]}, {}]})"},
    });
    EXPECT_EQ(check_gemini(KEY),
              (Verdict{true, u"Key is valid, all compatible models loaded!"_s, {u"models/b"_s, u"models/a"_s}}));
    ASSERT_EQ(gemini.calls().size(), 2);
    EXPECT_EQ(gemini.calls()[0].target, "/v1beta/models?key=" + KEY.toUtf8());
    EXPECT_EQ(gemini.calls()[1].target, "/v1beta/models?key=" + KEY.toUtf8() + "&pageToken=p%2F2");
}

TEST(GeminiKeyCheck, AnAnswerIsReadWhateverTheKeyIs) {
    const FakeService gemini{
        {.body = R"({"models": [{"name": "models/a", "supportedGenerationMethods": ["generateContent"]}]})"}};
    EXPECT_EQ(check_gemini(u"models"_s).models, QStringList{u"models/a"_s});
}

TEST(GeminiKeyCheck, AListWithoutAnEndIsRead) {
    const FakeService same_page{{.body = R"({"models": [], "nextPageToken": "2"})"}};
    check_gemini(KEY);
    EXPECT_EQ(same_page.calls().size(), 2);

    const FakeService new_pages([page = 0](const FakeService::Call&) mutable {
        return Answer{.body = "{\"models\": [], \"nextPageToken\": \"" + QByteArray::number(++page) + "\"}"};
    });
    check_gemini(KEY);
    EXPECT_EQ(new_pages.calls().size(), 50);
}

TEST(GeminiKeyCheck, CallsOnlyARefusedKeyInvalid) {
    const struct {
        Answer answer;
        QString message;
    } cases[] = {
        {{.body = R"({"models": []})"}, u"API key is valid, but no compatible models were found."_s},
        {{.status = 403}, u"Invalid API Key. (Error: PermissionDenied)"_s},
        {fake::google_error(400, u"API key expired."_s, u"API_KEY_INVALID"_s),
         u"Invalid API Key. (Error: PermissionDenied) Reason: API key expired."_s},
        {fake::google_error(403, u"It has not been used before."_s, u"SERVICE_DISABLED"_s),
         u"The key could not be checked: Gemini is not switched on for this API key. Reason: It has not been used "
         "before."_s},
        {fake::google_error(429, u"Slow down"_s),
         u"The key could not be checked: Your Gemini quota is used up; please try again later. Reason: Slow down"_s},
        {fake::google_error(500, u"Trouble with "_s + KEY),
         u"The key could not be checked: Gemini answered with status 500: Trouble with ***"_s},
        {{.cut = true}, u"The key could not be checked: The connection was lost; please try again."_s},
    };
    for (const auto& [answer, message] : cases) {
        const FakeService gemini{answer};
        EXPECT_EQ(check_gemini(KEY), (Verdict{false, message}));
    }
    const FakeService gemini{{}};
    EXPECT_EQ(check_gemini({}), (Verdict{false, u"API key cannot be empty."_s}));
    EXPECT_TRUE(gemini.calls().isEmpty());
}

TEST(SearchKeyCheck, TellsWhichFieldIsWrong) {
    const struct {
        Answer answer;
        Verdict verdict;
    } cases[] = {
        {{.body = R"({"kind": "customsearch#search"})"}, {true, u"Key and Engine ID are valid!"_s}},
        {{.body = "{}"}, {false, u"An unexpected error occurred: The service's reply is not what was asked for."_s}},
        {{.body = "<html>Sign in"}, {false, u"An unexpected error occurred: The service's reply cannot be read."_s}},
        {{.status = 403}, {false, u"Permission Denied. Check API key or ensure the API is enabled."_s}},
        {fake::google_error(400, u"API key not valid."_s, u"API_KEY_INVALID"_s),
         {false, u"Permission Denied. Check API key or ensure the API is enabled. Reason: API key not valid."_s}},
        {fake::google_error(403, u"It has not been used before."_s, u"SERVICE_DISABLED"_s),
         {false,
          u"Permission Denied. Check API key or ensure the API is enabled. Reason: It has not been used before."_s}},
        {fake::google_error(400, u"Invalid Value"_s),
         {false, u"Bad Request. Check the Search Engine ID (cx). Reason: Invalid Value"_s}},
        {fake::google_error(500, u"No luck with "_s + KEY), {false, u"An error occurred: No luck with ***"_s}},
        {{.status = 503, .body = "<html>"}, {false, u"An error occurred: Service Unavailable"_s}},
        {{.status = 418}, {false, u"An error occurred: Unknown"_s}},
        {{.cut = true}, {false, u"An unexpected error occurred: The connection was lost; please try again."_s}},
    };
    for (const auto& [answer, verdict] : cases) {
        const FakeService search{answer};
        EXPECT_EQ(check_search(KEY, u"a:b c"_s), verdict);
        EXPECT_EQ(search.calls().value(0).target,
                  "/customsearch/v1?key=" + KEY.toUtf8() + "&cx=a%3Ab%20c&q=test&num=1");
    }
    const FakeService search{{}};
    EXPECT_EQ(check_search({}, {}), (Verdict{false, u"Search API Key cannot be empty."_s}));
    EXPECT_EQ(check_search(KEY, {}), (Verdict{false, u"Search Engine ID (cx) cannot be empty."_s}));
    EXPECT_TRUE(search.calls().isEmpty());
}
