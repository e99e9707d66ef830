#include "store/list/resubmission_finder.h"

#include "store/list/card_deck.h"
#include "store/list/card_saver.h"

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {
constexpr auto STORE_REPLY_TIMEOUT = 5s;
constexpr auto STORE_POLL_INTERVAL = 250ms;
}  // namespace

QString ResubmissionFinder::Resubmissions::verb() const {
    if (!is_certain) return u"may have been"_s;
    return cards.size() == 1 ? u"was"_s : u"were"_s;
}

ResubmissionFinder::ResubmissionFinder(CardSaver& saver, const CardDeck& deck) : saver_(saver), deck_(deck) {
    retry_timer_.setSingleShot(true);
    retry_timer_.setInterval(1s);
    connect(&retry_timer_, &QTimer::timeout, this, [this] { check_store({}); });
    connect(&deck, &CardDeck::cards_removed, this, [this](const QList<Card*>& cards) {
        for (const Card* const card : cards)
            if (const auto listing = PastSubmission::from_record(card->id, card->record())) add(listing->as_archived());
    });
    connect(&deck, &CardDeck::cards_added, this, [this](qsizetype position, qsizetype count) {
        // If these are deleted cards that the user has restored, their submissions no longer count as archived.
        for (const Card* const card : deck_.cards().sliced(position, count))
            if (const auto listing = PastSubmission::from_record(card->id, card->record()))
                stored_.remove(card->id, listing->as_archived());
    });
    connect(&deck, &CardDeck::card_submitted, this, [this](const Card* card, const CardRecord& sent) {
        if (const auto listing = PastSubmission::from_record(card->id, sent)) keep_earlier_version(*listing);
    });
    connect(&deck, &CardDeck::unloaded, this, [this] {  // the next cards may come from another store
        stored_.clear();
        has_read_ = is_ready_ = false;
    });
}

// --- Reading the store -----------------------------------------------------------------------------------------------

void ResubmissionFinder::read(const std::function<void()>& on_done) {
    saver_.read_past_submissions([this, alive = QPointer(this), on_done](const StoreWorker::SubmissionsReport& report) {
        if (!alive) return;
        // Ignore the result if the store's file has just been replaced. The new file may lack submissions until the
        // card list has been written to it, whereas replace_known() has already collected all known ones.
        if (report.problem.isEmpty() && report.is_merged) {
            stored_.clear();
            for (const PastSubmission& listing : report.listings) add(listing);
            has_read_ = true;
            add_missing_versions();
        }
        on_checked(report, on_done);
    });
}

void ResubmissionFinder::check_store(const std::function<void()>& on_done) {
    if (!has_read_) {
        read(on_done);
        return;
    }
    saver_.check_if_replaced([this, alive = QPointer(this), on_done](const StoreReport& report) {
        if (alive) on_checked(report, on_done);
    });
}

void ResubmissionFinder::on_checked(const StoreReport& report, const std::function<void()>& on_done) {
    is_ready_ = report.problem.isEmpty();
    if (report.can_retry) retry_timer_.start();
    if (on_done) on_done();
}

void ResubmissionFinder::update_known_submissions(std::chrono::milliseconds timeout,
                                                  const std::function<void()>& on_done) {
    is_ready_ = false;
    const auto once = [was_called = std::make_shared<bool>(false), on_done] {
        if (!std::exchange(*was_called, true)) on_done();
    };
    QTimer::singleShot(STORE_REPLY_TIMEOUT, this, once);
    check_until(QDeadlineTimer(timeout), once);
}

void ResubmissionFinder::check_until(const QDeadlineTimer& deadline, const std::function<void()>& on_done) {
    check_store([this, deadline, on_done] {
        if (is_ready_ || deadline.hasExpired()) {
            on_done();
            return;
        }
        QTimer::singleShot(STORE_POLL_INTERVAL, this, [this, deadline, on_done] { check_until(deadline, on_done); });
    });
}

