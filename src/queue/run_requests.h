#pragma once

#include "queue/queue_message.h"
#include "queue/run_eligibility.h"
#include "store/list/card_deck.h"

#include <QList>
#include <QMap>
#include <QObject>
#include <QString>

#include <functional>

/// Handler for clicks on Run All and on a card's run button. It checks the cards, asks the user if necessary, and emits
/// the cards that can be queued. GUI thread only.
class RunRequests : public QObject {
    Q_OBJECT

public:
    using IsHidden = std::function<bool(const Card&)>;

    RunRequests(CardDeck& deck, RunEligibility& eligibility, AskUser ask_user, std::function<bool()> is_queue_idle);

    /// Sets the function that returns whether a filter or a search hides a card. Run All includes hidden cards, but
    /// asks the user first.
    void set_hidden_predicate(IsHidden is_hidden) { is_hidden_ = std::move(is_hidden); }

    void handle_run_all_request();
    void handle_run_single_request(Card& card);
    void discard_pending();

signals:
    void run_all_ready(const QList<Card*>& cards);
    void single_ready(Card* card);
    void artwork_rejected(Card* card, const QString& reason);
    void incomplete_card_found(Card* card, RunBlocker::Kind missing);  ///< `missing` is NoTemplate or TextsMissing
    void message_ready(const QueueMessage& message);

private:
    bool is_for_run_all(const Card& card) const;
    bool has_new_candidates(const QList<Card*>& known) const;
    void try_start_run_all(const QList<Card*>& candidates);
    void confirm_run_all(const QList<Card*>& ready);
    void start_run_all(const QList<Card*>& ready);
    /// Emits `single_ready` if nothing blocks the card and the user agrees to run it. `undelivered` describes the state
    /// when the user clicked the run button: for each language whose new texts an online service had failed to deliver,
    /// it contains the reason. `confirmed` is the text of the question to which the user has already agreed, if any.
    void try_start_single(Card& card, const QMap<int, QString>& undelivered, const QString& confirmed = {});
    void refuse(Card& card, const RunBlocker& blocker);
    void respond_to_click(QueueMessage message);
    void ask(const QueueQuestion& question, const std::function<void()>& on_confirmed);

    CardDeck& deck_;
    RunEligibility& eligibility_;
    const AskUser ask_user_;
    const std::function<bool()> is_queue_idle_;
    IsHidden is_hidden_ = [](const Card&) { return false; };
    bool is_asking_ = false;
    /// Clicks whose checks end while a question is open. They are handled after it is answered, so that only one
    /// question is open at a time, and since the answer may apply to them, too.
    QList<std::function<void()>> deferred_clicks_;
};
