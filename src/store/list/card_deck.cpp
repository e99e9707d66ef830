/*
 * Owns the cards and keeps their order, numbers and saved state in step. Cards enter through
 * insert() or insert_removed() and leave through detach(). In between, attach() ties them to the
 * index `by_id_` and to on_card_changed(), which passes changes to the saver and to listeners. A
 * removed card is parked in `removed_`, so that restore() or a failed removal can bring the same
 * object back. Changes to the list start a zero timer that merges them into one changed() signal.
 */
#include "store/list/card_deck.h"

#include "foundation/clock.h"
#include "store/list/card_saver.h"
#include "store/records/store_settings.h"

#include <QSet>

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;

CardDeck::CardDeck(const QSettings& settings, CardSaver& saver, QObject* parent)
    : QObject(parent),
      settings_(settings),
      saver_(saver),
      templates_(std::make_shared<const TemplateList>()),
      resubmission_finder_(saver, *this) {
    change_timer_.setSingleShot(true);
    connect(&change_timer_, &QTimer::timeout, this, &CardDeck::changed);
    connect(&saver, &CardSaver::store_replaced, this, &CardDeck::merge_store_replacement);
    connect(&saver, &CardSaver::removal_failed, this, [this](const QStringList& ids) {
        // The store still has these cards, so this calls put_back() and not restore(), which would
        // also call the saver. They must be back before the report, since CardHistory looks them
        // up by ID when it handles removal_failed().
        put_back(ids);
        report_not_removed(ids);
    });
}

CardDeck::~CardDeck() {
    // The cards have no parent, so the deck must delete them. A card is in `cards_` or in
    // `removed_`, not in both, so none is deleted twice.
    qDeleteAll(cards_);
    for (const auto& [id, removed] : removed_) delete removed.card;
}

QList<Card*> CardDeck::selected_cards() const {
    QList<Card*> selected = cards_;
    selected.removeIf([](const Card* card) { return !card->is_selected(); });
    return selected;
}

qsizetype CardDeck::count_with_template(const QString& template_id) const {
    return std::ranges::count(cards_, template_id, &Card::template_choice);
}

/// Merges the submissions from a new store file into the list, but not the file's texts. Then writes the list to that
/// file.
void CardDeck::merge_store_replacement(const StoreReplacement& store) {
    QList<StoredCard> kept;
    QList<StoredCard> deleted;
    KnownSubmissions replaced{.past = resubmission_finder_.submissions_outside_list()};
    const auto stored = [](const Card& card) { return StoredCard{card.id, card.number(), card.record_to_store()}; };
    // For a card in the list, its current record goes into `kept` and the file's version into
    // `replaced`, as a source of submissions. A listing that isn't in the list keeps the file's
    // record.
    for (const StoredCard& listing : store.submissions.listings) {
        const Card* const listed = card(listing.id);
        kept.append(listed ? stored(*listed) : listing);
        if (listed) replaced.listings.append(listing);
        if (const auto removed = removed_.find(listing.id); removed != removed_.end())
            deleted.append(stored(*removed->second.card));
    }
    for (const StoredCard& updated : merge_submissions(deleted, store.submissions).listings)
        removed_.at(updated.id).card->adopt_submission(*updated.data);
    KnownSubmissions merged = merge_submissions(kept, replaced);
    for (const StoredCard& updated : std::as_const(merged.listings)) {
        Card& listed = *card(updated.id);
        if (!listed.is_in_run())
            listed.adopt_submission(*updated.data);
        else if (const auto submission = PastSubmission::from_record(updated.id, *updated.data))
            // The store's new file contains a later submission of this card. Don't change the card during its run, but
            // record that submission as a past one. Otherwise, it would be forgotten if the run submits nothing, and
            // the listing could be submitted twice.
            merged.past.append(submission->as_archived());
    }
    // This must follow the loop, which may have added submissions of running cards to
    // `merged.past`. Both the finder and the new file need them.
    resubmission_finder_.replace_known(store.submissions, merged.past);
    saver_.rewrite_all(cards_, merged.past);
}

// --- Adding cards ----------------------------------------------------------------------------------------------------

QString CardDeck::create_id() {
    // After 1000, a clock at 5000 gives 5000, and a clock set back to 900 gives 1001. Counting up
    // from the last ID also keeps the IDs of one batch distinct, because its cards aren't in
    // `by_id_` yet when the next ID is created.
    last_id_ = std::max(last_id_ + 1, clock_time::milliseconds());
    while (has_card(u"card_"_s + QString::number(last_id_))) ++last_id_;
    return u"card_"_s + QString::number(last_id_);
}

void CardDeck::attach(Card& card) {
    by_id_.insert(card.id, &card);
    connect(&card, &Card::changed, this, [this, &card](Card::Changes what) { on_card_changed(card, what); });
}