void ResubmissionFinder::replace_known(const KnownSubmissions& store, const QList<PastSubmission>& past) {
    stored_.clear();
    for (const PastSubmission& submission : store.past + past) add(submission);
    for (const StoredCard& card : store.listings)
        if (const auto listing = PastSubmission::from_record(card.id, *card.data)) add(*listing);
    has_read_ = true;
    add_missing_versions();
}

PastSubmission* ResubmissionFinder::find(const PastSubmission& listing) {
    for (auto [each, end] = stored_.equal_range(listing.id); each != end; ++each)
        if (each->is_same_submission(listing) && each->is_archived == listing.is_archived) return &*each;
    return nullptr;
}

void ResubmissionFinder::add(const PastSubmission& listing) {
    PastSubmission* const known = find(listing);
    if (!known) {
        stored_.insert(listing.id, listing);
        return;
    }
    known->sent_on = std::max(known->sent_on, listing.sent_on);
    known->is_certain |= listing.is_certain;
}

/// Remembers a submitted version of a listing, so that importing that version again is detected even if the card has
/// since been edited.
void ResubmissionFinder::keep_earlier_version(const PastSubmission& sent) {
    add(sent.as_earlier_version());
    saver_.save_past_submission(sent.as_earlier_version());
}

/// Remembers the submitted version of each card that isn't in a run and hasn't changed since its submission.
/// Normally, this happens when a run ends, but not if an older version of the program submitted the card, or if the run
/// never reported its result.
void ResubmissionFinder::add_missing_versions() {
    for (const Card* const card : deck_.cards()) {
        const auto listing = PastSubmission::from_record(card->id, card->record());
        if (!listing || card->is_in_run() || find(listing->as_earlier_version())) continue;
        if (card->record().fingerprints() == card->design().submitted_design().latest().card_when_sent)
            keep_earlier_version(*listing);
    }
}

// --- Finding resubmissions -------------------------------------------------------------------------------------------

QList<PastSubmission> ResubmissionFinder::submissions_outside_list() const {
    QList<PastSubmission> listings = stored_.values();
    listings.removeIf([this](const PastSubmission& each) { return !each.is_archived && deck_.has_card(each.id); });
    return listings;
}

/// Finds cards that don't count as submitted, although they may have been. Either their content matches an earlier
/// submission of another listing, or the store has an archived submission of the same card. The latter happens, for
/// example, if the card was submitted on another computer, or before an older backup was restored.
ResubmissionFinder::Resubmissions ResubmissionFinder::find_resubmissions(const QList<Card*>& cards,
                                                                         TemplateMatch match) const {
    QMultiHash<Fingerprint, PastSubmission> by_content;
    for (const PastSubmission& listing : submissions_outside_list()) by_content.insert(listing.content, listing);
    for (const Card* const card : deck_.cards())
        if (const auto listing = PastSubmission::from_record(card->id, card->record()))
            by_content.insert(listing->content, *listing);

    Resubmissions resubmissions;
    for (Card* const card : cards) {
        if (card->design().may_be_online()) continue;
        QList<PastSubmission> earlier = stored_.values(card->id);
        earlier.removeIf([](const PastSubmission& each) { return !each.is_archived; });
        const Fingerprint template_id = fast_fingerprint(card->record().template_id);
        for (const PastSubmission& each : by_content.values(content_fingerprint(card->record())))
            if (!each.belongs_to(card->id) && (match == TemplateMatch::Any || each.template_id == template_id))
                earlier.append(each);
        if (earlier.isEmpty()) continue;
        const QDate day = std::ranges::max(earlier, {}, &PastSubmission::sent_on).sent_on;
        resubmissions.is_one_day &= resubmissions.cards.isEmpty() || resubmissions.last_day == day;
        resubmissions.last_day = std::max(resubmissions.last_day, day);
        resubmissions.is_certain &= std::ranges::any_of(earlier, &PastSubmission::is_certain);
        resubmissions.cards.append(card);
    }
    return resubmissions;
}
