#include "automation/submission_outcome.h"

std::optional<FailureKind> failure_of(const steps::Submission& submission, const DesignCheck& check) {
    const SubmissionVerdict& verdict = submission.verdict;
    // The page of a saved design looks the same for drafts and published designs. It can therefore confirm that a draft
    // was saved, but not that a design was published.
    const bool is_proven = check.confirms_save && !check.save.publishes;
    if (verdict.needs_check && !is_proven) return FailureKind::Unconfirmed;
    const bool has_no_design = check.finding == DesignCheck::NotFound;
    const bool is_unproven_address = verdict.relies_on_address && (has_no_design || !check.is_conclusive());
    if (verdict.is_accepted() && !is_unproven_address) {
        // The marketplace may have refused an edit with a response that looks successful. So the outcome is unknown if
        // nothing confirms a published edit, or if the check of an edited draft is inconclusive.
        const bool is_unconfirmed = check.save.is_edited_draft()
                                        ? !check.is_conclusive()
                                        : !check.confirms_publication && !check.is_submission_missing();
        return is_unconfirmed ? std::optional(FailureKind::Unconfirmed) : std::nullopt;
    }
    const bool may_be_draft = submission.may_be_draft && check.save.publishes;
    if (check.confirms_save && !may_be_draft) {
        // The marketplace may have refused to publish the design, but saved it as a draft.
        const bool is_unconfirmed = verdict.seems_refused() && !check.confirms_publication;
        return is_unconfirmed ? std::optional(FailureKind::Unconfirmed) : std::nullopt;
    }
    if (check.save.edits) {
        // Running the listing again is safe if the page still shows the old version, or if the run would only save the
        // same draft again.
        const bool is_harmless =
            check.finding == DesignCheck::Unchanged || (check.finding == DesignCheck::AsSent && !check.save.publishes);
        if (!is_harmless) return verdict.failure;
        return verdict.failure == FailureKind::UnconfirmedServerError ? FailureKind::FailedServerError
                                                                      : FailureKind::Failed;
    }
    if (!check.save.publishes && has_no_design && verdict.kind == SubmissionVerdict::Refused)
        return FailureKind::Failed;
    return verdict.failure;
}

QString confirmed_edit_url(const steps::Submission& submission, const DesignCheck& check) {
    return submission.is_edit_url_guessed && !check.shows_title() ? QString() : submission.edit_url;
}