// `position` must be between 0 and the size of the list. With 5 cards, inserting 3 at position 2
// joins 2, 3 and 3 cards and emits cards_added(2, 3). At that point the numbers aren't final,
// since callers renumber afterwards.
void CardDeck::insert(qsizetype position, const QList<Card*>& cards) {
    for (Card* const card : cards) attach(*card);
    QList<Card*> all = cards_.first(position);
    all.reserve(cards_.size() + cards.size());
    all += cards;
    all += cards_.sliced(position);
    cards_ = std::move(all);
    emit cards_added(position, cards.size());
    change_timer_.start(0);
}

QList<Card*> CardDeck::add_new_cards(qsizetype position, const QList<CardRecord>& records) {
    const QList<Card*> cards = add_unsaved_cards(position, records);
    save(cards);
    return cards;
}

QList<Card*> CardDeck::add_unsaved_cards(qsizetype position, const QList<CardRecord>& records) {
    QList<Card*> cards;
    for (const CardRecord& record : records) cards.append(new Card(create_id(), record, settings_, templates_));
    insert(position >= 0 && position <= cards_.size() ? position : cards_.size(), cards);
    renumber();
    return cards;
}

void CardDeck::save(const QList<Card*>& cards, const std::function<void(const QString& problem)>& on_done) {
    saver_.save_now(cards);
    if (on_done) saver_.notify_when_written(on_done);
}

Card* CardDeck::duplicate(const Card& source) {
    CardRecord copy = source.record();
    copy.automation_status = CardStatus::None;
    copy.status_note = {};
    copy.design = {};
    // A source at index 2 gives position 3. If the source isn't in the list, the position is one
    // past the size, so add_unsaved_cards() appends the copy.
    return add_new_cards(std::ranges::find(cards_, &source) - cards_.begin() + 1, {copy}).first();
}

void CardDeck::append_stored_cards(const QList<StoredCard>& stored) {
    QList<Card*> cards;
    for (const StoredCard& row : stored) {
        if (!row.data || has_card(row.id)) continue;
        cards.append(new Card(row.id, *row.data, settings_, templates_));
        // With 40 cards in the list, the first new one gets 41. insert() connects the cards only
        // later, so this doesn't reach on_card_changed().
        cards.last()->set_number(static_cast<int>(cards_.size() + cards.size()));  // provisional, until renumber()
    }
    if (!cards.isEmpty()) insert(cards_.size(), cards);
}

void CardDeck::renumber() {
    int number = 0;
    for (Card* const card : cards_) card->set_number(++number);
    saver_.renumber(cards_);
}

// --- Removing cards --------------------------------------------------------------------------------------------------

void CardDeck::remove(const QList<Card*>& cards) {
    QList<Card*> running = cards;
    running.removeIf([](const Card* card) { return !card->is_in_run(); });
    QList<Card*> free = cards;
    free.removeIf([](const Card* card) { return card->is_in_run(); });
    for (Card* const card : running) emit running_card_deletion_requested(card);
    if (free.isEmpty()) return;
    const QSet<const Card*> to_remove(free.begin(), free.end());
    // Stores the card directly above, even if that one is being removed too: removing B and C from
    // A, B, C, D stores A for B and B for C. This must precede detach(), which loses the order.
    const Card* previous = nullptr;
    for (Card* const card : std::as_const(cards_)) {
        if (to_remove.contains(card)) removed_[card->id] = {card, previous};
        previous = card;
    }
    saver_.remove(free);
    detach(free);
    renumber();
}

void CardDeck::unload() {
    // The copy is needed because detach() takes its argument by reference and removes the same
    // cards from `cards_`.
    const QList<Card*> cards = cards_;
    detach(cards);
    for (Card* const card : cards) card->deleteLater();
    for (const auto& [id, removed] : std::exchange(removed_, {})) removed.card->deleteLater();
    saver_.discard_pending();  // these changes must not affect cards that are loaded later with the same IDs
    emit unloaded();
}

void CardDeck::detach(const QList<Card*>& cards) {
    const QSet<const Card*> to_remove(cards.begin(), cards.end());
    cards_.removeIf([&to_remove](const Card* card) { return to_remove.contains(card); });
    for (Card* const card : cards) {
        // From here on, changes to the card are neither saved nor forwarded, until attach()
        // connects it again.
        card->disconnect(this);
        by_id_.remove(card->id);
    }
    emit cards_removed(cards);
    change_timer_.start(0);
}

void CardDeck::restore(const QStringList& ids) {
    const QSet<QString> to_restore(ids.begin(), ids.end());
    for (Card* const card : std::as_const(cards_))
        if (card->is_in_run() && to_restore.contains(card->id)) emit running_card_deletion_cancelled(card);
    // put_back() skips IDs that aren't in `removed_`, such as those of running cards, so the saver
    // gets only the cards that have returned.
    saver_.restore(put_back(ids));
}

void CardDeck::report_not_removed(const QStringList& ids) { emit removal_failed(ids); }

