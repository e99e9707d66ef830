/*
 * Checks how evaluate() turns a SubmissionObservation into a verdict on a save. An observation
 * combines the kind of save, the confirmation expected from the page, the condensed responses,
 * their ages and facts such as a timeout. The helpers build typical observations, and expect()
 * compares the final verdicts, treating one that isn't final as a reason to keep waiting. Many
 * cases come in pairs on both sides of a time limit: 1 s where a further request may follow, and 5
 * s where the page may still retry.
 */
#include "automation/submission/submission_verdict.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr SaveKind NEW_DRAFT{};
constexpr SaveKind NEW_PUBLICATION{.publishes = true};
constexpr SaveKind EDITED_DRAFT{.edits = true};
constexpr SaveKind EDITED_PUBLICATION{.edits = true, .publishes = true};

/// The run must keep waiting.
constexpr std::nullopt_t OPEN = std::nullopt;
constexpr auto CONFIRMED = SubmissionVerdict::Confirmed;
constexpr auto ACCEPTED = SubmissionVerdict::Accepted;
constexpr auto NEW_ADDRESS = SubmissionVerdict::NewAddress;
constexpr auto DOUBTFUL = SubmissionVerdict::Doubtful;
constexpr auto UNKNOWN = SubmissionVerdict::Unknown;
constexpr auto SERVER_ERROR = SubmissionVerdict::ServerError;
constexpr auto UNCLEAR = SubmissionVerdict::Unclear;
constexpr auto REFUSED = SubmissionVerdict::Refused;
constexpr auto IGNORED = SubmissionVerdict::Ignored;

// Has no title, so this request may be the save or mere analytics. Many verdicts below depend on
// that doubt.
PageRequest request(std::optional<int> status, std::chrono::milliseconds age) {
    return {.method = u"POST"_s, .address = u"https://shop.example/api"_s, .status = status, .age = age};
}

// The separate address keeps a listing and a plain request in one list from being taken for two
// attempts at the same request.
PageRequest listing(std::optional<int> status, std::chrono::milliseconds age = 0ms) {
    PageRequest listing = request(status, age);
    listing.address += u"/listing"_s;
    listing.contains_title = true;
    return listing;
}

// The status stays as it is, so a 200 can carry an error. The parameter is a copy, and the
// caller's request doesn't change.
PageRequest unclear(PageRequest request) {
    request.reports_error = true;
    return request;
}

SubmissionResponse response_to(const QList<PageRequest>& requests) {
    qputenv("VANTRELLE_MARKETPLACE_HOST", "shop.example");
    return SubmissionResponse(requests);
}

struct Case {
    const char* name;
    SubmissionObservation observation;
    // Empty if the verdict must not be final yet.
    std::optional<SubmissionVerdict::Kind> final_kind;
};

void expect(const QList<Case>& cases) {
    for (const Case& test : cases) {
        const SubmissionVerdict verdict = evaluate(test.observation);
        // The kind of a verdict that isn't final is dropped, so the OPEN cases check just that the
        // run goes on waiting.
        EXPECT_EQ(verdict.is_final ? std::optional(verdict.kind) : std::nullopt, test.final_kind) << test.name;
    }
}

/// Returns the observation of a publication that the page confirmed `age` ago. `at_confirmation` contains the requests
/// recorded until the confirmation, `now` those recorded until now.
SubmissionObservation confirmed(const QList<PageRequest>& at_confirmation, const QList<PageRequest>& now,
                                std::chrono::milliseconds age = 0ms) {
    // The two responses let evaluate() tell what the page knew when it confirmed from what arrived
    // afterwards.
    return {.save = NEW_PUBLICATION,
            .confirmation = SubmissionObservation::EndOfPublishing,
            .response = response_to(now),
            .confirmation_age = age,
            .response_at_confirmation = response_to(at_confirmation)};
}

// Without a confirmation age, the end of publishing is expected but hasn't been seen.
SubmissionObservation unconfirmed(SaveKind save, const QList<PageRequest>& requests) {
    return {.save = save, .confirmation = SubmissionObservation::EndOfPublishing, .response = response_to(requests)};
}

