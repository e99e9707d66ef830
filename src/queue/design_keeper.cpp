#include "queue/design_keeper.h"

/// Returns the card's content from the start of the run, combined with the new design. The card itself may have changed
/// since then.
CardRecord DesignKeeper::submitted_record(const CardRun& run, const KnownDesign& design) {
    CardRecord submitted = run.record;
    submitted.design = design;
    return submitted;
}

void DesignKeeper::begin_submission(const CardRun& run, const SubmissionGuard& guard) {
    if (!run.card) return;
    const KnownDesign design = run.record.design.submitting(run.listing, run.publishes);
    run.card->apply_run_result(run.record.design, design);
    deck_.begin_submission(*run.card, submitted_record(run, design), guard);
}

void DesignKeeper::save(const CardRun& run, const KnownDesign& design, const SubmissionGuard& guard) {
    if (!run.card) return;
    run.card->apply_run_result(run.record.design, design);
    save_to_store(run, design, guard);
}

void DesignKeeper::save_to_store(const CardRun& run, const KnownDesign& design, const SubmissionGuard& guard) {
    deck_.end_run(*run.card, submitted_record(run, design), design != run.record.design, guard);
}
