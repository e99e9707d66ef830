#include "automation/submission/submission_verdict.h"

namespace {

/// Time within which the page may send another request after a response.
constexpr std::chrono::seconds FOLLOW_UP_DELAY{1};

/// Returns whether the submission changes an existing design: in an edit, or after the site has autosaved a new draft.
bool is_update(const SubmissionObservation& observation) { return observation.save.edits || observation.was_autosaved; }

/// Returns whether the design has been published. Before the timeout, the page's confirmation alone is enough only if
/// some requests may not have been recorded: it may appear before the marketplace has responded.
bool is_published(const SubmissionObservation& observation) {
    if (observation.confirmation != SubmissionObservation::EndOfPublishing || !observation.confirmation_age)
        return false;
    const SubmissionResponse& response = observation.response;
    if (!response.is_for_listing()) {
        // The request that publishes a saved design may contain only the design's ID. So a response counts even if its
        // request didn't contain the title.
        const bool is_answered =
            observation.response_at_confirmation.has_accepted_any() && response.kind() == SubmissionResponse::Accepted;
        return (is_answered && response.is_quiet_for(RETRY_WINDOW)) || observation.has_timed_out ||
               observation.may_lack_requests;
    }
    if (response.kind() == SubmissionResponse::Pending) return false;
    const bool had_response = observation.response_at_confirmation.is_for_listing() &&
                              observation.response_at_confirmation.kind() != SubmissionResponse::Pending;
    return response.has_accepted_any() || (response.kind() == SubmissionResponse::Unclear && had_response);
}

/// Returns whether the browser's address shows that a new design was saved: the address is either the design's own or
/// probably that of the site's overview. A site may change the address before it saves the design. So if the request
/// with the listing was recorded, its response must confirm the save. Otherwise, only the design's own address counts,
/// and the recorded requests must not all have failed, since any of them may contain the design.
bool is_at_new_address(const SubmissionObservation& observation) {
    if (observation.confirmation != SubmissionObservation::NewAddress) return false;
    if (!observation.response.is_for_listing()) {
        const bool have_all_failed = observation.response.is_failure() && !observation.response.has_accepted_any();
        return !have_all_failed && observation.confirmation_age >= FOLLOW_UP_DELAY;
    }
    return observation.response.kind() == SubmissionResponse::Accepted &&
           (observation.confirmation_age || observation.has_left_design_page);
}

/// Evaluates a submission for which no request was recorded that could have submitted the listing.
SubmissionVerdict evaluate_missing_request(const SubmissionObservation& observation) {
    if (!observation.has_timed_out) return {};
    // If some requests weren't recorded, the page may have sent the changes in one of them. Only a check of the saved
    // design can confirm that.
    const bool needs_check = observation.may_lack_requests && is_update(observation);
    // If some requests weren't recorded, the page has probably sent the listing in one of them. Assume that it has if
    // this kind of submission shows no confirmation, since there is nothing else to wait for.
    if (observation.may_lack_requests && observation.confirmation == SubmissionObservation::NoConfirmation)
        return {.kind = SubmissionVerdict::Accepted, .may_be_signed_out = true, .needs_check = needs_check};
    if (observation.may_lack_requests || !observation.is_idle) return {.needs_check = needs_check};
    // If the page of a new design shows no message, keep waiting: it may still be sending the listing in an unrecorded
    // request, and a retry could publish the design twice. But let the caller check whether the sign-in has expired,
    // which would also explain why no request was recorded.
    if (!observation.save.edits && !observation.has_message) return {.may_be_signed_out = true};
    // If the site has already autosaved the new draft, the page may have had nothing left to send. So a missing request
    // isn't necessarily a failure.
    const bool may_be_saved = !observation.save.edits && !observation.save.publishes && observation.was_autosaved;
    return {.kind = SubmissionVerdict::Ignored,
            .failure = may_be_saved ? FailureKind::Unconfirmed : FailureKind::Failed,
            .reason = "The page did not send anything to the marketplace.",
            .may_be_signed_out = true};
}

/// Classifies a failed submission. Call this only after the page has had time to retry it.
SubmissionVerdict classify_failure(const SubmissionObservation& observation) {
    if (observation.response.kind() == SubmissionResponse::Lost)
        return {.kind = SubmissionVerdict::Lost, .reason = "The connection to the marketplace was lost."};
    if (observation.response.kind() == SubmissionResponse::ServerError)
        return {.kind = SubmissionVerdict::Lost,
                .failure = FailureKind::UnconfirmedServerError,
                .reason = "The marketplace returned a server error."};
    const bool is_refused = observation.response.kind() == SubmissionResponse::Refused;
    // Saving an edited draft again does no harm, even if the marketplace has saved it despite the failure.
    const bool is_harmless = observation.save.edits && !observation.save.publishes;
    const bool is_certain = is_refused && (observation.save.edits || observation.response.is_for_listing());
    // Report other failures as unconfirmed, since the design may have been saved despite them. Otherwise, the listing
    // could be submitted twice.
    return {.kind = SubmissionVerdict::Refused,
            .failure = is_certain || is_harmless ? FailureKind::Failed : FailureKind::Unconfirmed,
            .reason = is_refused ? "The marketplace rejected it."
                                 : "The marketplace's response does not confirm the submission.",
            .may_be_signed_out = true,
            .refuses_listing = observation.response.refuses_listing()};
}

}  // namespace

SubmissionVerdict evaluate(const SubmissionObservation& observation) {
    const SubmissionResponse& response = observation.response;
    if (is_published(observation)) return {.kind = SubmissionVerdict::Accepted, .confirms_publication = true};
    if (is_at_new_address(observation))
        return {.kind = SubmissionVerdict::Accepted, .relies_on_address = !response.is_for_listing()};
    if (observation.is_at_foreign_sign_in)
        return {.kind = SubmissionVerdict::Lost, .reason = "The marketplace requires you to sign in again."};
    if (response.kind() == SubmissionResponse::None) return evaluate_missing_request(observation);

    // The page for a new design may also send unrelated requests, so an accepted request doesn't prove that the design
    // was submitted. If the page shows a confirmation after this kind of submission, keep waiting for it.
    const bool is_new = observation.confirmation != SubmissionObservation::NoConfirmation && !observation.save.edits;
    if (is_new && response.has_accepted_any()) return {};
    if (response.is_failure())
        return response.is_quiet_for(RETRY_WINDOW) ? classify_failure(observation) : SubmissionVerdict();
    // The listing was accepted, but another request failed or is still pending. It may be the request that publishes
    // the design, so keep waiting for its response, a retry or the page's confirmation.
    if (observation.save.publishes && response.may_be_unpublished()) return {};
    const bool needs_check = is_update(observation) && !response.proves_save();
    // The accepted request may have been only analytics, so keep waiting for the page's confirmation. If none appears,
    // `needs_check` makes the submission count as unconfirmed, since a check of the saved design can't show whether the
    // edit was published.
    if (needs_check && observation.save.publishes && response.has_accepted_any()) return {.needs_check = true};
    const auto time =
        observation.confirmation == SubmissionObservation::NoConfirmation ? FOLLOW_UP_DELAY : RETRY_WINDOW;
    if (response.kind() == SubmissionResponse::Accepted && response.is_quiet_for(time))
        return {.kind = SubmissionVerdict::Accepted, .needs_check = needs_check};
    return {};
}
