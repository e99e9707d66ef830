#include "queue/design_recorder.h"

/// Returns the card's content from the start of the run, combined with the new design. The card itself may have changed
/// since then.
CardRecord DesignRecorder::submitted_record(const CardRun& run, const KnownDesign& design) {
    CardRecord submitted = run.record;
    submitted.design = design;
    return submitted;
}

void DesignRecorder::record_submission_start(const CardRun& run, const SentListing& listing,
                                             const SubmissionGuard& guard) {
    if (!run.card) return;
    const KnownDesign design = run.record.design.submitting(listing, run.publishes);
    run.card->apply_run_result(run.record.design, design);
    deck_.record_submission_start(*run.card, submitted_record(run, design), guard);
}

void DesignRecorder::save(const CardRun& run, const KnownDesign& design, const SubmissionGuard& guard) {
    if (!run.card) return;
    run.card->apply_run_result(run.record.design, design);
    save_to_store(run, design, guard);
}

void DesignRecorder::save_to_store(const CardRun& run, const KnownDesign& design, const SubmissionGuard& guard) {
    deck_.record_run_outcome(*run.card, submitted_record(run, design), design != run.record.design, guard);
}
