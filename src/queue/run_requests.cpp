#include "queue/run_requests.h"

#include "store/list/listing_numbers.h"

#include <QPointer>
#include <QSet>

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

/// Adds the numbers of the other cards that lack texts to the message about the first one.
RunBlocker with_other_cards(RunBlocker blocker, const QList<Card*>& cards) {
    if (cards.size() > 1) blocker.details += u"\nTexts are also missing in: %1."_s.arg(numbers_of(cards.sliced(1)));
    return blocker;
}

}  // namespace

RunRequests::RunRequests(CardDeck& deck, RunEligibility& eligibility, AskUser ask_user,
                         std::function<bool()> is_queue_idle)
    : deck_(deck),
      eligibility_(eligibility),
      ask_user_(std::move(ask_user)),
      is_queue_idle_(std::move(is_queue_idle)) {}

void RunRequests::discard_pending() {
    deferred_clicks_.clear();
    eligibility_.cancel();
}

// --- Run All ---------------------------------------------------------------------------------------------------------

void RunRequests::handle_run_all_request() {
    deck_.apply_typed_design_ids();
    QList<Card*> candidates = deck_.cards();
    candidates.removeIf([this](const Card* card) { return !is_for_run_all(*card); });
    eligibility_.check_run_all(candidates, [this, known = deck_.cards()](const QList<Card*>& present) {
        if (is_asking_) {
            deferred_clicks_.append([this] { handle_run_all_request(); });
            return;
        }
        if (!is_queue_idle_()) return;  // the queue was started in the meantime
        if (has_new_candidates(known))
            handle_run_all_request();
        else
            try_start_run_all(present);
    });
}

bool RunRequests::is_for_run_all(const Card& card) const {
    const RunBlocker::Kind kind = eligibility_.blocker_of(card).kind;
    return kind != RunBlocker::Uploaded && kind != RunBlocker::Unconfirmed;
}

bool RunRequests::has_new_candidates(const QList<Card*>& known) const {
    const QSet<const Card*> known_cards(known.begin(), known.end());
    return std::ranges::any_of(deck_.cards(),
                               [&](const Card* card) { return !known_cards.contains(card) && is_for_run_all(*card); });
}

void RunRequests::try_start_run_all(const QList<Card*>& candidates) {
    QMap<RunBlocker::Kind, QList<Card*>> cards;
    for (Card* const card : candidates) {
        const RunBlocker blocker = eligibility_.blocker_of(*card);
        cards[blocker.kind].append(card);
        if (blocker.kind == RunBlocker::UnusableArtwork) emit artwork_rejected(card, blocker.details);
    }
    const QList<Card*> without_template = cards.value(RunBlocker::NoTemplate);
    const QList<Card*> without_texts = cards.value(RunBlocker::TextsMissing);
    const QList<Card*> ready = cards.value(RunBlocker::None);
    if (!without_template.isEmpty())
        // A collapsed card doesn't show its template, so the message lists the cards' numbers.
        refuse(*without_template.first(),
               {RunBlocker::NoTemplate, u"Listings without a template: "_s + numbers_of(without_template)});
    else if (!without_texts.isEmpty())
        refuse(*without_texts.first(),
               with_other_cards(eligibility_.blocker_of(*without_texts.first()), without_texts));
    else if (!ready.isEmpty())
        confirm_run_all(ready);
    else
        respond_to_click({u"No Valid Listings"_s, u"There are no listings ready for automation."_s,
                          eligibility_.nothing_to_run_text()});
}

/// Asks all questions before the run starts, because the user may leave the computer afterwards.
void RunRequests::confirm_run_all(const QList<Card*>& ready) {
    const QString facts = eligibility_.confirmation_text(ready, is_hidden_);
    if (facts.isEmpty()) {
        start_run_all(ready);
        return;
    }
    const QList<QPointer<Card>> asked_about(ready.begin(), ready.end());
    ask({u"Run All?"_s, facts, u"Run All"_s}, [this, asked_about, facts, known = deck_.cards()] {
        QList<Card*> still_ready;  // cards may have been deleted or changed while the question was open
        for (const auto& card : asked_about)
            if (card && deck_.has_card(card->id) && eligibility_.blocker_of(*card).kind == RunBlocker::None)
                still_ready.append(card);
        if (!is_queue_idle_() || still_ready.isEmpty()) return;
        if (eligibility_.confirmation_text(still_ready, is_hidden_) == facts && !has_new_candidates(known))
            start_run_all(still_ready);
        else
            handle_run_all_request();
    });
}

void RunRequests::start_run_all(const QList<Card*>& ready) {
    for (Card* const card : ready) card->accept_existing_texts();
    emit run_all_ready(ready);
}

// --- One card --------------------------------------------------------------------------------------------------------

void RunRequests::handle_run_single_request(Card& card) {
    card.apply_typed_design_id();
    eligibility_.check_single(card, [this, undelivered = card.undelivered_texts()](const QList<Card*>& present) {
        if (!present.isEmpty()) try_start_single(*present.first(), undelivered);
    });
}

void RunRequests::try_start_single(Card& card, const QMap<int, QString>& undelivered, const QString& confirmed) {
    const auto try_again = [this, undelivered, requested = QPointer(&card)](const QString& question) {
        if (requested && deck_.has_card(requested->id)) try_start_single(*requested, undelivered, question);
    };
    if (is_asking_) {
        deferred_clicks_.append([try_again] { try_again({}); });
        return;
    }
    const RunBlocker blocker = eligibility_.blocker_of(card, RunEligibility::Trigger::Single);
    if (blocker.kind != RunBlocker::None && blocker.kind != RunBlocker::Unconfirmed) {
        refuse(card, blocker);
        return;
    }
    const QueueQuestion question = eligibility_.question_about(card);
    if (!question.text.isEmpty() && question.text != confirmed) {
        ask(question, [=] { try_again(question.text); });
        return;
    }
    // By clicking the run button, the user has accepted the old texts in place of undelivered ones. This doesn't cover
    // texts that a service has failed to deliver since then.
    if (card.undelivered_texts() == undelivered) card.accept_existing_texts();
    card.accept_new_design();
    emit single_ready(&card);
}

// --- Messages and questions ------------------------------------------------------------------------------------------

void RunRequests::refuse(Card& card, const RunBlocker& blocker) {
    if (blocker.kind == RunBlocker::NoArtwork || blocker.kind == RunBlocker::UnusableArtwork)
        emit artwork_rejected(&card, blocker.details);
    if (blocker.kind == RunBlocker::TextsMissing) card.set_language(eligibility_.language_to_complete(card));
    if (blocker.kind == RunBlocker::NoTemplate || blocker.kind == RunBlocker::TextsMissing)
        emit incomplete_card_found(&card, blocker.kind);
    respond_to_click(blocker.message(card.number()));
}

void RunRequests::respond_to_click(QueueMessage message) {
    message.show_immediately = true;
    emit message_ready(message);
}

void RunRequests::ask(const QueueQuestion& question, const std::function<void()>& on_confirmed) {
    const QPointer alive(this);  // the queue may be destroyed while the question is open
    is_asking_ = true;
    const bool is_confirmed = ask_user_(question);
    if (!alive) return;
    is_asking_ = false;
    if (is_confirmed) on_confirmed();
    for (const auto& handle_click : std::exchange(deferred_clicks_, {}))
        if (alive) handle_click();
}
