#include "automation/submission/submission_response.h"

#include "foundation/endpoints.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

SubmissionResponse::Kind kind_of(const PageRequest& request) {
    if (!request.status) return SubmissionResponse::Pending;
    if (*request.status == 0) return SubmissionResponse::Lost;
    if (*request.status >= 500) return SubmissionResponse::ServerError;
    if (request.was_redirected) return SubmissionResponse::Unclear;
    if (*request.status >= 400) return SubmissionResponse::Refused;
    return request.reports_error ? SubmissionResponse::Unclear : SubmissionResponse::Accepted;
}

bool is_accepted(const PageRequest& request) { return kind_of(request) == SubmissionResponse::Accepted; }

/// Returns whether the marketplace refused the request, either by its HTTP status or by an error in the response's
/// JSON. Returns false for a redirect to a web page, since that page may report a successful save.
bool is_clearly_refused(const PageRequest& request) {
    const SubmissionResponse::Kind kind = kind_of(request);
    return kind == SubmissionResponse::Refused || (kind == SubmissionResponse::Unclear && !request.was_redirected);
}

/// Returns whether the request looks like analytics: an accepted POST without the listing's title, to an address that
/// had already accepted a POST before the final click, but received none with the title.
bool is_analytics_request(const PageRequest& request, const QList<PageRequest>& before) {
    if (request.method != u"POST" || request.contains_title || !is_accepted(request)) return false;
    bool is_known = false;
    for (const PageRequest& earlier : before) {
        if (!earlier.has_same_target(request)) continue;
        if (earlier.contains_title) return false;
        is_known |= is_accepted(earlier);
    }
    return is_known;
}

/// Returns whether the request contains the listing's title or uses an HTTP method that is meant only for changes.
bool is_listing_change(const PageRequest& request) {
    return request.contains_title || request.method == u"PUT" || request.method == u"PATCH";
}

}  // namespace

SubmissionResponse::SubmissionResponse(const QList<PageRequest>& requests, const QList<PageRequest>& before) {
    QList<PageRequest> submissions = requests;
    submissions.removeIf([&before](const PageRequest& request) {
        return request.method == u"GET" || !endpoints::is_marketplace(request.address) ||
               is_analytics_request(request, before);
    });
    proves_save_ = std::ranges::any_of(
        submissions, [](const PageRequest& request) { return is_listing_change(request) && is_accepted(request); });
    may_be_saved_ = std::ranges::any_of(submissions, [](const PageRequest& request) {
        return is_listing_change(request) && request.status.value_or(0) / 100 == 2;
    });
    const auto listing = std::find_if(submissions.crbegin(), submissions.crend(),
                                      [](const PageRequest& request) { return request.contains_title; });
    is_for_listing_ = listing != submissions.crend();
    if (is_for_listing_) {
        has_failed_later_ =
            SubmissionResponse(submissions.mid(listing.base() - submissions.cbegin())).kind() > Accepted;
        submissions.removeIf([](const PageRequest& request) { return !request.contains_title; });
        refuses_listing_ = std::ranges::all_of(submissions, is_clearly_refused);
    }
    for (auto request = submissions.cbegin(); request != submissions.cend(); ++request) {
        latest_age_ = std::min(latest_age_, request->age);
        has_accepted_any_ |= kind_of(*request) == Accepted;
        const bool has_succeeded_later =
            std::any_of(request + 1, submissions.cend(), [request](const PageRequest& later) {
                return later.has_same_target(*request) && kind_of(later) == Accepted;
            });
        kind_ = std::max(kind_, has_succeeded_later ? Accepted : kind_of(*request));
    }
}
