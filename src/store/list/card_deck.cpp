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
      earlier_listings_(saver, *this) {
    change_timer_.setSingleShot(true);
    connect(&change_timer_, &QTimer::timeout, this, &CardDeck::changed);
    connect(&saver, &CardSaver::replaced, this, &CardDeck::join_with);
    connect(&saver, &CardSaver::removal_failed, this, [this](const QStringList& ids) {
        put_back(ids);
        tell_stays(ids);
    });
}

CardDeck::~CardDeck() {
    qDeleteAll(cards_);
    for (const auto& [id, gone] : gone_) delete gone.card;
}

QList<Card*> CardDeck::selected_cards() const {
    QList<Card*> selected = cards_;
    selected.removeIf([](const Card* card) { return !card->is_selected(); });
    return selected;
}

qsizetype CardDeck::count_with_template(const QString& template_id) const {
    return std::ranges::count(cards_, template_id, &Card::template_choice);
}

/// The texts in the list stay. What the other store knows of the marketplace comes into it, and goes back with all
/// else.
void CardDeck::join_with(const ReplacedStore& store) {
    QList<StoredCard> staying;
    QList<StoredCard> deleted;  // which may come back
    OnlineFacts replaced{.traces = earlier_listings_.beside_the_list()};
    const auto stored = [](const Card& own) { return StoredCard{own.id, own.number(), own.record_to_store()}; };
    for (const StoredCard& listing : store.facts.listings) {
        const Card* const own = card(listing.id);
        staying.append(own ? stored(*own) : listing);
        if (own) replaced.listings.append(listing);
        if (const auto gone = gone_.find(listing.id); gone != gone_.end()) deleted.append(stored(*gone->second.card));
    }
    for (const StoredCard& learned : facts_that_stay(deleted, store.facts).listings)
        gone_.at(learned.id).card->learn(*learned.data);
    OnlineFacts facts = facts_that_stay(staying, replaced);
    for (const StoredCard& learned : std::as_const(facts.listings)) {
        Card& own = *card(learned.id);
        if (!own.is_in_a_run())
            own.learn(*learned.data);
        else if (const auto trace = EarlierListing::of(learned.id, *learned.data))
            facts.traces.append(trace->as_trace());  // the run may come to nothing
    }
    earlier_listings_.take_over(store.facts, facts.traces);
    saver_.save_anew(cards_, facts.traces);
}

// --- Coming ----------------------------------------------------------------------------------------------------------

QString CardDeck::unused_id() {
    last_id_ = std::max(last_id_ + 1, clock_time::milliseconds());
    while (has_card(u"card_"_s + QString::number(last_id_))) ++last_id_;
    return u"card_"_s + QString::number(last_id_);
}

void CardDeck::take_in(Card& card) {
    by_id_.insert(card.id, &card);
    connect(&card, &Card::changed, this, [this, &card](Card::Changes what) { on_card_changed(card, what); });
}

void CardDeck::insert(qsizetype position, const QList<Card*>& cards) {
    for (Card* const card : cards) take_in(*card);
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
    for (const CardRecord& record : records) cards.append(new Card(unused_id(), record, settings_, templates_));
    insert(position >= 0 && position <= cards_.size() ? position : cards_.size(), cards);
    renumber();
    return cards;
}

void CardDeck::save(const QList<Card*>& cards, const std::function<void(const QString& problem)>& done) {
    saver_.save_now(cards);
    if (done) saver_.when_written(done);
}

Card* CardDeck::duplicate(const Card& source) {
    CardRecord copy = source.record();
    copy.automation_status = CardStatus::None;
    copy.status_note = {};
    copy.design = {};
    return add_new_cards(std::ranges::find(cards_, &source) - cards_.begin() + 1, {copy}).first();
}

void CardDeck::append_stored_cards(const QList<StoredCard>& stored) {
    QList<Card*> cards;
    for (const StoredCard& row : stored) {
        if (!row.data || has_card(row.id)) continue;
        cards.append(new Card(row.id, *row.data, settings_, templates_));
        cards.last()->set_number(static_cast<int>(cards_.size() + cards.size()));  // seen while the others still come
    }
    if (!cards.isEmpty()) insert(cards_.size(), cards);
}

void CardDeck::renumber() {
    int number = 0;
    for (Card* const card : cards_) card->set_number(++number);
    saver_.renumber(cards_);
}

// --- Going -----------------------------------------------------------------------------------------------------------

void CardDeck::remove(const QList<Card*>& cards) {
    QList<Card*> running = cards;
    running.removeIf([](const Card* card) { return !card->is_in_a_run(); });
    QList<Card*> free = cards;
    free.removeIf([](const Card* card) { return card->is_in_a_run(); });
    for (Card* const card : running) emit running_card_unwanted(card);
    if (free.isEmpty()) return;
    const QSet<const Card*> leaving(free.begin(), free.end());
    const Card* neighbour = nullptr;
    for (Card* const card : std::as_const(cards_)) {
        if (leaving.contains(card)) gone_[card->id] = {card, neighbour};
        neighbour = card;
    }
    saver_.remove(free);
    take_out(free);
    renumber();
}

