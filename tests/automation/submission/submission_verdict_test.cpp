#include "automation/submission/submission_verdict.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr SaveKind NEW_DRAFT{};
constexpr SaveKind NEW_PUBLICATION{.publishes = true};
constexpr SaveKind EDITED_DRAFT{.edits = true};
constexpr SaveKind EDITED_PUBLICATION{.edits = true, .publishes = true};

constexpr auto OPEN = SubmissionVerdict::Open;
constexpr auto ARRIVED = SubmissionVerdict::Arrived;
constexpr auto IGNORED = SubmissionVerdict::Ignored;
constexpr auto REFUSED = SubmissionVerdict::Refused;
constexpr auto LOST = SubmissionVerdict::Lost;

constexpr auto FAILED = FailureKind::Failed;
constexpr auto MAYBE = FailureKind::MaybeSubmitted;
constexpr auto TROUBLE = FailureKind::ServerTrouble;

PageRequest request(std::optional<int> status, std::chrono::milliseconds age) {
    return {.method = u"POST"_s, .address = u"https://shop.example/api"_s, .status = status, .age = age};
}

PageRequest listing(std::optional<int> status, std::chrono::milliseconds age = 0ms) {
    PageRequest listing = request(status, age);
    listing.address += u"/listing"_s;
    listing.carries_title = true;
    return listing;
}

PageRequest unclear(PageRequest request) {
    request.names_error = true;
    return request;
}

SubmissionAnswer answer(const QList<PageRequest>& requests) {
    qputenv("VANTRELLE_MARKETPLACE_HOST", "shop.example");
    return SubmissionAnswer(requests);
}

struct Case {
    const char* name;
    SeenSubmission seen;
    SubmissionVerdict::Kind kind;
    FailureKind failure = MAYBE;
};

void expect(const QList<Case>& cases) {
    for (const Case& test : cases) {
        const SubmissionVerdict verdict = judge(test.seen);
        EXPECT_EQ(verdict.kind, test.kind) << test.name;
        EXPECT_EQ(verdict.failure, test.failure) << test.name;
    }
}

/// The page shows the end of publishing since `age`, and knew `at_sign` then.
SeenSubmission ended(const QList<PageRequest>& at_sign, const QList<PageRequest>& now,
                     std::chrono::milliseconds age = 0ms) {
    return {.save = NEW_PUBLICATION,
            .sign = SeenSubmission::EndOfPublishing,
            .answer = answer(now),
            .sign_age = age,
            .answer_at_sign = answer(at_sign)};
}

SeenSubmission unended(SaveKind save, const QList<PageRequest>& requests) {
    return {.save = save, .sign = SeenSubmission::EndOfPublishing, .answer = answer(requests)};
}

SeenSubmission at_address(const QList<PageRequest>& requests, std::optional<std::chrono::milliseconds> age) {
    return {.sign = SeenSubmission::NewAddress, .answer = answer(requests), .sign_age = age};
}

SeenSubmission answered(SaveKind save, const QList<PageRequest>& requests) {
    return {.save = save, .answer = answer(requests)};
}

SeenSubmission with(bool SeenSubmission::*fact, SeenSubmission seen) {
    seen.*fact = true;
    return seen;
}

}  // namespace

TEST(SubmissionVerdict, OfAPublicationByItsEnd) {
    const PageRequest number = request(200, 5s);
    expect({
        {"accepted", ended({listing(200)}, {listing(200)}), ARRIVED},
        {"accepted, but no end yet", unended(NEW_PUBLICATION, {listing(200, 1h)}), OPEN},
        {"not answered yet", ended({listing({})}, {listing({})}), OPEN},
        {"unclear, and the page knew it", ended({unclear(listing(200))}, {unclear(listing(200))}), ARRIVED},
        {"unclear, and the page was hasty", ended({listing({})}, {unclear(listing(200))}), OPEN},
        {"the same for good", ended({listing({})}, {unclear(listing(200, 5s))}), REFUSED},
        {"refused after a hasty end", ended({}, {listing(409, 5s)}), REFUSED, FAILED},

        {"by its number", ended({number}, {number}, 5s), ARRIVED},
        {"by its number, a moment ago", ended({number}, {request(200, 4s)}, 4s), OPEN},
        {"by its number, accepted after the end", ended({request({}, 0s)}, {number}, 6s), OPEN},
        {"by its number, beside one that stays open", ended({number}, {number, request({}, 9s)}, 9s), OPEN},
        {"by its number, beside one that is refused", ended({number}, {number, request(409, 9s)}, 9s), OPEN},
        {"notes without an end", with(&SeenSubmission::has_had_time, ended({number}, {request(200, 0s)}, 20s)),
         ARRIVED},
        {"an end before anything was sent", ended({}, {}), OPEN},
        {"an end of what nobody can see", with(&SeenSubmission::has_missed_any, ended({}, {})), ARRIVED},
        {"led to a login elsewhere", with(&SeenSubmission::is_out_of_sight, unended(NEW_PUBLICATION, {})), LOST},
    });
}

TEST(SubmissionVerdict, OfANewDraftByItsAddress) {
    expect({
        {"accepted", at_address({listing(200)}, 0s), ARRIVED},
        {"the address came first", at_address({listing({})}, 9s), OPEN},
        {"refused at its address", at_address({listing(400, 5s)}, 9s), REFUSED, FAILED},
        {"only the address tells", at_address({request(400, 1s)}, 1s), ARRIVED},
        {"it may still be sent", at_address({}, 900ms), OPEN},
        {"accepted, no address yet", at_address({listing(200, 1h)}, {}), OPEN},
        {"led to the overview", with(&SeenSubmission::is_elsewhere, at_address({listing(200)}, {})), ARRIVED},
        {"led to a page that says nothing", with(&SeenSubmission::is_elsewhere, at_address({}, {})), OPEN},
    });
    EXPECT_TRUE(judge(at_address({request(200, 1s)}, 1s)).rests_on_address);
    EXPECT_FALSE(judge(at_address({listing(200)}, 1s)).rests_on_address);
}

