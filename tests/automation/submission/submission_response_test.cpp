/*
 * Checks how SubmissionResponse condenses the recorded requests of a page into one result.
 * Requests to the same address count as attempts of which the latest matters, and a request that
 * contains the title is taken for the listing and outweighs the others. Requests from before the
 * submission help to recognize analytics. Further tests check whether a saved listing may have
 * remained unpublished and how long ago the latest request was.
 */
#include "automation/submission/submission_response.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// Stands for a missing status. 0 can't be used for that, since it marks a request that ended
// without a response and leads to Lost.
constexpr int PENDING = -1;

PageRequest request(const char* path, int status, std::chrono::milliseconds age = 0ms, const char* method = "POST") {
    return {.method = QString::fromLatin1(method),
            .address = u"https://shop.example"_s + QString::fromLatin1(path),
            .status = status == PENDING ? std::nullopt : std::optional(status),
            .age = age};
}

// Sets the marketplace host to the one in the addresses of request(), because requests to other
// hosts don't count.
SubmissionResponse response_to(const QList<PageRequest>& requests, const QList<PageRequest>& before = {}) {
    qputenv("VANTRELLE_MARKETPLACE_HOST", "shop.example");
    return SubmissionResponse(requests, before);
}

// Uses the address that the tests also use for analytics, so that the title is the sole difference
// between the two.
PageRequest save(int status) {
    PageRequest save = request("/all", status);
    save.contains_title = true;
    return save;
}

}  // namespace

TEST(SubmissionResponse, IsTheResultWithTheHighestPrecedence) {
    // Attempts are matched without the query: "/save?try=1" with 503 is superseded by
    // "/save?try=2" with 200. Among different addresses, a lost response or a server error
    // outweighs a refusal, and a refusal outweighs an acceptance.
    const struct {
        const char* name;
        QList<PageRequest> requests;
        SubmissionResponse::Kind kind;
    } cases[] = {
        {"nothing sent", {}, SubmissionResponse::None},
        {"a GET request changes nothing", {request("/designs", 403, 0ms, "GET")}, SubmissionResponse::None},
        {"one refused, another one accepted",
         {request("/save", 409), request("/log", 204)},
         SubmissionResponse::Refused},
        {"accepted on the second attempt",
         {request("/save?try=1", 503), request("/save?try=2", 200)},
         SubmissionResponse::Accepted},
        {"accepted, then refused", {request("/save", 200), request("/save", 400)}, SubmissionResponse::Refused},
        {"second attempt pending", {request("/save", 500), request("/save", PENDING)}, SubmissionResponse::Pending},
        {"one refused, another one without a response",
         {request("/log", 400), request("/save", 0)},
         SubmissionResponse::Lost},
        {"server error", {request("/log", 400), request("/save", 502)}, SubmissionResponse::ServerError},
        {"analytics beside the listing",
         {request("/log", 503), save(200), request("/all", PENDING)},
         SubmissionResponse::Accepted},
        {"analytics to the same address aren't a second attempt",
         {save(409), request("/all", 200)},
         SubmissionResponse::Refused},
    };
    for (const auto& test : cases) EXPECT_EQ(response_to(test.requests).kind(), test.kind) << test.name;

    PageRequest other_host = request("/save", 0);
    // The marketplace host appears in the path only, so searching the whole address for it would
    // give Lost here instead of None.
    other_host.address = u"https://events.example/shop.example"_s;
    EXPECT_EQ(response_to({other_host}).kind(), SubmissionResponse::None);
}

TEST(SubmissionResponse, IgnoresAnalyticsLikeThoseSentBefore) {
    const PageRequest analytics = request("/log?n=2", 200);
    // The first case alone is ignored: an untitled POST was accepted at the same address before,
    // apart from the query. The other cases each break one condition, for example by an earlier
    // refusal, a missing response, a title in either request, or the method PUT.
    const struct {
        const char* name;
        QList<PageRequest> before;
        PageRequest request;
        SubmissionResponse::Kind kind;
    } cases[] = {
        {"more analytics", {request("/log?n=1", 204)}, analytics, SubmissionResponse::None},
        {"the first request to this address", {request("/designs", 200)}, analytics, SubmissionResponse::Accepted},
        {"one address for listings and analytics",
         {request("/all", 200), save(200)},
         request("/all", 200),
         SubmissionResponse::Accepted},
        {"an earlier request was refused", {request("/log", 400)}, analytics, SubmissionResponse::Accepted},
        {"still pending", {request("/log", 200)}, request("/log", PENDING), SubmissionResponse::Pending},
        {"the request contains the title now", {request("/all", 200)}, save(200), SubmissionResponse::Accepted},
        {"the method is only for changes",
         {request("/log", 200, 0ms, "PUT")},
         request("/log", 200, 0ms, "PUT"),
         SubmissionResponse::Accepted},
    };
    for (const auto& test : cases) EXPECT_EQ(response_to({test.request}, test.before).kind(), test.kind) << test.name;
}

TEST(SubmissionResponse, DetectsThatPublicationMayHaveFailed) {
    // This request is refused after the listing was saved, so the design may exist without being
    // published. A later successful attempt at the same address removes the doubt, and a refused
    // listing leaves nothing to publish.
    const PageRequest publication = request("/publications/7", 409);
    EXPECT_TRUE(response_to({save(200), publication}).may_be_unpublished());
    EXPECT_TRUE(response_to({save(200), request("/publications/7", PENDING)}).may_be_unpublished());
    EXPECT_FALSE(response_to({publication, save(200)}).may_be_unpublished())
        << "the refused request came before the listing";
    EXPECT_FALSE(response_to({save(200), publication, request("/publications/7", 200)}).may_be_unpublished());
    EXPECT_FALSE(response_to({save(409), publication}).may_be_unpublished());
}

TEST(SubmissionResponse, IsQuietSinceTheLatestRequest) {
    // The latest request counts, which is 3 s old, not the one that is 9 s old. The limit is
    // inclusive: quiet for 3 s, but not for 5 s.
    const SubmissionResponse refused = response_to({request("/save", 400, 9s), request("/log", 400, 3s)});
    EXPECT_TRUE(refused.is_quiet_for(3s));
    EXPECT_FALSE(refused.is_quiet_for(5s));
    EXPECT_FALSE(refused.has_accepted_any());
    // The server error decides the kind, yet the accepted part must remain detectable.
    EXPECT_TRUE(response_to({request("/save", 500), request("/part", 200)}).has_accepted_any());
}