void CardDeck::let_go() {
    const QList<Card*> cards = cards_;
    take_out(cards);
    for (Card* const card : cards) card->deleteLater();
    for (const auto& [id, gone] : std::exchange(gone_, {})) gone.card->deleteLater();
    saver_.forget_all();  // the next cards can have the same ids
    emit all_let_go();
}

void CardDeck::take_out(const QList<Card*>& cards) {
    const QSet<const Card*> leaving(cards.begin(), cards.end());
    cards_.removeIf([&leaving](const Card* card) { return leaving.contains(card); });
    for (Card* const card : cards) {
        card->disconnect(this);
        by_id_.remove(card->id);
    }
    emit cards_removed(cards);
    change_timer_.start(0);
}

void CardDeck::bring_back(const QStringList& ids) {
    const QSet<QString> wanted(ids.begin(), ids.end());
    for (Card* const card : std::as_const(cards_))
        if (card->is_in_a_run() && wanted.contains(card->id)) emit running_card_wanted(card);
    saver_.restore(put_back(ids));
}

void CardDeck::tell_stays(const QStringList& ids) { emit removal_failed(ids); }

QList<Card*> CardDeck::put_back(const QStringList& ids) {
    const QList<Gone> returning = take_gone(ids);
    QList<Card*> cards;
    for (const Gone& gone : returning) cards.append(gone.card);
    if (cards.isEmpty()) return {};
    put_in_place(returning);
    renumber();
    return cards;
}

/// Each with the nearest card above its place that is in the list or comes back, too.
QList<CardDeck::Gone> CardDeck::take_gone(const QStringList& ids) {
    QList<Gone> returning;
    for (const QString& id : ids) {
        const auto gone = gone_.find(id);
        if (gone == gone_.end() || has_card(id)) continue;
        returning.append(gone->second);
        gone->second.card->follow_templates(templates_);
        take_in(*gone->second.card);
    }
    for (Gone& gone : returning)
        while (gone.neighbour && !has_card(gone.neighbour->id)) gone.neighbour = gone_.at(gone.neighbour->id).neighbour;
    for (const Gone& gone : std::as_const(returning)) gone_.erase(gone.card->id);
    return returning;
}

void CardDeck::put_in_place(const QList<Gone>& returning) {
    QHash<const Card*, QList<Card*>> followers;
    for (const Gone& gone : returning) followers[gone.neighbour].append(gone.card);
    QList<Card*> all;
    all.reserve(cards_.size() + returning.size());
    QList<std::pair<qsizetype, qsizetype>> runs;  // of cards that come together: their place and number
    const auto add_followers = [&](const Card* neighbour) {
        const qsizetype place = all.size();
        for (QList<Card*> next = followers.take(neighbour); !next.isEmpty();) {
            all.append(next.takeFirst());
            next = followers.take(all.last()) + next;
        }
        if (all.size() > place) runs.append({place, all.size() - place});
    };
    add_followers(nullptr);
    for (Card* const card : std::as_const(cards_)) {
        all.append(card);
        add_followers(card);
    }
    cards_ = std::move(all);
    for (const auto& [place, count] : std::as_const(runs)) emit cards_added(place, count);
    change_timer_.start(0);
}

// --- All cards -------------------------------------------------------------------------------------------------------

void CardDeck::set_templates(SharedTemplateList templates) {
    templates_ = std::move(templates);
    for (Card* const card : cards_) card->follow_templates(templates_);
}

void CardDeck::on_card_changed(Card& card, Card::Changes what) {
    if (what.testFlag(Card::Unsaved)) {
        if (what.testFlag(Card::Status))
            saver_.save_now({&card});
        else
            saver_.save_soon(card);
    }
    if (what & (Card::Selection | Card::Opening | Card::Design)) change_timer_.start(0);
    emit card_changed(&card, what);
}

// --- On their way to the marketplace ---------------------------------------------------------------------------------

void CardDeck::begin_submission(const Card& card, const CardRecord& sent, const std::shared_ptr<const void>& hold) {
    if (!has_card(card.id)) return;
    CardRecord data = sent;
    data.automation_status = CardStatus::Unproven;
    data.status_note = {};
    saver_.note_sent({card.id, SentCard::Begins, data}, hold);
}

void CardDeck::end_run(const Card& card, const CardRecord& sent, bool may_be_online,
                       const std::shared_ptr<const void>& hold) {
    if (!has_card(card.id)) return;
    const CardRecord now = card.record_to_store();
    CardRecord data = sent;
    data.automation_status = now.automation_status;
    data.status_note = now.status_note;
    if (may_be_online) emit card_sent(&card, sent);
    saver_.note_sent({card.id, may_be_online ? SentCard::Arrived : SentCard::NeverArrived, data}, hold);
}

void CardDeck::apply_typed_design_ids() {
    for (Card* const card : cards_) card->apply_typed_design_id();
}
