#include "store/records/known_design.h"

#include "foundation/clock.h"
#include "foundation/normalize.h"

using namespace Qt::StringLiterals;

namespace {

const QString DRAFT = u"Save Draft"_s;
const QString PUBLISHED = u"Publish"_s;

QString id_in(const QString& edit_url) { return edit_url.isNull() ? QString() : edit_url.section(u'/', -2, -2); }

/// With its distance from UTC: computers that share the listings may stand in different time zones.
QString now() {
    const QDateTime time = clock_time::local_now();
    return time.toOffsetFromUtc(time.offsetFromUtc()).toString(Qt::ISODateWithMs);
}

/// 0: never, or nobody knows.
qint64 time_of(const QString& sent_at) {
    const QDateTime time = QDateTime::fromString(sent_at, Qt::ISODateWithMs);
    return time.isValid() ? time.toMSecsSinceEpoch() : 0;
}

}  // namespace

KnownDesign KnownDesign::named(const QString& text) {
    KnownDesign design;
    design.edit_url = normalize_edit_url(text);
    design.design_id = text.isEmpty() ? QString() : text;
    return design;
}

void KnownDesign::complete() {
    design_id = design_id.trimmed();
    edit_url = normalize_edit_url(edit_url);
    if (design_id.isEmpty())
        design_id = id_in(edit_url);
    else if (edit_url.isNull())
        edit_url = normalize_edit_url(design_id);
}

KnownDesign KnownDesign::followed_by(const KnownDesign& named, bool may_be_found) const {
    const KnownDesign& sent_one = of_listing();
    if (!sent_one.was_sent()) return named;
    if (!named.is_there()) return sent_one.without_address();
    if (named.edit_url == sent_one.edit_url || named.edit_url == sent_one.removed_url) return sent_one.called(named);
    const bool was_ever_known = sent_one.is_there() || !sent_one.removed_url.isEmpty();
    if (!was_ever_known && may_be_found) {
        KnownDesign found = sent_one.called(named).proven();
        found.sent_action = {};  // nobody knows whether it was published since
        return found;
    }
    KnownDesign design = named;
    design.own = sent_one;
    return design;
}

KnownDesign KnownDesign::without_address() const {
    KnownDesign design = *this;
    if (is_there()) design.removed_url = edit_url;
    design.edit_url = design.design_id = {};
    design.may_be_submitted = true;
    return design;
}

KnownDesign KnownDesign::called(const KnownDesign& named) const {
    KnownDesign design = *this;
    design.edit_url = named.edit_url;
    design.design_id = named.design_id;
    design.removed_url = {};
    design.may_be_submitted = false;
    return design;
}

/// Of two that were sent at the same time, one is that run's end.
bool KnownDesign::was_sent_after(const KnownDesign& other) const {
    if (!was_sent() || !other.was_sent()) return was_sent() && !other.was_sent();
    const qint64 ahead = time_of(sent_at) - time_of(other.sent_at);
    return ahead > 0 || (ahead == 0 && !is_unproven() && other.is_unproven());
}

bool KnownDesign::is_draft() const { return sent_action == DRAFT; }
bool KnownDesign::may_be_draft() const { return is_there() && sent_action != PUBLISHED; }

void KnownDesign::count_as_sent(const CardMarks& typed) {
    if (!tried) {
        sent.typed = typed;
        return;
    }
    SentListing listing = *tried;
    listing.typed = typed;
    tried = listing;
}

bool KnownDesign::may_hold(int language, Field field, Mark text) const {
    return text != 0 && (sent.text(language, field) == text || latest().text(language, field) == text);
}

// --- What a run makes of it ------------------------------------------------------------------------------------------

/// The same one, now that its address is known.
KnownDesign KnownDesign::at(const QString& address) const {
    KnownDesign next = *this;
    if (!address.isEmpty()) {
        next.edit_url = address;
        next.design_id = id_in(address);
    }
    next.may_be_submitted = !next.is_there();
    next.removed_url = {};
    next.sent_at = now();
    return next;
}

