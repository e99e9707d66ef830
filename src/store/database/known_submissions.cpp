#include "store/database/known_submissions.h"

#include <QHash>

namespace {

QString address_of(const KnownDesign& design) { return design.is_there() ? design.edit_url : design.removed_url; }

/// Not two different designs. Where an address is missing, they have to show the same picture.
bool is_same_listing(const CardRecord& staying, const CardRecord& replaced) {
    const KnownDesign& design = replaced.design.of_listing();
    const QString address = address_of(design);
    const QString other = address_of(staying.design.of_listing());
    if (!address.isEmpty() && !other.isEmpty()) return address == other;
    const Mark picture = design.latest().front_path;
    return picture == 0 ? replaced.image_path == staying.image_path : picture == mark_of_name(staying.image_path);
}

/// false: it knows the newest already.
bool learn(CardRecord& staying, const CardRecord& replaced) {
    const KnownDesign& design = replaced.design.of_listing();
    if (!design.was_sent_after(staying.design.of_listing()) || !is_same_listing(staying, replaced)) return false;
    KnownDesign named = staying.design;  // by the user, instead of what the listing has sent
    const bool names_another = named.own && !named.was_sent();
    named.own.reset();
    staying.design = names_another ? design.followed_by(named, false) : design;
    staying.automation_status = replaced.automation_status;
    staying.status_note = replaced.status_note;
    return true;
}

}  // namespace

OnlineFacts facts_that_stay(const QList<StoredCard>& staying, const OnlineFacts& replaced) {
    QHash<QString, StoredCard> present;
    for (const StoredCard& card : staying)
        if (card.data) present.insert(card.id, card);
    OnlineFacts facts;
    const auto leave_trace = [&](const EarlierListing& trace) {
        const auto card = present.constFind(trace.id);
        const auto told = card == present.cend() ? std::nullopt : EarlierListing::of(card->id, *card->data);
        if (!told || !told->tells_the_same_as(trace)) facts.traces.append(trace.as_trace());  // else it says so itself
    };
    for (const StoredCard& listing : replaced.listings) {
        if (!listing.data) continue;
        const auto card = present.find(listing.id);
        if (card != present.end() && learn(*card->data, *listing.data)) facts.listings.append(*card);
        if (const auto trace = EarlierListing::of(listing.id, *listing.data)) leave_trace(*trace);
    }
    for (const EarlierListing& trace : replaced.traces) leave_trace(trace);
    return facts;
}
