#include "store/database/known_submissions.h"

#include <QHash>

namespace {

QString edit_url_of(const KnownDesign& design) { return design.has_edit_url() ? design.edit_url : design.removed_url; }

/// Returns whether both designs have the same edit URL or, if one is unknown, `kept` has the submitted front picture.
bool is_same_listing(const CardRecord& kept, const CardRecord& replaced) {
    const KnownDesign& design = replaced.design.submitted_design();
    const QString replaced_url = edit_url_of(design);
    const QString kept_url = edit_url_of(kept.design.submitted_design());
    if (!replaced_url.isEmpty() && !kept_url.isEmpty()) return replaced_url == kept_url;
    const Fingerprint picture = design.latest().front_path;
    return picture == 0 ? replaced.image_path == kept.image_path : picture == fingerprint_of_name(kept.image_path);
}

/// Copies the design and status from `replaced` to `kept` if `replaced` is a later submission of the same listing.
/// Keeps another Design ID that the user has entered after an earlier submission. Returns whether `kept` has changed.
bool adopt_if_newer(CardRecord& kept, const CardRecord& replaced) {
    const KnownDesign& design = replaced.design.submitted_design();
    if (!design.was_submitted_after(kept.design.submitted_design()) || !is_same_listing(kept, replaced)) return false;
    KnownDesign entered = kept.design;
    const bool has_entered_other_id = entered.previous_design && !entered.was_submitted();
    entered.previous_design.reset();
    kept.design = has_entered_other_id ? design.with_entered_id(entered, false) : design;
    kept.automation_status = replaced.automation_status;
    kept.status_note = replaced.status_note;
    return true;
}

}  // namespace

KnownSubmissions merge_submissions(const QList<StoredCard>& kept, const KnownSubmissions& replaced) {
    QHash<QString, StoredCard> present;
    for (const StoredCard& card : kept)
        if (card.data) present.insert(card.id, card);
    KnownSubmissions merged;
    const auto keep_unless_contained = [&](const PastSubmission& submission) {
        const auto card = present.constFind(submission.id);
        const auto own = card == present.cend() ? std::nullopt : PastSubmission::from_record(card->id, *card->data);
        if (!own || !own->is_same_submission(submission)) merged.past.append(submission.as_archived());
    };
    for (const StoredCard& listing : replaced.listings) {
        if (!listing.data) continue;
        const auto card = present.find(listing.id);
        if (card != present.end() && adopt_if_newer(*card->data, *listing.data)) merged.listings.append(*card);
        if (const auto submission = PastSubmission::from_record(listing.id, *listing.data))
            keep_unless_contained(*submission);
    }
    for (const PastSubmission& submission : replaced.past) keep_unless_contained(submission);
    return merged;
}
