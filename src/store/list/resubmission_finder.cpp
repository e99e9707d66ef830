#include "store/list/resubmission_finder.h"

#include "store/list/card_deck.h"
#include "store/list/card_saver.h"

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {
constexpr auto LONGEST_SILENCE = 5s;
}  // namespace

QString EarlierListings::Repeated::verb() const {
    if (!is_certain) return u"may have been"_s;
    return cards.size() == 1 ? u"was"_s : u"were"_s;
}

EarlierListings::EarlierListings(CardSaver& saver, const CardDeck& deck) : saver_(saver), deck_(deck) {
    again_.setSingleShot(true);
    again_.setInterval(1s);
    connect(&again_, &QTimer::timeout, this, [this] { ask({}); });
    connect(&deck, &CardDeck::cards_removed, this, [this](const QList<Card*>& cards) {
        for (const Card* const card : cards)
            if (const auto listing = EarlierListing::of(card->id, card->record())) add(listing->as_trace());
    });
    connect(&deck, &CardDeck::cards_added, this, [this](qsizetype position, qsizetype count) {
        for (const Card* const card : deck_.cards().sliced(position, count))  // it may have come back
            if (const auto listing = EarlierListing::of(card->id, card->record()))
                stored_.remove(card->id, listing->as_trace());
    });
    connect(&deck, &CardDeck::card_sent, this, [this](const Card* card, const CardRecord& sent) {
        if (const auto listing = EarlierListing::of(card->id, sent)) keep_former(*listing);
    });
    connect(&deck, &CardDeck::all_let_go, this, [this] {  // the store is another one now
        stored_.clear();
        were_read_ = are_known_ = false;
    });
}

// --- What the store knows --------------------------------------------------------------------------------------------

void EarlierListings::read(const std::function<void()>& done) {
    saver_.read_sent([this, alive = QPointer(this), done](const StoreKeeper::Sent& answer) {
        if (!alive) return;
        if (answer.problem.isEmpty() && answer.is_known) {  // else take_over() knows more
            stored_.clear();
            for (const EarlierListing& listing : answer.listings) add(listing);
            were_read_ = true;
            keep_missing_ones();
        }
        take_in(answer, done);
    });
}

void EarlierListings::ask(const std::function<void()>& done) {
    if (!were_read_) return read(done);
    saver_.look([this, alive = QPointer(this), done](const StoreReport& answer) {
        if (alive) take_in(answer, done);
    });
}

void EarlierListings::take_in(const StoreReport& answer, const std::function<void()>& done) {
    are_known_ = answer.problem.isEmpty();
    if (answer.is_refused) again_.start();
    if (done) done();
}

void EarlierListings::when_known(std::chrono::milliseconds patience, const std::function<void()>& done) {
    are_known_ = false;
    const auto once = [is_over = std::make_shared<bool>(false), done] {
        if (!std::exchange(*is_over, true)) done();
    };
    QTimer::singleShot(LONGEST_SILENCE, this, once);
    wait_until(QDeadlineTimer(patience), once);
}

void EarlierListings::wait_until(const QDeadlineTimer& deadline, const std::function<void()>& done) {
    ask([this, deadline, done] {
        if (are_known_ || deadline.hasExpired()) return done();
        QTimer::singleShot(250ms, this, [this, deadline, done] { wait_until(deadline, done); });
    });
}

void EarlierListings::take_over(const OnlineFacts& store, const QList<EarlierListing>& traces) {
    stored_.clear();
    for (const EarlierListing& trace : store.traces + traces) add(trace);
    for (const StoredCard& card : store.listings)
        if (const auto listing = EarlierListing::of(card.id, *card.data)) add(*listing);
    were_read_ = true;
    keep_missing_ones();
}

EarlierListing* EarlierListings::find(const EarlierListing& listing) {
    for (auto [each, end] = stored_.equal_range(listing.id); each != end; ++each)
        if (each->tells_the_same_as(listing) && each->is_gone == listing.is_gone) return &*each;
    return nullptr;
}

void EarlierListings::add(const EarlierListing& listing) {
    EarlierListing* const known = find(listing);
    if (!known) {
        stored_.insert(listing.id, listing);
        return;
    }
    known->sent_on = std::max(known->sent_on, listing.sent_on);
    known->is_certain |= listing.is_certain;
}

/// Once its title is corrected, the workbook that it came from would bring it again.
void EarlierListings::keep_former(const EarlierListing& sent) {
    add(sent.as_former());
    saver_.keep_trace(sent.as_former());
}

/// Those that an older version of the program has sent, or a run that never reported.
void EarlierListings::keep_missing_ones() {
    for (const Card* const card : deck_.cards()) {
        const auto listing = EarlierListing::of(card->id, card->record());
        if (!listing || card->is_in_a_run() || find(listing->as_former())) continue;
        if (card->record().marks() == card->design().of_listing().latest().typed) keep_former(*listing);
    }
}

// --- What was sent before --------------------------------------------------------------------------------------------

/// What the list itself says of a listing is newer than what the store said.
QList<EarlierListing> EarlierListings::beside_the_list() const {
    QList<EarlierListing> listings = stored_.values();
    listings.removeIf([this](const EarlierListing& each) { return !each.is_gone && deck_.has_card(each.id); });
    return listings;
}

/// A listing that is new though it has left a trace was sent after a backup was made, or on another computer: its texts
/// may be older than what went online.
EarlierListings::Repeated EarlierListings::find_repeated(const QList<Card*>& cards, Template wanted) const {
    QMultiHash<Mark, EarlierListing> by_look;
    for (const EarlierListing& listing : beside_the_list()) by_look.insert(listing.look, listing);
    for (const Card* const card : deck_.cards())
        if (const auto listing = EarlierListing::of(card->id, card->record())) by_look.insert(listing->look, *listing);

    Repeated repeated;
    for (Card* const card : cards) {
        if (card->design().may_be_online()) continue;
        QList<EarlierListing> earlier = stored_.values(card->id);
        earlier.removeIf([](const EarlierListing& each) { return !each.is_gone; });
        const Mark template_id = quick_mark(card->record().template_id);
        for (const EarlierListing& each : by_look.values(look_of(card->record())))
            if (!each.is_of(card->id) && (wanted == Template::Any || each.template_id == template_id))
                earlier.append(each);
        if (earlier.isEmpty()) continue;
        const QDate day = std::ranges::max(earlier, {}, &EarlierListing::sent_on).sent_on;
        repeated.is_one_day &= repeated.cards.isEmpty() || repeated.last_day == day;
        repeated.last_day = std::max(repeated.last_day, day);
        repeated.is_certain &= std::ranges::any_of(earlier, &EarlierListing::is_certain);
        repeated.cards.append(card);
    }
    return repeated;
}
