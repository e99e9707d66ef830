#include "automation/submission/submission_verdict.h"

namespace {

/// One request may follow the other.
constexpr std::chrono::seconds TIME_TO_FOLLOW{1};

/// The page's own sign counts. But one that shows it before there is an answer, or even before it has sent anything,
/// doesn't know how the publication ends.
bool is_published(const SeenSubmission& seen) {
    if (seen.sign != SeenSubmission::EndOfPublishing || !seen.sign_age) return false;
    const SubmissionAnswer& answer = seen.answer;
    if (!answer.is_to_listing()) {
        // A page that has saved the listing before may publish it by its number alone.
        const bool is_answered = seen.answer_at_sign.has_accepted_any() && answer.kind() == SubmissionAnswer::Accepted;
        return (is_answered && answer.is_quiet_for(TIME_TO_REPEAT)) || seen.has_had_time || seen.has_missed_any;
    }
    if (answer.kind() == SubmissionAnswer::Awaited) return false;
    const bool knew_answer =
        seen.answer_at_sign.is_to_listing() && seen.answer_at_sign.kind() != SubmissionAnswer::Awaited;
    return answer.has_accepted_any() || (answer.kind() == SubmissionAnswer::Unclear && knew_answer);
}

/// A saved design gets an address of its own, or the site goes on to its overview. As a site may show the address
/// before it saves, the answer counts where it is to be seen.
bool is_at_new_address(const SeenSubmission& seen) {
    if (seen.sign != SeenSubmission::NewAddress) return false;
    if (!seen.answer.is_to_listing()) return seen.sign_age >= TIME_TO_FOLLOW;
    return seen.answer.kind() == SubmissionAnswer::Accepted && (seen.sign_age || seen.is_elsewhere);
}

/// Of a page that seems to have sent nothing.
SubmissionVerdict judge_silence(const SeenSubmission& seen) {
    if (!seen.has_had_time) return {};
    // It may have sent it in a way that cannot be watched. That has to do where the page shows no other sign.
    const bool needs_look = seen.has_missed_any && seen.save.edits;
    if (seen.has_missed_any && seen.sign == SeenSubmission::NoSign)
        return {.kind = SubmissionVerdict::Arrived, .may_be_shut_out = true, .needs_look = needs_look};
    if (seen.has_missed_any || !seen.is_idle) return {.needs_look = needs_look};
    // One that says nothing may be sending a new design where nobody sees it, which must not go online twice.
    if (!seen.save.edits && !seen.has_message) return {.may_be_shut_out = true};
    // A site that keeps a new draft by itself may find nothing left to save.
    const bool may_be_saved = !seen.save.edits && !seen.save.publishes && seen.had_address;
    return {.kind = SubmissionVerdict::Ignored,
            .failure = may_be_saved ? FailureKind::MaybeSubmitted : FailureKind::Failed,
            .reason = "The page has sent nothing to the marketplace.",
            .may_be_shut_out = true};
}

/// The marketplace has not taken the design, and the page leaves it so.
SubmissionVerdict judge_failure(const SeenSubmission& seen) {
    if (seen.answer.kind() == SubmissionAnswer::Lost)
        return {.kind = SubmissionVerdict::Lost, .reason = "The connection to the marketplace broke."};
    if (seen.answer.kind() == SubmissionAnswer::ServerError)
        return {.kind = SubmissionVerdict::Lost,
                .failure = FailureKind::ServerTrouble,
                .reason = "The marketplace answered with a server error."};
    // What may have gone online must not go there twice; a draft that is saved again does no harm.
    const bool is_refused = seen.answer.kind() == SubmissionAnswer::Refused;
    const bool is_harmless = seen.save.edits && !seen.save.publishes;
    const bool is_certain = is_refused && (seen.save.edits || seen.answer.is_to_listing());
    return {
        .kind = SubmissionVerdict::Refused,
        .failure = is_certain || is_harmless ? FailureKind::Failed : FailureKind::MaybeSubmitted,
        .reason = is_refused ? "The marketplace refused it." : "The marketplace's answer does not say that it took it.",
        .may_be_shut_out = true,
        .refuses_listing = seen.answer.refuses_listing()};
}

}  // namespace

SubmissionVerdict judge(const SeenSubmission& seen) {
    const SubmissionAnswer& answer = seen.answer;
    if (is_published(seen)) return {.kind = SubmissionVerdict::Arrived, .has_ended = true};
    if (is_at_new_address(seen))
        return {.kind = SubmissionVerdict::Arrived, .rests_on_address = !answer.is_to_listing()};
    if (seen.is_out_of_sight)
        return {.kind = SubmissionVerdict::Lost, .reason = "The marketplace asked for the login."};
    if (answer.kind() == SubmissionAnswer::None) return judge_silence(seen);

    // Beside what creates a new design, a page may send much that matters to nobody.
    const bool is_new = seen.sign != SeenSubmission::NoSign && !seen.save.edits;
    if (is_new && answer.has_accepted_any()) return {};
    if (answer.is_failure()) return answer.is_quiet_for(TIME_TO_REPEAT) ? judge_failure(seen) : SubmissionVerdict();
    // What follows an accepted listing may be its publication, by its number alone.
    if (seen.save.publishes && answer.may_be_half_done()) return {};
    const bool needs_look = seen.save.edits && !answer.proves_save();
    // A look can't tell a published design from a draft, so only the end of publishing proves it.
    if (needs_look && seen.save.publishes && answer.has_accepted_any()) return {.needs_look = true};
    const auto time = seen.sign == SeenSubmission::NoSign ? TIME_TO_FOLLOW : TIME_TO_REPEAT;
    if (answer.kind() == SubmissionAnswer::Accepted && answer.is_quiet_for(time))
        return {.kind = SubmissionVerdict::Arrived, .needs_look = needs_look};
    return {};
}