QList<Card*> CardDeck::put_back(const QStringList& ids) {
    const QList<RemovedCard> restored = take_removed(ids);
    QList<Card*> cards;
    for (const RemovedCard& removed : restored) cards.append(removed.card);
    if (cards.isEmpty()) return {};
    insert_removed(restored);
    renumber();
    return cards;
}

/// Takes cards out of `removed_`, so that they can return to the list. Sets the `previous` card of each to the nearest
/// card above it that is in the list or is being restored as well.
QList<CardDeck::RemovedCard> CardDeck::take_removed(const QStringList& ids) {
    QList<RemovedCard> restored;
    for (const QString& id : ids) {
        const auto removed = removed_.find(id);
        if (removed == removed_.end() || has_card(id)) continue;
        restored.append(removed->second);
        // set_templates() reaches only the cards in the list, so a removed card may have an
        // outdated template list.
        removed->second.card->set_templates(templates_);
        attach(*removed->second.card);
    }
    // This needs a second loop, because has_card() must already be true for all cards being
    // restored. If B and C were removed from A, B, C and only C returns, its previous card changes
    // from B to A. Null means the top of the list.
    for (RemovedCard& removed : restored)
        while (removed.previous && !has_card(removed.previous->id))
            removed.previous = removed_.at(removed.previous->id).previous;
    for (const RemovedCard& removed : std::as_const(restored)) removed_.erase(removed.card->id);
    return restored;
}

void CardDeck::insert_removed(const QList<RemovedCard>& restored) {
    QHash<const Card*, QList<Card*>> followers;
    for (const RemovedCard& removed : restored) followers[removed.previous].append(removed.card);
    QList<Card*> all;
    all.reserve(cards_.size() + restored.size());
    QList<std::pair<qsizetype, qsizetype>> inserted;  // position and length of each range of restored cards
    const auto add_followers = [&](const Card* previous) {
        const qsizetype position = all.size();
        // Places each card's own followers directly after it, before its siblings. If A is
        // followed by B, and B by C, the range becomes B, C. take() empties each entry, so no card
        // is placed twice.
        for (QList<Card*> next = followers.take(previous); !next.isEmpty();) {
            all.append(next.takeFirst());
            next = followers.take(all.last()) + next;
        }
        if (all.size() > position) inserted.append({position, all.size() - position});
    };
    add_followers(nullptr);
    for (Card* const card : std::as_const(cards_)) {
        all.append(card);
        add_followers(card);
    }
    cards_ = std::move(all);
    // The positions refer to the finished list and ascend, so a listener that inserts the ranges
    // one by one ends up with the same order.
    for (const auto& [position, count] : std::as_const(inserted)) emit cards_added(position, count);
    change_timer_.start(0);
}

// --- All cards -------------------------------------------------------------------------------------------------------

void CardDeck::set_templates(SharedTemplateList templates) {
    templates_ = std::move(templates);
    for (Card* const card : cards_) card->set_templates(templates_);
}

void CardDeck::on_card_changed(Card& card, Card::Changes what) {
    if (what.testFlag(Card::Unsaved)) {
        if (what.testFlag(Card::Urgent))
            saver_.save_now({&card});
        else
            saver_.save_soon(card);
    }
    // Other changes, such as a new number, are announced only by card_changed().
    if (what & (Card::Selection | Card::OpenState | Card::Design)) change_timer_.start(0);
    emit card_changed(&card, what);
}

// --- Submissions -----------------------------------------------------------------------------------------------------

void CardDeck::record_submission_start(const Card& card, const CardRecord& sent,
                                       const std::shared_ptr<const void>& guard) {
    if (!has_card(card.id)) return;
    CardRecord data = sent;
    // Until record_run_outcome() replaces it, the stored record says that the outcome of the
    // submission is unknown.
    data.automation_status = CardStatus::Unconfirmed;
    data.status_note = {};
    saver_.save_submission({card.id, SubmissionEvent::Started, data}, guard);
}

void CardDeck::record_run_outcome(const Card& card, const CardRecord& sent, bool may_be_online,
                                  const std::shared_ptr<const void>& guard) {
    if (!has_card(card.id)) return;
    // Only the status and its note come from the card, so the card must have its final status
    // before this call. The content stays as it was sent, even if the card has been edited since.
    const CardRecord now = card.record_to_store();
    CardRecord data = sent;
    data.automation_status = now.automation_status;
    data.status_note = now.status_note;
    if (may_be_online) emit card_submitted(&card, sent);
    saver_.save_submission(
        {card.id, may_be_online ? SubmissionEvent::MayBeOnline : SubmissionEvent::NotSubmitted, data}, guard);
}

// CardHistory calls this before it looks for a step to undo, so that typed IDs are applied first.
void CardDeck::apply_typed_design_ids() {
    for (Card* const card : cards_) card->apply_typed_design_id();
}
