#include "queue/design_keeper.h"

/// What a run has put online stays as it is there, whatever the card says by then.
CardRecord DesignKeeper::as_sent(const CardRun& run, const KnownDesign& design) {
    CardRecord sent = run.record;
    sent.design = design;
    return sent;
}

void DesignKeeper::begin_submission(const CardRun& run, const SubmissionHold& hold) {
    if (!run.card) return;
    const KnownDesign design = run.record.design.submitting(run.listing, run.publishes);
    run.card->take_from_run(run.record.design, design);
    deck_.begin_submission(*run.card, as_sent(run, design), hold);
}

void DesignKeeper::keep(const CardRun& run, const KnownDesign& design, const SubmissionHold& hold) {
    if (!run.card) return;
    run.card->take_from_run(run.record.design, design);
    note(run, design, hold);
}

void DesignKeeper::note(const CardRun& run, const KnownDesign& design, const SubmissionHold& hold) {
    deck_.end_run(*run.card, as_sent(run, design), design != run.record.design, hold);
}
