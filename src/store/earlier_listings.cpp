/*
 * Finds cards that repeat a listing already submitted, by comparing their looks and, if wanted,
 * their templates. Submissions read through the saver are kept in `stored_`, and joined there by
 * cards that leave the deck. Each search combines them with the deck's current records. Until a
 * read has succeeded, the stored part is missing, so a search should wait for when_known().
 */
#include "store/earlier_listings.h"

#include "store/card_deck.h"
#include "store/card_saver.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

QString EarlierListings::Repeated::verb() const {
    if (!is_certain) return u"may have been"_s;
    return cards.size() == 1 ? u"was"_s : u"were"_s;
}

EarlierListings::EarlierListings(CardSaver& saver, const CardDeck& deck) : saver_(saver), deck_(deck) {
    again_.setSingleShot(true);
    again_.setInterval(1s);
    connect(&again_, &QTimer::timeout, this, [this] { read(); });
    // by_look() takes a card's submission from the deck only while the card is there, so its last
    // state must be kept here.
    connect(&deck, &CardDeck::cards_removed, this, [this](const QList<Card*>& cards) {
        for (const Card* const card : cards)
            if (const auto listing = EarlierListing::of(card->id, card->record())) stored_.append(*listing);
    });
}

void EarlierListings::read(const std::function<void()>& done) {
    saver_.read_sent([this, alive = QPointer(this), done](const StoreKeeper::Sent& answer) {
        if (!alive) return;
        // Stays true if a later read fails, since the listings from the earlier read are kept.
        are_known_ |= answer.problem.isEmpty();
        if (answer.problem.isEmpty())
            stored_ = answer.listings;
        else if (answer.is_refused)
            again_.start();
        // Also runs after a failure, so that wait_until() can try again or give up.
        if (done) done();
    });
}

void EarlierListings::when_known(const std::function<void()>& done) { wait_until(QDeadlineTimer(5s), done); }

// Calls `done` even if the deadline passes without a successful read, so `done` can't rely on the
// listings being complete.
void EarlierListings::wait_until(const QDeadlineTimer& deadline, const std::function<void()>& done) {
    if (are_known_ || deadline.hasExpired()) return done();
    read([this, deadline, done] {
        QTimer::singleShot(are_known_ ? 0ms : 250ms, this, [this, deadline, done] { wait_until(deadline, done); });
    });
}

/// What the list itself says of a listing is newer than what the store said.
QMultiHash<Mark, EarlierListing> EarlierListings::by_look() const {
    QMultiHash<Mark, EarlierListing> known;
    for (const EarlierListing& listing : stored_)
        if (!deck_.has_card(listing.id)) known.insert(listing.look, listing);
    for (const Card* const card : deck_.cards())
        if (const auto listing = EarlierListing::of(card->id, card->record())) known.insert(listing->look, *listing);
    return known;
}

EarlierListings::Repeated EarlierListings::find_repeated(const QList<Card*>& cards, Template wanted) const {
    const QMultiHash<Mark, EarlierListing> known = by_look();
    Repeated repeated;
    for (Card* const card : cards) {
        if (card->is_edit_mode()) continue;
        const EarlierListing* latest = nullptr;
        bool has_arrived = false;
        const auto [first, last] = known.equal_range(look_of(card->record()));
        for (auto each = first; each != last; ++each) {
            const bool has_template =
                wanted == Template::Any || each->template_id == quick_mark(card->record().template_id);
            if (each->id == card->id || !has_template) continue;
            // An invalid date sorts before all valid ones, so a dated submission replaces an
            // undated one.
            if (!latest || latest->sent_on < each->sent_on) latest = &*each;
            has_arrived |= each->is_certain;
        }
        if (!latest) continue;
        // Must run before `last_day` changes: with latest days of 3, 3 and 5 March, the third card
        // compares 5 with 3 and clears the flag for good.
        repeated.is_one_day &= repeated.cards.isEmpty() || repeated.last_day == latest->sent_on;
        repeated.last_day = std::max(repeated.last_day, latest->sent_on);
        // One certain match is enough for a card, but a single card without one makes the whole
        // result uncertain.
        repeated.is_certain &= has_arrived;
        repeated.cards.append(card);
    }
    return repeated;
}
