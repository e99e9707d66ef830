#pragma once

#include "queue/queue_message.h"
#include "queue/run_eligibility.h"
#include "store/list/card_deck.h"

#include <QList>
#include <QMap>
#include <QObject>
#include <QString>

#include <functional>

/// Answers clicks on Run All and on a card's run button: checks the cards, asks the user where that is necessary, and
/// reports the cards that may enter the queue. GUI thread only.
class RunRequests : public QObject {
    Q_OBJECT

public:
    using IsHidden = std::function<bool(const Card&)>;

    RunRequests(CardDeck& deck, CardInspection& inspection, AskUser ask_user, std::function<bool()> is_queue_idle);

    /// Sets which cards a filter or a search hides. Run All includes them, but asks first.
    void set_hidden_cards(IsHidden is_hidden) { is_hidden_ = std::move(is_hidden); }

    void handle_run_all_request();
    void handle_run_single_request(Card& card);
    void drop_pending();  ///< drops all clicks that haven't been answered yet

signals:
    void run_all_ready(const QList<Card*>& cards);
    void single_ready(Card* card);
    void artwork_refused(Card* card, const QString& reason);
    void found_incomplete(Card* card, Obstacle::Kind missing);  ///< NoTemplate or TextsMissing
    void answered(const QueueMessage& message);

private:
    bool is_for_run_all(const Card& card) const;
    bool has_new_candidates(const QList<Card*>& known) const;
    void check_run_all(const QList<Card*>& candidates);
    void ask_before_run_all(const QList<Card*>& ready);
    void start_run_all(const QList<Card*>& ready);
    /// `missed` are the texts that a service had failed to deliver by the click, `agreed` is the question that the user
    /// has confirmed.
    void check_single(Card& card, const QMap<int, QString>& missed, const QString& agreed = {});
    void refuse(Card& card, const Obstacle& obstacle);
    void answer_click(QueueMessage message);
    void ask(const QueueQuestion& question, const std::function<void()>& on_confirmed);

    CardDeck& deck_;
    CardInspection& inspection_;
    const AskUser ask_user_;
    const std::function<bool()> is_queue_idle_;
    IsHidden is_hidden_ = [](const Card&) { return false; };
    bool is_asking_ = false;
    /// Clicks made while a question is open. They are checked after it, since its answer may apply to them, too.
    QList<std::function<void()>> after_answer_;
};
