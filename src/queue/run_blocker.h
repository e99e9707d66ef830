#pragma once

#include "queue/queue_message.h"
#include "store/records/card_status.h"

class Card;

/// Reason why a card can't run now.
struct RunBlocker {
    enum Kind {
        None,
        InQueue,           ///< the card is queued or running, or can't be queued until the current queue has finished
        AwaitsTexts,       ///< a service is still writing texts, or the user is still typing, so other cards run first
        OutdatedTexts,     ///< a service has failed to deliver new texts, so the card still has the old ones
        UnapprovedDraft,   ///< the design may be published, and the user hasn't approved turning it into a draft
        UnapprovedOffers,  ///< the draft has products or countries that aren't in its template, and the user hasn't
                           ///< approved them
        Uploaded,
        Unconfirmed,      ///< the listing may already have been submitted, or a queued card has lost its Design ID
        NoArtwork,        ///< the image file of a new listing is missing
        UnusableArtwork,  ///< the artwork check has rejected a file
        NoTemplate,
        TextsMissing
    };

    Kind kind = None;
    QString details = {};  ///< explanation for the user; if `kind` is None, warnings about the artwork

    QueueMessage message(int card_number) const;  ///< shown when the user tries to run the card

    // Status and note of a queued card that couldn't run when its turn came
    CardStatus::Kind outcome() const;
    QString reason(const Card& card) const;
};