// An empty age means that the page has no new address yet. The save keeps its default, which the
// tests use for a new draft.
SubmissionObservation at_address(const QList<PageRequest>& requests, std::optional<std::chrono::milliseconds> age) {
    return {
        .confirmation = SubmissionObservation::NewAddress, .response = response_to(requests), .confirmation_age = age};
}

// Expects no confirmation, which leaves the responses and their ages to decide.
SubmissionObservation answered(SaveKind save, const QList<PageRequest>& requests) {
    return {.save = save, .response = response_to(requests)};
}

// Takes a pointer to a member, so that a case can switch on one fact inside its initializer. It
// changes and returns a copy.
SubmissionObservation with_fact(bool SubmissionObservation::*fact, SubmissionObservation observation) {
    observation.*fact = true;
    return observation;
}

}  // namespace

// A confirmation covers what the page knew at that time. An unclear response that had already
// arrived doesn't prevent CONFIRMED, but one that was still pending then does: it's OPEN at first,
// as the page may retry, and UNCLEAR once 5 s have passed.
TEST(SubmissionVerdict, OfPublicationDependsOnItsConfirmation) {
    // Lacks the title, as a publication that names the design by its ID does.
    const PageRequest publication = request(200, 5s);
    // An accepted listing makes a confirmation final at once. Without a title, the requests must
    // have been quiet for 5 s: at 4 s the verdict is still open. The acceptance must also precede
    // the confirmation, and no other request may be pending or refused. A timeout ends the wait
    // for quiet, since analytics might go on endlessly. A confirmation without requests counts
    // only if the log may lack some.
    expect({
        {"accepted", confirmed({listing(200)}, {listing(200)}), CONFIRMED},
        {"accepted, but not confirmed yet", unconfirmed(NEW_PUBLICATION, {listing(200, 1h)}), OPEN},
        {"response pending", confirmed({listing({})}, {listing({})}), OPEN},
        {"unclear response before the confirmation", confirmed({unclear(listing(200))}, {unclear(listing(200))}),
         CONFIRMED},
        {"unclear response after the confirmation", confirmed({listing({})}, {unclear(listing(200))}), OPEN},
        {"unclear response after the confirmation, and no retry", confirmed({listing({})}, {unclear(listing(200, 5s))}),
         UNCLEAR},
        {"refused after the confirmation", confirmed({}, {listing(409, 5s)}), REFUSED},

        {"published by ID", confirmed({publication}, {publication}, 5s), CONFIRMED},
        {"published by ID a moment ago", confirmed({publication}, {request(200, 4s)}, 4s), OPEN},
        {"published by ID, accepted after the confirmation", confirmed({request({}, 0s)}, {publication}, 6s), OPEN},
        {"published by ID, another request pending", confirmed({publication}, {publication, request({}, 9s)}, 9s),
         OPEN},
        {"published by ID, another request refused", confirmed({publication}, {publication, request(409, 9s)}, 9s),
         OPEN},
        {"endless analytics requests",
         with_fact(&SubmissionObservation::has_timed_out, confirmed({publication}, {request(200, 0s)}, 20s)),
         CONFIRMED},
        {"confirmed before anything was sent", confirmed({}, {}), OPEN},
        {"confirmed, requests missing from the log",
         with_fact(&SubmissionObservation::may_lack_requests, confirmed({}, {})), CONFIRMED},
        {"redirected to a sign-in on another host",
         with_fact(&SubmissionObservation::is_at_foreign_sign_in, unconfirmed(NEW_PUBLICATION, {})), UNKNOWN},
    });
}

