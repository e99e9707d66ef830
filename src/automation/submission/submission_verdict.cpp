#include "automation/submission/submission_verdict.h"

namespace {

/// Time within which the page may send another request after a response.
constexpr std::chrono::seconds FOLLOW_UP_DELAY{1};

/// Returns whether the submission changes an existing design: in an edit, or after the site has autosaved a new draft.
bool is_update(const SubmissionObservation& observation) { return observation.save.edits || observation.was_autosaved; }

/// Returns whether the page has shown a message instead of the end of publishing. The message may say that the design
/// was only saved as a draft.
bool shows_message_instead(const SubmissionObservation& observation) {
    return observation.save.publishes && observation.has_new_message;
}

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
    if (observation.response.kind() == SubmissionResponse::Accepted)
        return observation.confirmation_age || observation.has_left_design_page;
    // The site may have saved the listing and refused only another request with its title, such as a check of it.
    return observation.confirmation_age && observation.response.has_accepted_any() &&
           observation.response.is_failure() && observation.response.is_quiet_for(RETRY_WINDOW);
}

/// Evaluates a submission for which no request was recorded that could have submitted the listing.
SubmissionVerdict evaluate_missing_request(const SubmissionObservation& observation) {
    if (!observation.has_timed_out) return {};
    if (observation.may_lack_requests) {
        // The page may have sent the listing in a request that wasn't recorded. If it shows no confirmation after this
        // kind of submission, there is nothing else to wait for.
        const bool is_final = observation.confirmation == SubmissionObservation::NoConfirmation;
        const bool is_doubtful = is_final || is_update(observation) || shows_message_instead(observation);
        return {.kind = is_doubtful ? SubmissionVerdict::Doubtful : SubmissionVerdict::Unknown,
                .is_final = is_final,
                .may_be_signed_out = is_final};
    }
    if (!observation.is_idle) return {};
    // If the page of a new design shows no message, keep waiting: it may still be sending the listing in an unrecorded
    // request, and a retry could publish the design twice. But let the caller check whether the sign-in has expired,
    // which would also explain why no request was recorded.
    if (!observation.save.edits && !observation.has_message) return {.may_be_signed_out = true};
    // If the site has already autosaved the new draft, the page may have had nothing left to send.
    const bool may_be_saved = !observation.save.edits && !observation.save.publishes && observation.was_autosaved;
    return {.kind = may_be_saved ? SubmissionVerdict::Doubtful : SubmissionVerdict::Ignored,
            .is_final = true,
            .reason = "The page did not send anything to the marketplace.",
            .may_be_signed_out = true};
}

/// Classifies a failed submission. Call this only after the page has had time to retry it.
SubmissionVerdict classify_failure(const SubmissionObservation& observation) {
    if (observation.response.kind() == SubmissionResponse::Lost)
        return {.is_final = true, .reason = "The connection to the marketplace was lost."};
    if (observation.response.kind() == SubmissionResponse::ServerError)
        return {.kind = SubmissionVerdict::ServerError,
                .is_final = true,
                .reason = "The marketplace returned a server error."};
    const bool is_refused = observation.response.kind() == SubmissionResponse::Refused;
    // Unless the marketplace has clearly refused the listing, it may have saved the design, and another run could
    // create a second one. Saving an edited draft again does no harm. But if the marketplace has saved the draft and
    // refused only something else, such as a check of its title, every run would save it again and fail.
    const bool is_certain = observation.save.is_edited_draft()
                                ? !observation.response.may_be_saved()
                                : is_refused && (observation.save.edits || observation.response.is_for_listing());
    return {.kind = is_certain ? SubmissionVerdict::Refused : SubmissionVerdict::Unclear,
            .is_final = true,
            .reason = is_refused ? "The marketplace rejected it."
                                 : "The marketplace's response does not confirm the submission.",
            .may_be_signed_out = true,
            .refuses_listing = observation.response.refuses_listing()};
}

}  // namespace

SubmissionVerdict evaluate(const SubmissionObservation& observation) {
    const SubmissionResponse& response = observation.response;
    if (is_published(observation)) return {.kind = SubmissionVerdict::Confirmed, .is_final = true};
    if (is_at_new_address(observation)) {
        const bool is_accepted = response.is_for_listing() && response.kind() == SubmissionResponse::Accepted;
        return {.kind = is_accepted ? SubmissionVerdict::Accepted : SubmissionVerdict::NewAddress, .is_final = true};
    }
    if (observation.is_at_foreign_sign_in)
        return {.is_final = true, .reason = "The marketplace requires you to sign in again."};
    if (response.kind() == SubmissionResponse::None) return evaluate_missing_request(observation);

    // The page for a new design may also send unrelated requests, so an accepted request doesn't prove that the design
    // was submitted. If the page shows a confirmation after this kind of submission, keep waiting for it.
    const bool is_new = observation.confirmation != SubmissionObservation::NoConfirmation && !observation.save.edits;
    if (is_new && response.has_accepted_any())
        return {.kind = shows_message_instead(observation) ? SubmissionVerdict::Doubtful : SubmissionVerdict::Unknown};
    if (response.is_failure())
        return response.is_quiet_for(RETRY_WINDOW) ? classify_failure(observation) : SubmissionVerdict();
    // The listing was accepted, but another request failed or is still pending. It may be the request that publishes
    // the design, so keep waiting for its response, a retry or the page's confirmation.
    if (observation.save.publishes && response.may_be_unpublished()) return {};
    // The accepted request may have been only analytics, or may only have saved a draft. For a publication, keep
    // waiting for the page's confirmation, since a check of the saved design can't show whether the edit was published.
    const bool is_doubtful = shows_message_instead(observation) || (is_update(observation) && !response.proves_save());
    if (is_doubtful && observation.save.publishes && response.has_accepted_any())
        return {.kind = SubmissionVerdict::Doubtful};
    const auto time =
        observation.confirmation == SubmissionObservation::NoConfirmation ? FOLLOW_UP_DELAY : RETRY_WINDOW;
    if (response.kind() == SubmissionResponse::Accepted && response.is_quiet_for(time))
        return {.kind = is_doubtful ? SubmissionVerdict::Doubtful : SubmissionVerdict::Accepted, .is_final = true};
    return {};
}
