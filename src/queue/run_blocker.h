#pragma once

#include "queue/queue_message.h"
#include "store/records/card_status.h"

/// Why a card does not run now.
struct Obstacle {
    enum Kind {
        None,
        InQueue,        ///< or running: it has had its turn, or waits for it
        AwaitsTexts,    ///< a service writes them, or the user does: others go first
        OldTexts,       ///< a service was asked for new ones, which did not come
        UnaskedDraft,   ///< became an edit in the queue, and nobody has agreed that a published design becomes a draft
        UnaskedOffers,  ///< its draft has more than its template by now, and nobody has agreed that this goes on sale
        Uploaded,
        MaybeSubmitted,
        NoArtwork,        ///< the file that a new listing needs is not there
        UnusableArtwork,  ///< a file is there, and the marketplace would refuse it
        NoTemplate,
        TextsMissing
    };

    Kind kind = None;
    QString details = {};  ///< more about it, for people; without an obstacle, what is not as recommended

    QueueMessage message(int card_number) const;  ///< for who wanted the card to run

    // What becomes of a card that could not run at its turn
    CardStatus::Kind outcome() const;
    QString reason() const;
};