TEST(SubmissionVerdict, OfNewDraftDependsOnItsAddress) {
    // A new address and an accepted listing suffice immediately. If no request has the title, the
    // address counts after 1 s, provided that one request was accepted: 200 beside 400 gives
    // NEW_ADDRESS, 400 alone gives UNCLEAR. At 900 ms the listing may still follow. Without an
    // address, an accepted listing stays open even after 1 h, unless the page has left the design.
    expect({
        {"accepted", at_address({listing(200)}, 0s), ACCEPTED},
        {"new address before the response", at_address({listing({})}, 9s), OPEN},
        {"refused after the new address", at_address({listing(400, 5s)}, 9s), REFUSED},
        {"new address, and the listing can't be found among the requests",
         at_address({request(200, 1s), request(400, 1s)}, 1s), NEW_ADDRESS},
        {"new address, but every request was refused", at_address({request(400, 5s)}, 9s), UNCLEAR},
        {"the listing may still be sent", at_address({}, 900ms), OPEN},
        {"saved, while a check of the title was refused", at_address({listing(200, 6s), listing(409, 5s)}, 5s),
         NEW_ADDRESS},
        {"accepted, no address yet", at_address({listing(200, 1h)}, {}), OPEN},
        {"redirected to the overview",
         with_fact(&SubmissionObservation::has_left_design_page, at_address({listing(200)}, {})), ACCEPTED},
        {"redirected without any request", with_fact(&SubmissionObservation::has_left_design_page, at_address({}, {})),
         OPEN},
    });
}

TEST(SubmissionVerdict, DependsOnTheResponses) {
    // An accepted request without a title leaves an edited draft DOUBTFUL after 1 s, but an edited
    // publication open even after 1 h. An edited publication with an accepted listing is ACCEPTED
    // after 5 s without a confirmation, unless a new message suggests that it was saved as a
    // draft. Refusals also need 5 s. For a new publication, a 409 with the title is REFUSED, while
    // one without it is UNCLEAR.
    expect({
        {"an edit accepted, maybe only analytics", answered(EDITED_DRAFT, {request(200, 1s)}), DOUBTFUL},
        {"a further request may follow", answered(EDITED_DRAFT, {request(200, 900ms)}), OPEN},
        {"an edit published without a confirmation", unconfirmed(EDITED_PUBLICATION, {listing(200, 5s)}), ACCEPTED},
        {"an edit that may have been saved as a draft",
         with_fact(&SubmissionObservation::has_new_message, unconfirmed(EDITED_PUBLICATION, {listing(200, 5s)})), OPEN},
        {"an edit published a moment ago", unconfirmed(EDITED_PUBLICATION, {listing(200, 4s)}), OPEN},
        {"an edit published, maybe only analytics accepted", unconfirmed(EDITED_PUBLICATION, {request(200, 1h)}), OPEN},

        {"refused a moment ago", answered(EDITED_DRAFT, {request(409, 4s)}), OPEN},
        {"an edit refused", answered(EDITED_DRAFT, {request(409, 5s)}), REFUSED},
        {"an unclear response to an edited draft", answered(EDITED_DRAFT, {unclear(request(200, 5s))}), REFUSED},
        {"an unclear response to an edited publication", unconfirmed(EDITED_PUBLICATION, {unclear(request(200, 5s))}),
         UNCLEAR},
        {"a new design refused", unconfirmed(NEW_PUBLICATION, {listing(409, 5s)}), REFUSED},
        {"the refused request may be analytics", unconfirmed(NEW_PUBLICATION, {request(409, 5s)}), UNCLEAR},
        {"one accepted, another one refused", unconfirmed(NEW_PUBLICATION, {request(200, 5s), request(409, 5s)}), OPEN},
        {"connection lost", unconfirmed(NEW_PUBLICATION, {listing(0, 5s)}), UNKNOWN},
        {"a server error", answered(EDITED_DRAFT, {request(503, 5s)}), SERVER_ERROR},
    });
}

TEST(SubmissionVerdict, RecognizesClearRefusalOfListing) {
    const PageRequest refused = listing(409, 5s);
    PageRequest redirected = listing(200, 5s);
    redirected.was_redirected = true;
    // Is 1 s older than the save that follows it in the last case, and gets an address of its own
    // below, so that the save isn't taken for a second attempt at the check.
    PageRequest checked = unclear(listing(200, 6s));
    checked.address += u"/check"_s;
    const struct {
        const char* name;
        QList<PageRequest> requests;
        // Stricter than a refusal as such: for an edited draft, a 409 without the title gives
        // REFUSED, but the listing itself may still be sent, so this must be false.
        bool is_clear;
    } cases[] = {
        {"by its status", {refused}, true},
        {"by an error in the response", {unclear(listing(200, 5s))}, true},
        {"the save may still be sent", {request(409, 5s)}, false},
        {"the page after a redirect may confirm the save", {redirected}, false},
        {"a check of the title, and then the save", {checked, listing(200, 5s)}, false},
    };
    for (const auto& test : cases) {
        const SubmissionVerdict verdict = evaluate(answered(EDITED_DRAFT, test.requests));
        EXPECT_EQ(verdict.refuses_listing, test.is_clear) << test.name;
    }
}

