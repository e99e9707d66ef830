#pragma once

#include "store/database/store_changes.h"
#include "store/records/past_submission.h"

#include <QList>

/// Submissions that are known from a card store or from the card list.
struct KnownSubmissions {
    QList<StoredCard> listings{};  ///< listings with their records; some may never have been submitted
    QList<PastSubmission> past{};  ///< other submissions, for example of deleted listings
};

/// Merges the submissions of `replaced` listings into the `kept` listings that take their place, for example when a
/// backup is restored. The texts always come from `kept`. If both contain the same listing, the design and status come
/// from the later submission, except for another Design ID that the user has entered after the earlier one. Returns the
/// `kept` listings that have changed, and the submissions in `replaced` that `kept` lacks.
KnownSubmissions merge_submissions(const QList<StoredCard>& kept, const KnownSubmissions& replaced);
