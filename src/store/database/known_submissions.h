#pragma once

#include "store/database/store_changes.h"
#include "store/records/past_submission.h"

#include <QList>

/// What is known of listings on the marketplace: those that may have been sent, each with its data, and what is left of
/// others.
struct OnlineFacts {
    QList<StoredCard> listings{};
    QList<EarlierListing> traces{};
};

/// Whoever puts listings in the place of others, with a backup or another computer's store, brings their texts back,
/// but never the marketplace. Of a listing that both sides know, its design and status come from the side that sent it
/// last. Gives those of the staying listings that change by that, as they are then, and a trace of every other one that
/// was sent.
OnlineFacts facts_that_stay(const QList<StoredCard>& staying, const OnlineFacts& replaced);