TEST(SubmissionVerdict, IsDoubtfulIfOnlyAnalyticsMayHaveBeenAccepted) {
    PageRequest change = request(200, 5s);
    // A PATCH is used for changes, so its acceptance counts as the save even without a title.
    change.method = u"PATCH"_s;
    // Contains no requests at all, but the log may be incomplete, so the edit may have been sent
    // unseen.
    SubmissionObservation unrecorded{.save = EDITED_DRAFT, .has_timed_out = true, .may_lack_requests = true};
    EXPECT_EQ(evaluate(answered(EDITED_DRAFT, {request(200, 5s)})).kind, DOUBTFUL);
    // This verdict isn't final, as the cases above show for the same save. The comparison concerns
    // its kind alone.
    EXPECT_EQ(evaluate(unconfirmed(EDITED_PUBLICATION, {request(200, 5s)})).kind, DOUBTFUL);
    EXPECT_EQ(evaluate(unrecorded).kind, DOUBTFUL);
    EXPECT_EQ(evaluate(answered(EDITED_DRAFT, {request(200, 5s), change})).kind, ACCEPTED);
    EXPECT_EQ(evaluate(answered(EDITED_DRAFT, {listing(200, 5s)})).kind, ACCEPTED);
    // The doubt applies to edits: the same request gives ACCEPTED for a new draft.
    EXPECT_EQ(evaluate(answered(NEW_DRAFT, {request(200, 5s)})).kind, ACCEPTED);
}

TEST(SubmissionVerdict, OfPageWithoutRecordedRequests) {
    // Starts from a page on which time is up, nothing is pending and a message is shown, then
    // reverses one fact to show its effect.
    const auto without_requests = [](SaveKind save, bool SubmissionObservation::*toggled_fact = nullptr) {
        SubmissionObservation observation{.save = save, .has_timed_out = true, .is_idle = true, .has_message = true};
        // Edits get no expected confirmation, whereas a new design has to reach the end of
        // publishing or a new address.
        if (!save.edits)
            observation.confirmation =
                save.publishes ? SubmissionObservation::EndOfPublishing : SubmissionObservation::NewAddress;
        // Negates the fact instead of setting it, so has_timed_out becomes false here, while
        // was_autosaved becomes true.
        if (toggled_fact) observation.*toggled_fact = !(observation.*toggled_fact);
        return observation;
    };
    // A new design is IGNORED only with a message that explains why nothing was sent; an edit
    // needs none. If requests may be missing from the log, an edit is DOUBTFUL, but a new design
    // stays open, because its confirmation can still appear.
    expect({
        {"the page reports an invalid entry", without_requests(NEW_PUBLICATION), IGNORED},
        {"time remains", without_requests(NEW_PUBLICATION, &SubmissionObservation::has_timed_out), OPEN},
        {"other requests are pending", without_requests(NEW_PUBLICATION, &SubmissionObservation::is_idle), OPEN},
        {"no message about a new design", without_requests(NEW_PUBLICATION, &SubmissionObservation::has_message), OPEN},
        {"no message about an edit", without_requests(EDITED_DRAFT, &SubmissionObservation::has_message), IGNORED},
        {"the site has autosaved the draft", without_requests(NEW_DRAFT, &SubmissionObservation::was_autosaved),
         DOUBTFUL},
        {"an edit that may have been sent unrecorded",
         without_requests(EDITED_DRAFT, &SubmissionObservation::may_lack_requests), DOUBTFUL},
        {"a new design that may have been sent unrecorded",
         without_requests(NEW_DRAFT, &SubmissionObservation::may_lack_requests), OPEN},
    });
}
