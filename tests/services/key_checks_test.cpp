#include "services/key_checks.h"
#include "console_output.h"
#include "support/fake_service.h"

using namespace Qt::StringLiterals;
using Answer = FakeService::Answer;

namespace {

/// Returns the error message of a check; empty if it succeeds.
template <typename Work>
QString problem_of(Work check) {
    const auto result = result_of(check);
    return result ? QString() : result.error().message;
}

QStringList models_of(const QString& key) { return key_checks::check_gemini_key(key); }

}  // namespace

TEST(GeminiKeyCheck, ReturnsModelsOfAllPages) {
    const FakeService gemini({
        {.body = R"({"models": [{"name": "models/b", "supportedGenerationMethods": ["countTokens", "generateContent"]},
                                {"name": "models/embed", "supportedGenerationMethods": ["embedContent"]}],
                     "nextPageToken": "p/2"})"},
        {.body = R"({"models": [{"name": "models/a", "supportedGenerationMethods": ["generateContent"]}, {}]})"},
    });
    EXPECT_EQ(models_of(KEY), QStringList({u"models/b"_s, u"models/a"_s}));
    ASSERT_EQ(gemini.calls().size(), 2);
    EXPECT_EQ(gemini.calls()[0].target, "/v1beta/models?key=" + KEY.toUtf8());
    EXPECT_EQ(gemini.calls()[1].target, "/v1beta/models?key=" + KEY.toUtf8() + "&pageToken=p%2F2");
}

TEST(GeminiKeyCheck, ReadsResponseThatContainsKey) {
    const FakeService gemini{
        {.body = R"({"models": [{"name": "models/a", "supportedGenerationMethods": ["generateContent"]}]})"}};
    EXPECT_EQ(models_of(u"models"_s), QStringList{u"models/a"_s});
}

TEST(GeminiKeyCheck, StopsReadingEndlessList) {
    const FakeService same_page{{.body = R"({"models": [], "nextPageToken": "2"})"}};
    result_of([] { return models_of(KEY); });
    EXPECT_EQ(same_page.calls().size(), 2);

    const FakeService new_pages([page = 0](const FakeService::Call&) mutable {
        return Answer{.body = "{\"models\": [], \"nextPageToken\": \"" + QByteArray::number(++page) + "\"}"};
    });
    result_of([] { return models_of(KEY); });
    EXPECT_EQ(new_pages.calls().size(), 50);
}

TEST(GeminiKeyCheck, ReportsOnlyRejectedKeyAsInvalid) {
    const struct {
        Answer answer;
        QString message;
    } cases[] = {
        {{.body = R"({"models": []})"}, u"API key is valid, but no compatible models were found."_s},
        {{.status = 403}, u"Invalid API Key. (Error: PermissionDenied)"_s},
        {fake::google_error(400, u"API key expired."_s, u"API_KEY_INVALID"_s),
         u"Invalid API Key. (Error: PermissionDenied) Reason: API key expired."_s},
        {fake::google_error(403, u"It has not been used before."_s, u"SERVICE_DISABLED"_s),
         u"The key could not be checked: The Gemini API is not enabled for this API key. Reason: It has not been "
         "used before."_s},
        {fake::google_error(429, u"Slow down"_s),
         u"The key could not be checked: Your Gemini quota is used up; please try again later. Reason: Slow down"_s},
        {fake::google_error(500, u"Trouble with "_s + KEY),
         u"The key could not be checked: Gemini returned status 500: Trouble with ***"_s},
        {{.cut = true}, u"The key could not be checked: The connection was lost; please try again."_s},
    };
    for (const auto& [answer, message] : cases) {
        const FakeService gemini{answer};
        EXPECT_EQ(problem_of([] { return models_of(KEY); }), message);
    }
}

TEST(SearchKeyCheck, ReportsWhichFieldIsWrong) {
    const struct {
        Answer answer;
        QString problem;
        bool is_engine = false;
    } cases[] = {
        {{.body = R"({"kind": "customsearch#search"})"}, {}},
        {{.body = "{}"}, u"An unexpected error occurred: The service returned an unexpected response."_s},
        {{.body = "<html>Sign in"}, u"An unexpected error occurred: The service returned an invalid response."_s},
        {{.status = 403}, u"Permission Denied. Check API key or ensure the API is enabled."_s},
        {fake::google_error(400, u"API key not valid."_s, u"API_KEY_INVALID"_s),
         u"Permission Denied. Check API key or ensure the API is enabled. Reason: API key not valid."_s},
        {fake::google_error(403, u"It has not been used before."_s, u"SERVICE_DISABLED"_s),
         u"Permission Denied. Check API key or ensure the API is enabled. Reason: It has not been used before."_s},
        {fake::google_error(400, u"Invalid Value"_s),
         u"Bad Request. Check the Search Engine ID (cx). Reason: Invalid Value"_s, true},
        {fake::google_error(500, u"No luck with "_s + KEY), u"An error occurred: No luck with ***"_s},
        {{.status = 503, .body = "<html>"}, u"An error occurred: Service Unavailable"_s},
        {{.status = 418}, u"An error occurred: Unknown"_s},
        {{.cut = true}, u"An unexpected error occurred: The connection was lost; please try again."_s},
    };
    for (const auto& [answer, problem, is_engine] : cases) {
        const FakeService search{answer};
        const TaskResult<> result = result_of([] { key_checks::check_search_key(KEY, u"a:b c"_s); });
        EXPECT_EQ(result ? QString() : result.error().message, problem);
        EXPECT_EQ(!result && result.error().kind == TaskError::BadRequest, is_engine);
        EXPECT_EQ(search.calls().value(0).target,
                  "/customsearch/v1?key=" + KEY.toUtf8() + "&cx=a%3Ab%20c&q=test&num=1");
    }
}
