#pragma once

#include "queue/card_runner.h"
#include "store/list/card_deck.h"

/// Recorder of the designs that runs have created or changed. It updates the card and also saves the design in the
/// store: the design stays on the marketplace even if the user doesn't save the card. GUI thread only.
class DesignRecorder {
public:
    explicit DesignRecorder(CardDeck& deck) : deck_(deck) {}

    /// Records that the design may be online. Called before the run submits the design, in case the program crashes
    /// before the run reports its result.
    void record_submission_start(const CardRun& run, const SentListing& listing, const SubmissionGuard& guard);

    /// Saves the design in the store and on the card. The card keeps its Design ID if the user has changed it since.
    void save(const CardRun& run, const KnownDesign& design, const SubmissionGuard& guard = {});
    /// Saves the design in the store, but doesn't change the card.
    void save_to_store(const CardRun& run, const KnownDesign& design, const SubmissionGuard& guard = {});

private:
    static CardRecord submitted_record(const CardRun& run, const KnownDesign& design);

    CardDeck& deck_;
};