/// What may be offered there by now is never taken for a stranger's.
void KnownDesign::try_out(const SentListing& listing) {
    tried = listing;
    for (const QString& product : listing.offers.keys()) sent.add_offer(product, listing.offered_markets(product));
    for (const QString& product : listing.back_prints) sent.add_back_print(product);
}

KnownDesign KnownDesign::submitting(const SentListing& listing, bool publishes) const {
    return unanswered(listing, publishes, {});
}

KnownDesign KnownDesign::saved(const SentListing& listing, const QString& action, const QString& address) const {
    KnownDesign next = at(address);
    if (!action.isNull())
        next.sent_action = action;
    else if (!sent_at.isEmpty())
        next.sent_at = sent_at;
    next.is_early = false;
    next.sent = listing;
    next.tried.reset();
    return next;
}

KnownDesign KnownDesign::shown_otherwise(const SentListing& listing, const QString& action,
                                         const QString& address) const {
    KnownDesign next = saved(listing, action, address);
    next.tried = listing;
    return next;
}

KnownDesign KnownDesign::not_shown(const SentListing& listing, const QString& action, const QString& address) const {
    KnownDesign next = at(address);
    next.sent_action = action;
    next.is_early = false;
    next.try_out(listing);
    return next;
}

/// What is saved once more in the same way stays as it is, whatever became of that.
KnownDesign KnownDesign::unanswered(const SentListing& listing, bool publishes, const QString& address) const {
    KnownDesign next = at(address);
    if (const QString action = publishes ? PUBLISHED : DRAFT; sent_action != action)
        next.sent_action = publishes || is_there() ? QString() : DRAFT;
    next.try_out(listing);
    return next;
}

KnownDesign KnownDesign::proven() const {
    KnownDesign next = *this;
    if (tried) next.sent = *tried;
    next.tried.reset();
    return next;
}

/// An earlier one that may be online still is: the draft would become its double.
KnownDesign KnownDesign::early_draft(const QString& address, const QString& front_path) const {
    KnownDesign design;
    design.may_be_submitted = may_be_submitted;
    if (may_be_submitted) design.tried = latest();
    design.edit_url = address;
    design.design_id = id_in(address);
    design.sent_action = DRAFT;
    design.is_early = true;
    design.sent.front_path = mark_of_name(front_path);
    return design;
}

// --- The store's form ------------------------------------------------------------------------------------------------

void KnownDesign::write_to(Json& record) const {
    if (may_be_submitted) record["may_be_submitted"] = true;
    if (!removed_url.isEmpty()) record["removed_url"] = json::from_text(removed_url);
    if (is_early) record["is_early"] = true;
    if (!sent_action.isNull()) record["sent_action"] = json::from_text(sent_action);
    if (!sent_at.isNull()) record["sent_at"] = json::from_text(sent_at);
    // Also an empty one: a record without it knows only its status and address, see CardRecord::from_json().
    if (is_there() || !sent.is_empty()) record["sent"] = sent.to_json();
    if (tried) record["tried"] = tried->to_json();
    if (!own) return;
    record["own_design"] = {{"edit_url", json::from_text(own->edit_url)},
                            {"design_id", json::from_text(own->design_id)}};
    own->write_to(record["own_design"]);
}

KnownDesign KnownDesign::from_record(const Json& record) {
    const auto text = [&record](const char* key) { return json::to_text(record.value(key, Json())); };
    KnownDesign design;
    design.edit_url = text("edit_url");
    design.design_id = text("design_id");
    design.may_be_submitted = record.value("may_be_submitted", Json()) == true;
    design.sent_action = text("sent_action");
    design.sent_at = text("sent_at");
    design.removed_url = text("removed_url");
    design.is_early = record.value("is_early", Json()) == true;
    if (const auto sent = record.find("sent"); sent != record.end()) design.sent = SentListing::from_json(*sent);
    if (const auto tried = record.find("tried"); tried != record.end()) design.tried = SentListing::from_json(*tried);
    if (const auto own = record.find("own_design"); own != record.end() && own->is_object())
        design.own = from_record(*own);
    return design;
}
