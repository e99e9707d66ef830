#include "store/card_deck.h"

#include "foundation/clock.h"
#include "store/card_saver.h"
#include "store/store_settings.h"

#include <algorithm>

using namespace Qt::StringLiterals;

CardDeck::CardDeck(const QSettings& settings, CardSaver& saver, QObject* parent)
    : QObject(parent), settings_(settings), saver_(saver), templates_(std::make_shared<const TemplateList>()) {
    change_timer_.setSingleShot(true);
    connect(&change_timer_, &QTimer::timeout, this, &CardDeck::changed);
    // Not before the deck has let go of cards whose deletion found the damage: they would come back.
    connect(
        &saver, &CardSaver::replaced, this, [this] { saver_.save(cards_); }, Qt::QueuedConnection);
}

CardDeck::~CardDeck() { qDeleteAll(cards_); }

QList<Card*> CardDeck::selected_cards() const {
    QList<Card*> selected = cards_;
    selected.removeIf([](const Card* card) { return !card->is_selected(); });
    return selected;
}

// --- Coming ----------------------------------------------------------------------------------------------------------

QString CardDeck::unused_id() {
    last_id_ = std::max(last_id_ + 1, clock_time::milliseconds());
    while (has_card(u"card_"_s + QString::number(last_id_))) ++last_id_;
    return u"card_"_s + QString::number(last_id_);
}

void CardDeck::insert(qsizetype position, const QList<Card*>& cards) {
    for (Card* const card : cards) {
        ids_.insert(card->id);
        connect(card, &Card::changed, this, [this, card](Card::Changes what) { on_card_changed(*card, what); });
    }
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

void CardDeck::save(const QList<Card*>& cards) { saver_.save(worth_storing(cards)); }

/// Without auto-save the cards are not read back. An empty one would stay in the store, and come into view with all
/// others of its kind once auto-save is switched on.
QList<Card*> CardDeck::worth_storing(QList<Card*> cards) const {
    if (!AUTO_SAVE_ON_EXIT.read(settings_))
        cards.removeIf([](const Card* card) { return card->record() == CardRecord(); });
    return cards;
}

Card* CardDeck::duplicate(const Card& source) {
    CardRecord copy = source.record();
    copy.automation_status = CardStatus::None;
    copy.edit_url = {};
    copy.design_id = {};
    copy.may_be_submitted = false;
    return add_new_cards(std::ranges::find(cards_, &source) - cards_.begin() + 1, {copy}).first();
}

void CardDeck::append_stored_cards(const QList<StoredCard>& stored) {
    QList<Card*> cards;
    for (const StoredCard& row : stored) {
        if (!row.data || has_card(row.id)) continue;
        cards.append(new Card(row.id, *row.data, settings_, templates_));
        cards.last()->mark_saved();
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

bool CardDeck::remove(const QList<Card*>& cards) {
    QList<Card*> running = cards;
    running.removeIf([](const Card* card) { return !card->is_in_a_run(); });
    QList<Card*> free = cards;
    free.removeIf([](const Card* card) { return card->is_in_a_run(); });
    for (Card* const card : running) emit running_card_unwanted(card);
    if (free.isEmpty()) return true;
    if (!saver_.remove(free)) return false;  // they would be back at the next start
    take_out(free);
    renumber();
    return true;
}

void CardDeck::let_go() {
    saver_.forget(cards_);
    take_out(cards_);
    saver_.renumber({});  // their order may still wait, and the next cards can have the same ids
}

void CardDeck::take_out(const QList<Card*>& wanted) {
    const QList<Card*> cards = wanted;  // which may be the deck's own list
    const QSet<const Card*> leaving(cards.begin(), cards.end());
    cards_.removeIf([&leaving](const Card* card) { return leaving.contains(card); });
    for (Card* const card : cards) {
        card->disconnect(this);
        ids_.remove(card->id);
    }
    emit cards_removed(cards);
    for (Card* const card : cards) card->deleteLater();  // a click on one of them may be what removes it
    change_timer_.start(0);
}

// --- All cards -------------------------------------------------------------------------------------------------------

void CardDeck::set_templates(SharedTemplateList templates) {
    templates_ = std::move(templates);
    for (Card* const card : cards_) card->follow_templates(templates_);
}

void CardDeck::on_card_changed(Card& card, Card::Changes what) {
    if (what.testFlag(Card::Unsaved)) what.testFlag(Card::Status) ? saver_.save_next(card) : saver_.save_soon(card);
    if (what & (Card::Selection | Card::Opening)) change_timer_.start(0);
    emit card_changed(&card, what);
}

void CardDeck::save_at_once(Card& card, const std::shared_ptr<const void>& hold) {
    if (has_card(card.id)) saver_.save_at_once(card, hold);
}

int CardDeck::save_all(std::chrono::milliseconds patience) {
    for (Card* const card : cards_) card->apply_typed_design_id();
    return cards_.isEmpty() ? 0 : saver_.save_all(cards_, patience);
}
