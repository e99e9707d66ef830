#include "automation/submission/submission_response.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr int OPEN = -1;

PageRequest request(const char* path, int status, std::chrono::milliseconds age = 0ms, const char* method = "POST") {
    return {.method = QString::fromLatin1(method),
            .address = u"https://shop.example"_s + QString::fromLatin1(path),
            .status = status == OPEN ? std::nullopt : std::optional(status),
            .age = age};
}

SubmissionAnswer answer(const QList<PageRequest>& requests, const QList<PageRequest>& before = {}) {
    qputenv("VANTRELLE_MARKETPLACE_HOST", "shop.example");
    return SubmissionAnswer(requests, before);
}

PageRequest save(int status) {
    PageRequest save = request("/all", status);
    save.carries_title = true;
    return save;
}

}  // namespace

TEST(SubmissionAnswer, IsTheOneThatWeighsMost) {
    const struct {
        const char* name;
        QList<PageRequest> requests;
        SubmissionAnswer::Kind kind;
    } cases[] = {
        {"nothing sent", {}, SubmissionAnswer::None},
        {"reading changes nothing", {request("/designs", 403, 0ms, "GET")}, SubmissionAnswer::None},
        {"refused beside one that succeeds", {request("/save", 409), request("/log", 204)}, SubmissionAnswer::Refused},
        {"repeated with success",
         {request("/save?try=1", 503), request("/save?try=2", 200)},
         SubmissionAnswer::Accepted},
        {"accepted, then refused", {request("/save", 200), request("/save", 400)}, SubmissionAnswer::Refused},
        {"repeated, still open", {request("/save", 500), request("/save", OPEN)}, SubmissionAnswer::Awaited},
        {"refused and lost", {request("/log", 400), request("/save", 0)}, SubmissionAnswer::Lost},
        {"server error", {request("/log", 400), request("/save", 502)}, SubmissionAnswer::ServerError},
        {"notes beside the listing",
         {request("/log", 503), save(200), request("/all", OPEN)},
         SubmissionAnswer::Accepted},
        {"a note to the same address is no second try", {save(409), request("/all", 200)}, SubmissionAnswer::Refused},
    };
    for (const auto& test : cases) EXPECT_EQ(answer(test.requests).kind(), test.kind) << test.name;

    PageRequest elsewhere = request("/save", 0);
    elsewhere.address = u"https://events.example/shop.example"_s;
    EXPECT_EQ(answer({elsewhere}).kind(), SubmissionAnswer::None);
}

TEST(SubmissionAnswer, IsNoneToANoteSuchAsThePageHasSentBefore) {
    const PageRequest note = request("/log?n=2", 200);
    const struct {
        const char* name;
        QList<PageRequest> before;
        PageRequest request;
        SubmissionAnswer::Kind kind;
    } cases[] = {
        {"another note", {request("/log?n=1", 204)}, note, SubmissionAnswer::None},
        {"the first one", {request("/designs", 200)}, note, SubmissionAnswer::Accepted},
        {"one for all", {request("/all", 200), save(200)}, request("/all", 200), SubmissionAnswer::Accepted},
        {"none was accepted before", {request("/log", 400)}, note, SubmissionAnswer::Accepted},
        {"not answered yet", {request("/log", 200)}, request("/log", OPEN), SubmissionAnswer::Awaited},
        {"it holds the title now", {request("/all", 200)}, save(200), SubmissionAnswer::Accepted},
        {"a change", {request("/log", 200, 0ms, "PUT")}, request("/log", 200, 0ms, "PUT"), SubmissionAnswer::Accepted},
    };
    for (const auto& test : cases) EXPECT_EQ(answer({test.request}, test.before).kind(), test.kind) << test.name;
}

TEST(SubmissionAnswer, MayConcernOnlyTheFirstHalf) {
    const PageRequest publication = request("/publications/7", 409);
    EXPECT_TRUE(answer({save(200), publication}).may_be_half_done());
    EXPECT_TRUE(answer({save(200), request("/publications/7", OPEN)}).may_be_half_done());
    EXPECT_FALSE(answer({publication, save(200)}).may_be_half_done()) << "a note came before";
    EXPECT_FALSE(answer({save(200), publication, request("/publications/7", 200)}).may_be_half_done());
    EXPECT_FALSE(answer({save(409), publication}).may_be_half_done());
}

TEST(SubmissionAnswer, IsQuietWhenNothingFollows) {
    const SubmissionAnswer two = answer({request("/save", 400, 9s), request("/log", 400, 3s)});
    EXPECT_TRUE(two.is_quiet_for(3s));
    EXPECT_FALSE(two.is_quiet_for(5s));
    EXPECT_FALSE(two.has_accepted_any());
    EXPECT_TRUE(answer({request("/save", 500), request("/part", 200)}).has_accepted_any());
}
