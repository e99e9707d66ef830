#pragma once

#include "queue/card_runner.h"
#include "store/list/card_deck.h"

/// Keeps what the runs make of their designs: in their cards, and in the store for who closes without saving, since
/// that takes nothing off the marketplace. GUI thread only.
class DesignKeeper {
public:
    explicit DesignKeeper(CardDeck& deck) : deck_(deck) {}

    /// From the last click on, the design may be online, also when the program or the power fails before the run
    /// reports.
    void begin_submission(const CardRun& run, const SubmissionHold& hold);

    /// Whatever ends the run or the program meanwhile, this stays.
    void keep(const CardRun& run, const KnownDesign& design, const SubmissionHold& hold = {});
    void note(const CardRun& run, const KnownDesign& design, const SubmissionHold& hold = {});  ///< only in the store

private:
    static CardRecord as_sent(const CardRun& run, const KnownDesign& design);

    CardDeck& deck_;
};
