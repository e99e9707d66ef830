#include "automation/submission/submission_response.h"

#include "foundation/endpoints.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

SubmissionAnswer::Kind kind_of(const PageRequest& request) {
    if (!request.status) return SubmissionAnswer::Awaited;
    if (*request.status == 0) return SubmissionAnswer::Lost;
    if (*request.status >= 500) return SubmissionAnswer::ServerError;
    if (request.is_led_away) return SubmissionAnswer::Unclear;
    if (*request.status >= 400) return SubmissionAnswer::Refused;
    return request.names_error ? SubmissionAnswer::Unclear : SubmissionAnswer::Accepted;
}

bool is_accepted(const PageRequest& request) { return kind_of(request) == SubmissionAnswer::Accepted; }

/// A page for people may say just as well that it was saved.
bool is_plainly_refused(const PageRequest& request) {
    const SubmissionAnswer::Kind kind = kind_of(request);
    return kind == SubmissionAnswer::Refused || (kind == SubmissionAnswer::Unclear && !request.is_led_away);
}

/// Most sites note what their visitors do, and send all notes to the same address.
bool is_known_note(const PageRequest& request, const QList<PageRequest>& before) {
    if (request.method != u"POST" || request.carries_title || !is_accepted(request)) return false;
    bool is_known = false;
    for (const PageRequest& earlier : before) {
        if (!earlier.repeats(request)) continue;
        if (earlier.carries_title) return false;
        is_known |= is_accepted(earlier);
    }
    return is_known;
}

/// What holds the listing, or is sent in a way that is only for changes.
bool is_no_note(const PageRequest& request) {
    return request.carries_title || request.method == u"PUT" || request.method == u"PATCH";
}

}  // namespace

SubmissionAnswer::SubmissionAnswer(const QList<PageRequest>& requests, const QList<PageRequest>& before) {
    QList<PageRequest> submissions = requests;
    submissions.removeIf([&before](const PageRequest& request) {
        return request.method == u"GET" || !endpoints::is_marketplace(request.address) ||
               is_known_note(request, before);
    });
    proves_save_ = std::ranges::any_of(
        submissions, [](const PageRequest& request) { return is_no_note(request) && is_accepted(request); });
    const auto listing = std::find_if(submissions.crbegin(), submissions.crend(),
                                      [](const PageRequest& request) { return request.carries_title; });
    is_to_listing_ = listing != submissions.crend();
    if (is_to_listing_) {
        has_failed_later_ = SubmissionAnswer(submissions.mid(listing.base() - submissions.cbegin())).kind() > Accepted;
        submissions.removeIf([](const PageRequest& request) { return !request.carries_title; });
        refuses_listing_ = std::ranges::all_of(submissions, is_plainly_refused);
    }
    for (auto request = submissions.cbegin(); request != submissions.cend(); ++request) {
        latest_age_ = std::min(latest_age_, request->age);
        has_accepted_any_ |= kind_of(*request) == Accepted;
        const bool is_mended = std::any_of(request + 1, submissions.cend(), [request](const PageRequest& later) {
            return later.repeats(*request) && kind_of(later) == Accepted;
        });
        kind_ = std::max(kind_, is_mended ? Accepted : kind_of(*request));
    }
}
