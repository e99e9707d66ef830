#include "store/records/known_design.h"

#include "foundation/clock.h"
#include "foundation/normalize.h"

using namespace Qt::StringLiterals;

namespace {

const QString DRAFT = u"Save Draft"_s;
const QString PUBLISHED = u"Publish"_s;

QString id_in(const QString& edit_url) { return edit_url.isNull() ? QString() : edit_url.section(u'/', -2, -2); }

/// Returns the local time with its offset from UTC, since computers in different time zones may share the listings.
QString now() {
    const QDateTime time = clock_time::local_now();
    return time.toOffsetFromUtc(time.offsetFromUtc()).toString(Qt::ISODateWithMs);
}

/// Converts a stored time to milliseconds since 1970. Returns 0 if the time is missing or unreadable.
qint64 to_milliseconds(const QString& sent_at) {
    const QDateTime time = QDateTime::fromString(sent_at, Qt::ISODateWithMs);
    return time.isValid() ? time.toMSecsSinceEpoch() : 0;
}

}  // namespace

KnownDesign KnownDesign::entered_by_user(const QString& text) {
    KnownDesign design;
    design.edit_url = normalize_edit_url(text);
    design.design_id = text.isEmpty() ? QString() : text;
    return design;
}

void KnownDesign::fill_in_missing() {
    design_id = design_id.trimmed();
    edit_url = normalize_edit_url(edit_url);
    if (design_id.isEmpty())
        design_id = id_in(edit_url);
    else if (edit_url.isNull())
        edit_url = normalize_edit_url(design_id);
}

KnownDesign KnownDesign::with_entered_id(const KnownDesign& entered, bool may_be_found) const {
    const KnownDesign& submitted = submitted_design();
    if (!submitted.was_submitted()) return entered;
    if (!entered.has_edit_url()) return submitted.without_edit_url();
    if (entered.edit_url == submitted.edit_url || entered.edit_url == submitted.removed_url)
        return submitted.with_id_of(entered);
    const bool was_url_known = submitted.has_edit_url() || !submitted.removed_url.isEmpty();
    if (!was_url_known && may_be_found) {
        KnownDesign found = submitted.with_id_of(entered).confirmed();
        found.sent_action = {};  // unknown: the user may have published the design on the marketplace
        return found;
    }
    KnownDesign design = entered;
    design.previous_design = submitted;
    return design;
}

KnownDesign KnownDesign::without_edit_url() const {
    KnownDesign design = *this;
    if (has_edit_url()) design.removed_url = edit_url;
    design.edit_url = design.design_id = {};
    design.may_be_online_without_url = true;
    return design;
}

KnownDesign KnownDesign::with_id_of(const KnownDesign& entered) const {
    KnownDesign design = *this;
    design.edit_url = entered.edit_url;
    design.design_id = entered.design_id;
    design.removed_url = {};
    design.may_be_online_without_url = false;
    return design;
}

/// Returns whether this state is newer than `other`. Of two states with the same time, the confirmed one is newer,
/// because confirmed() keeps the time of the unconfirmed state.
bool KnownDesign::was_submitted_after(const KnownDesign& other) const {
    if (!was_submitted() || !other.was_submitted()) return was_submitted() && !other.was_submitted();
    const qint64 difference = to_milliseconds(sent_at) - to_milliseconds(other.sent_at);
    return difference > 0 || (difference == 0 && !is_unconfirmed() && other.is_unconfirmed());
}

bool KnownDesign::is_draft() const { return sent_action == DRAFT; }
bool KnownDesign::may_be_draft() const { return has_edit_url() && sent_action != PUBLISHED; }

void KnownDesign::mark_as_sent(const CardFingerprints& card) {
    if (!unconfirmed) {
        sent.card_when_sent = card;
        return;
    }
    SentListing listing = *unconfirmed;
    listing.card_when_sent = card;
    unconfirmed = listing;
}

bool KnownDesign::may_have_sent(int language, Field field, Fingerprint text) const {
    return text != 0 &&
           (sent.text_fingerprint(language, field) == text || latest().text_fingerprint(language, field) == text);
}

// --- State after a run -----------------------------------------------------------------------------------------------

/// Returns a copy with the edit URL `address` and the current time as the time of submission. If `address` is empty,
/// the copy keeps the old edit URL.
KnownDesign KnownDesign::with_edit_url(const QString& address) const {
    KnownDesign next = *this;
    if (!address.isEmpty()) {
        next.edit_url = address;
        next.design_id = id_in(address);
    }
    next.may_be_online_without_url = !next.has_edit_url();
    next.removed_url = {};
    next.sent_at = now();
    return next;
}

