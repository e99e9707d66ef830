#include "queue/run_requests.h"

#include "store/list/listing_numbers.h"

#include <QPointer>
#include <QSet>

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

/// Adds the numbers of the other cards that lack texts to what the first one lacks.
Obstacle with_others(Obstacle gap, const QList<Card*>& cards) {
    if (cards.size() > 1) gap.details += u"\nOthers lack texts, too: %1."_s.arg(numbers_of(cards.sliced(1)));
    return gap;
}

}  // namespace

RunRequests::RunRequests(CardDeck& deck, CardInspection& inspection, AskUser ask_user,
                         std::function<bool()> is_queue_idle)
    : deck_(deck), inspection_(inspection), ask_user_(std::move(ask_user)), is_queue_idle_(std::move(is_queue_idle)) {}

void RunRequests::drop_pending() {
    after_answer_.clear();
    inspection_.give_up();
}

// --- Run All ---------------------------------------------------------------------------------------------------------

void RunRequests::handle_run_all_request() {
    deck_.apply_typed_design_ids();
    QList<Card*> candidates = deck_.cards();
    candidates.removeIf([this](const Card* card) { return !is_for_run_all(*card); });
    inspection_.look_at_artworks(nullptr, candidates, [this, known = deck_.cards()](const QList<Card*>& present) {
        if (is_asking_) return after_answer_.append([this] { handle_run_all_request(); });
        if (!is_queue_idle_()) return;  // a single card was started in the meantime
        if (has_new_candidates(known))
            handle_run_all_request();
        else
            check_run_all(present);
    });
}

bool RunRequests::is_for_run_all(const Card& card) const {
    const Obstacle::Kind kind = inspection_.obstacle_of(card).kind;
    return kind != Obstacle::Uploaded && kind != Obstacle::MaybeSubmitted;
}

bool RunRequests::has_new_candidates(const QList<Card*>& known) const {
    const QSet<const Card*> known_cards(known.begin(), known.end());
    return std::ranges::any_of(deck_.cards(),
                               [&](const Card* card) { return !known_cards.contains(card) && is_for_run_all(*card); });
}

void RunRequests::check_run_all(const QList<Card*>& candidates) {
    QMap<Obstacle::Kind, QList<Card*>> cards;
    for (Card* const card : candidates) {
        const Obstacle obstacle = inspection_.obstacle_of(*card);
        cards[obstacle.kind].append(card);
        if (obstacle.kind == Obstacle::UnusableArtwork) emit artwork_refused(card, obstacle.details);
    }
    const QList<Card*> without_template = cards.value(Obstacle::NoTemplate);
    const QList<Card*> without_texts = cards.value(Obstacle::TextsMissing);
    const QList<Card*> ready = cards.value(Obstacle::None);
    if (!without_template.isEmpty())
        // A closed card doesn't show its template, so the message gives the numbers.
        refuse(*without_template.first(),
               {Obstacle::NoTemplate, u"Listings without a template: "_s + numbers_of(without_template)});
    else if (!without_texts.isEmpty())
        refuse(*without_texts.first(), with_others(inspection_.obstacle_of(*without_texts.first()), without_texts));
    else if (!ready.isEmpty())
        ask_before_run_all(ready);
    else
        answer_click({u"No Valid Listings"_s, u"There are no listings ready for automation."_s,
                      inspection_.what_listings_lack()});
}

/// Asks everything before the run starts: later, the user may have left the computer.
void RunRequests::ask_before_run_all(const QList<Card*>& ready) {
    const QString facts = inspection_.to_be_confirmed(ready, is_hidden_);
    if (facts.isEmpty()) return start_run_all(ready);
    const QList<QPointer<Card>> asked_about(ready.begin(), ready.end());
    ask({u"Run All?"_s, facts, u"Run All"_s}, [this, asked_about, facts, known = deck_.cards()] {
        QList<Card*> still_ready;  // the list may have changed while the question was open
        for (const auto& card : asked_about)
            if (card && deck_.has_card(card->id) && inspection_.obstacle_of(*card).kind == Obstacle::None)
                still_ready.append(card);
        if (!is_queue_idle_() || still_ready.isEmpty()) return;
        if (inspection_.to_be_confirmed(still_ready, is_hidden_) == facts && !has_new_candidates(known))
            start_run_all(still_ready);
        else
            handle_run_all_request();
    });
}

void RunRequests::start_run_all(const QList<Card*>& ready) {
    for (Card* const card : ready) card->accept_texts();
    emit run_all_ready(ready);
}

// --- One card --------------------------------------------------------------------------------------------------------

void RunRequests::handle_run_single_request(Card& card) {
    card.apply_typed_design_id();
    inspection_.look_at_artworks(&card, {&card}, [this, missed = card.missed_texts()](const QList<Card*>& present) {
        if (!present.isEmpty()) check_single(*present.first(), missed);
    });
}

void RunRequests::check_single(Card& card, const QMap<int, QString>& missed, const QString& agreed) {
    const auto check_again = [this, missed, requested = QPointer(&card)](const QString& confirmed) {
        if (requested && deck_.has_card(requested->id)) check_single(*requested, missed, confirmed);
    };
    if (is_asking_) return after_answer_.append([check_again] { check_again({}); });
    const Obstacle obstacle = inspection_.obstacle_of(card, CardInspection::Start::Single);
    if (obstacle.kind != Obstacle::None && obstacle.kind != Obstacle::MaybeSubmitted) return refuse(card, obstacle);
    const QueueQuestion question = inspection_.question_about(card);
    if (!question.text.isEmpty() && question.text != agreed) return ask(question, [=] { check_again(question.text); });
    if (card.missed_texts() == missed) card.accept_texts();  // more may have failed to arrive since the click
    card.accept_new_design();
    emit single_ready(&card);
}

// --- The user --------------------------------------------------------------------------------------------------------

void RunRequests::refuse(Card& card, const Obstacle& obstacle) {
    if (obstacle.kind == Obstacle::NoArtwork || obstacle.kind == Obstacle::UnusableArtwork)
        emit artwork_refused(&card, obstacle.details);
    if (obstacle.kind == Obstacle::TextsMissing) card.set_language(inspection_.language_to_complete(card));
    if (obstacle.kind == Obstacle::NoTemplate || obstacle.kind == Obstacle::TextsMissing)
        emit found_incomplete(&card, obstacle.kind);
    answer_click(obstacle.message(card.number()));
}

void RunRequests::answer_click(QueueMessage message) {
    message.answers_click = true;
    emit answered(message);
}

void RunRequests::ask(const QueueQuestion& question, const std::function<void()>& on_confirmed) {
    const QPointer alive(this);  // the queue may be destroyed while the question is open
    is_asking_ = true;
    const bool is_confirmed = ask_user_(question);
    if (!alive) return;
    is_asking_ = false;
    if (is_confirmed) on_confirmed();
    for (const auto& handle_click : std::exchange(after_answer_, {}))
        if (alive) handle_click();
}
