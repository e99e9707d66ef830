#include "automation/submission_answer.h"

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

}  // namespace

SubmissionAnswer::SubmissionAnswer(const QList<PageRequest>& requests) {
    QList<PageRequest> submissions = requests;
    submissions.removeIf([](const PageRequest& request) {
        return request.method == u"GET" || !endpoints::is_marketplace(request.address);
    });
    const auto listing = std::find_if(submissions.crbegin(), submissions.crend(),
                                      [](const PageRequest& request) { return request.carries_title; });
    is_to_listing_ = listing != submissions.crend();
    if (is_to_listing_) {
        has_failed_later_ = SubmissionAnswer(submissions.mid(listing.base() - submissions.cbegin())).kind() > Accepted;
        submissions.removeIf([](const PageRequest& request) { return !request.carries_title; });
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