/// Stores a submission that may not be online. Also adds its products, countries and back prints to `sent`: they may
/// already be online, and later runs must not mistake them for settings made outside the program.
void KnownDesign::set_unconfirmed(const SentListing& listing) {
    unconfirmed = listing;
    for (const QString& product : listing.offers.keys()) sent.add_offer(product, listing.offered_markets(product));
    for (const QString& product : listing.back_prints) sent.add_back_print(product);
}

KnownDesign KnownDesign::submitting(const SentListing& listing, bool publishes) const {
    return unconfirmed_save(listing, publishes, {});
}

KnownDesign KnownDesign::saved(const SentListing& listing, const QString& action, const QString& address) const {
    KnownDesign next = with_edit_url(address);
    if (!action.isNull())
        next.sent_action = action;
    else if (!sent_at.isEmpty())
        next.sent_at = sent_at;
    next.is_autosaved = false;
    next.sent = listing;
    next.unconfirmed.reset();
    return next;
}

KnownDesign KnownDesign::saved_with_differences(const SentListing& listing, const QString& action,
                                                const QString& address) const {
    KnownDesign next = saved(listing, action, address);
    next.unconfirmed = listing;
    return next;
}

KnownDesign KnownDesign::saved_but_not_shown(const SentListing& listing, const QString& action,
                                             const QString& address) const {
    KnownDesign next = with_edit_url(address);
    next.sent_action = action;
    next.is_autosaved = false;
    next.set_unconfirmed(listing);
    return next;
}

/// Returns the design's state after a save that the marketplace hasn't confirmed. `sent_action` is known if this save
/// used the same button as the previous one, or if it saved a new design as a draft. Otherwise, it is null: whether the
/// design is now published or a draft depends on whether the save succeeded.
KnownDesign KnownDesign::unconfirmed_save(const SentListing& listing, bool publishes, const QString& address) const {
    KnownDesign next = with_edit_url(address);
    if (const QString action = publishes ? PUBLISHED : DRAFT; sent_action != action)
        next.sent_action = publishes || has_edit_url() ? QString() : DRAFT;
    next.set_unconfirmed(listing);
    return next;
}

KnownDesign KnownDesign::confirmed() const {
    KnownDesign next = *this;
    next.is_autosaved = false;
    if (unconfirmed) next.sent = *unconfirmed;
    next.unconfirmed.reset();
    return next;
}

/// Keeps `may_be_online_without_url`: if an earlier design is online, publishing the draft would duplicate it.
KnownDesign KnownDesign::autosaved_draft(const QString& address, const QString& front_path) const {
    KnownDesign design;
    design.may_be_online_without_url = may_be_online_without_url;
    if (may_be_online_without_url) design.unconfirmed = latest();
    design.edit_url = address;
    design.design_id = id_in(address);
    design.sent_action = DRAFT;
    design.is_autosaved = true;
    design.sent.front_path = fingerprint_of_name(front_path);
    return design;
}

// --- JSON ------------------------------------------------------------------------------------------------------------

void KnownDesign::write_to(Json& record) const {
    if (may_be_online_without_url) record["may_be_submitted"] = true;
    if (!removed_url.isEmpty()) record["removed_url"] = json::from_text(removed_url);
    if (is_autosaved) record["is_early"] = true;
    if (!sent_action.isNull()) record["sent_action"] = json::from_text(sent_action);
    if (!sent_at.isNull()) record["sent_at"] = json::from_text(sent_at);
    // If there is an edit URL, write even an empty value: without this key, CardRecord::from_json() would derive the
    // design's state from the listing's status.
    if (has_edit_url() || !sent.is_empty()) record["sent"] = sent.to_json();
    if (unconfirmed) record["tried"] = unconfirmed->to_json();
    if (!previous_design) return;
    record["own_design"] = {{"edit_url", json::from_text(previous_design->edit_url)},
                            {"design_id", json::from_text(previous_design->design_id)}};
    previous_design->write_to(record["own_design"]);
}

KnownDesign KnownDesign::from_record(const Json& record) {
    const auto text = [&record](const char* key) { return json::to_text(record.value(key, Json())); };
    KnownDesign design;
    design.edit_url = text("edit_url");
    design.design_id = text("design_id");
    design.may_be_online_without_url = record.value("may_be_submitted", Json()) == true;
    design.sent_action = text("sent_action");
    design.sent_at = text("sent_at");
    design.removed_url = text("removed_url");
    design.is_autosaved = record.value("is_early", Json()) == true;
    if (const auto sent = record.find("sent"); sent != record.end()) design.sent = SentListing::from_json(*sent);
    if (const auto unconfirmed = record.find("tried"); unconfirmed != record.end())
        design.unconfirmed = SentListing::from_json(*unconfirmed);
    if (const auto previous = record.find("own_design"); previous != record.end() && previous->is_object())
        design.previous_design = from_record(*previous);
    return design;
}