TEST(SubmissionVerdict, ByTheAnswers) {
    expect({
        {"an edit accepted", answered(EDITED_DRAFT, {request(200, 1s)}), ARRIVED},
        {"one may follow", answered(EDITED_DRAFT, {request(200, 900ms)}), OPEN},
        {"an edit published, without an end", unended(EDITED_PUBLICATION, {listing(200, 5s)}), ARRIVED},
        {"the same, a moment ago", unended(EDITED_PUBLICATION, {listing(200, 4s)}), OPEN},
        {"the same, by what may be a note", unended(EDITED_PUBLICATION, {request(200, 1h)}), OPEN},

        {"refused a moment ago", answered(EDITED_DRAFT, {request(409, 4s)}), OPEN},
        {"an edit refused", answered(EDITED_DRAFT, {request(409, 5s)}), REFUSED, FAILED},
        {"an unclear answer to an edited draft", answered(EDITED_DRAFT, {unclear(request(200, 5s))}), REFUSED, FAILED},
        {"to an edited publication", unended(EDITED_PUBLICATION, {unclear(request(200, 5s))}), REFUSED},
        {"a new design refused", unended(NEW_PUBLICATION, {listing(409, 5s)}), REFUSED, FAILED},
        {"what was refused may be a note", unended(NEW_PUBLICATION, {request(409, 5s)}), REFUSED},
        {"it is one, beside what was accepted", unended(NEW_PUBLICATION, {request(200, 5s), request(409, 5s)}), OPEN},
        {"the connection broke", unended(NEW_PUBLICATION, {listing(0, 5s)}), LOST},
        {"a server error", answered(EDITED_DRAFT, {request(503, 5s)}), LOST, TROUBLE},
    });
}

TEST(SubmissionVerdict, KnowsAPlainRefusalOfTheListing) {
    const PageRequest refused = listing(409, 5s);
    PageRequest led_away = listing(200, 5s);
    led_away.is_led_away = true;
    PageRequest checked = unclear(listing(200, 6s));
    checked.address += u"/check"_s;
    const struct {
        const char* name;
        QList<PageRequest> requests;
        bool is_plain;
    } cases[] = {
        {"by its status", {refused}, true},
        {"by an error in the answer", {unclear(listing(200, 5s))}, true},
        {"the save may still be sent", {request(409, 5s)}, false},
        {"a page for people may show what was saved", {led_away}, false},
        {"a check of the title, and then the save", {checked, listing(200, 5s)}, false},
    };
    for (const auto& test : cases) {
        const SubmissionVerdict verdict = judge(answered(EDITED_DRAFT, test.requests));
        EXPECT_EQ(verdict.refuses_listing, test.is_plain) << test.name;
    }
}

TEST(SubmissionVerdict, OfAnEditNeedsALookWhereItMayRestOnANote) {
    PageRequest change = request(200, 5s);
    change.method = u"PATCH"_s;
    SeenSubmission unseen{.save = EDITED_DRAFT, .has_had_time = true, .has_missed_any = true};
    EXPECT_TRUE(judge(answered(EDITED_DRAFT, {request(200, 5s)})).needs_look);
    EXPECT_TRUE(judge(unended(EDITED_PUBLICATION, {request(200, 5s)})).needs_look);
    EXPECT_TRUE(judge(unseen).needs_look);
    EXPECT_FALSE(judge(answered(EDITED_DRAFT, {request(200, 5s), change})).needs_look);
    EXPECT_FALSE(judge(answered(EDITED_DRAFT, {listing(200, 5s)})).needs_look);
    EXPECT_FALSE(judge(answered(NEW_DRAFT, {request(200, 5s)})).needs_look);
}

TEST(SubmissionVerdict, OfAPageThatSeemsToHaveSentNothing) {
    const auto silent = [](SaveKind save, bool SeenSubmission::*other = nullptr) {
        SeenSubmission seen{.save = save, .has_had_time = true, .is_idle = true, .has_message = true};
        if (!save.edits) seen.sign = save.publishes ? SeenSubmission::EndOfPublishing : SeenSubmission::NewAddress;
        if (other) seen.*other = !(seen.*other);
        return seen;
    };
    expect({
        {"it finds fault with an entry", silent(NEW_PUBLICATION), IGNORED, FAILED},
        {"it may still send it", silent(NEW_PUBLICATION, &SeenSubmission::has_had_time), OPEN},
        {"it has other things to do", silent(NEW_PUBLICATION, &SeenSubmission::is_idle), OPEN},
        {"it says nothing of a new design", silent(NEW_PUBLICATION, &SeenSubmission::has_message), OPEN},
        {"it says nothing of an edit", silent(EDITED_DRAFT, &SeenSubmission::has_message), IGNORED, FAILED},
        {"the site had saved the draft", silent(NEW_DRAFT, &SeenSubmission::had_address), IGNORED},
        {"an edit that nobody can see", silent(EDITED_DRAFT, &SeenSubmission::has_missed_any), ARRIVED},
        {"a new design that nobody can see", silent(NEW_DRAFT, &SeenSubmission::has_missed_any), OPEN},
    });
}
