#pragma once

#include "queue/cancel_watchdog.h"
#include "queue/card_runner.h"
#include "queue/design_recorder.h"
#include "queue/failure_reports.h"
#include "queue/outcome_evaluator.h"
#include "queue/queue_message.h"
#include "queue/queue_overview.h"
#include "queue/queue_tally.h"
#include "queue/run_eligibility.h"
#include "queue/run_requests.h"
#include "store/list/card_deck.h"
#include "store/templates/template_store.h"

#include <QElapsedTimer>
#include <QList>
#include <QObject>
#include <QPointer>
#include <QSet>
#include <QSettings>
#include <QTimer>

#include <functional>
#include <memory>
#include <optional>

/// Queue that uploads the deck's listings one after another in one browser. It updates the cards' status itself, and
/// emits messages for other classes to show. GUI thread only.
class AutomationQueue : public QObject {
    Q_OBJECT

public:
    enum class State { Idle, Running, Paused };

    AutomationQueue(QSettings& settings, Browser& browser, CardDeck& deck, const TemplateStore& templates,
                    UserCatalog& catalog, AskUser ask_user, QObject* parent = nullptr);

    /// Sets the function that returns whether a filter or a search hides a card. Run All includes hidden cards, but
    /// asks the user first.
    void set_hidden_predicate(RunRequests::IsHidden is_hidden) { requests_.set_hidden_predicate(std::move(is_hidden)); }

    /// Replaces the function that creates a worker for each card. Used by tests.
    void set_worker_factory(CardRunner::WorkerFactory factory) { runner_.create_worker = std::move(factory); }

    State state() const;     ///< determines the Run All button's text and whether Cancel All is enabled
    bool has_tasks() const;  ///< whether a card is running or waiting
    bool is_using_browser() const { return state() == State::Running || runner_.is_active(); }
    bool is_about_to_run() const { return eligibility_.is_checking(); }
    QueueOverview overview() const;  ///< content of the queue monitor
    const RunEligibility& eligibility() const { return eligibility_; }

    void on_run_all_clicked();  ///< starts the queue, or pauses or resumes it
    void on_cancel_all_clicked();
    void handle_run_single_request(Card* card);
    void handle_cancel_single_request(Card* card);
    void cancel_waiting_card(Card* card);  ///< does nothing if the card is already running
    void toggle_pause_from_card(const Card* card);

    void handle_cancel_all_request();  ///< cancels all running and waiting listings, and pending checks

signals:
    void state_changed();  ///< emitted at most once per event loop iteration
    /// Tells whether to show the busy cursor. Emitted when pre-run checks start, end or are cancelled, and when a
    /// message explains the wait.
    void busy_changed(bool is_busy);
    void run_all_started();
    void message_ready(const QueueMessage& message);  ///< receivers that open a dialog must use a queued connection
    /// Emitted if a click starts no run because a card lacks a template or texts. `missing` is NoTemplate or
    /// TextsMissing.
    void incomplete_card_found(Card* card, RunBlocker::Kind missing);
    void all_cancelled();

private:
    void begin_run_all(const QList<Card*>& ready);
    void run_single(Card* card);
    void enqueue(const QList<Card*>& cards);
    QList<Card*> waiting_cards() const;

    void process_automation_queue();
    void skip(Card& card, const QString& reason);
    void finish_queue();
    void reset_automation_state();

    void on_automation_finished(const CardRun& run);
    /// Marks the unconfirmed listings of these runs as successful if the marketplace has accepted them and their
    /// unconfirmed content is still that of the run.
    void mark_successful(const QList<CardRun>& runs);
    void on_automation_error(const CardRun& run, const OutcomeEvaluator::Outcome& outcome);
    void pause_for_marketplace();
    void prioritize_other_template(const Card& card);
    void requeue(const CardRun& run, const QString& reason);
    void cleanup_and_proceed(const CardRun& run, OutcomeEvaluator::Outcome outcome);
    void prevent_second_run(Card* card);

    void pause_automation();
    void resume_automation();
    void set_paused(bool is_paused);
    void delete_after_run(Card* card);
    void cancel_deletion(Card* card);
    void on_card_released(Card* card);
    void on_cards_removed(const QList<Card*>& cards);
    void remove_if_no_longer_queued(Card* card);
    void finish_if_empty();
    void cancel_active_run(const QElapsedTimer& timer);
    void cancel_idle(const QElapsedTimer& timer);
    void log_cancel_all_step(const QElapsedTimer& timer, const QString& step) const;

    void set_status(Card& card, const CardStatus& status, const QString& note = {});
    void update_run_phase(Card& card);
    void on_queue_state_changed();

    QSettings& settings_;
    const Browser& browser_;
    CardDeck& deck_;
    const TemplateStore& templates_;
    const std::shared_ptr<RunPause> pause_ = std::make_shared<RunPause>();
    RunEligibility eligibility_;
    RunRequests requests_;
    DesignRecorder designs_;
    CardRunner runner_;
    CancelWatchdog watchdog_;
    FailureReports failures_;
    OutcomeEvaluator evaluator_;
    QueueTally tally_;
    QTimer next_card_timer_;
    QTimer typing_timer_;  ///< polls whether the user is still typing in a card that the queue waits for
    QTimer change_timer_;

    QList<QPointer<Card>> automation_queue_;
    QSet<Card*> pending_deletion_;       ///< cards to delete when their run ends, unless it may have submitted them
    QSet<Card*> deletion_cancelled_;     ///< cards whose deletion the user cancelled while their run was ending
    bool is_waiting_for_texts_ = false;  ///< whether all remaining cards await texts or are being typed in
};
