#include "automation/submission_outcome.h"

std::optional<FailureKind> failure_of(const steps::Submission& submission, const DesignLook& look) {
    const SubmissionVerdict& verdict = submission.verdict;
    // A page shows a draft just as it shows a published design.
    const bool can_tell = look.shows_any_save() && !look.save.publishes;
    if (verdict.needs_look && !can_tell) return FailureKind::MaybeSubmitted;
    const bool has_no_design = look.finding == DesignLook::NoDesign;
    if (verdict.has_arrived() && !(verdict.rests_on_address && has_no_design)) return std::nullopt;
    const bool may_be_draft = submission.may_be_draft && look.save.publishes;
    if (look.shows_save && !may_be_draft) return std::nullopt;
    if (look.save.edits) {
        // A draft that is saved again does no harm, and neither does what is not there.
        const bool is_harmless =
            look.finding == DesignLook::OldState || (look.finding == DesignLook::AsSent && !look.save.publishes);
        if (!is_harmless) return verdict.failure;
        return verdict.failure == FailureKind::ServerTrouble ? FailureKind::ServerRefusal : FailureKind::Failed;
    }
    if (!look.save.publishes && has_no_design && verdict.kind == SubmissionVerdict::Refused) return FailureKind::Failed;
    return verdict.failure;
}

QString proven_address(const steps::Submission& submission, const DesignLook& look) {
    return submission.is_edit_url_guessed && !look.shows_title() ? QString() : submission.edit_url;
}
