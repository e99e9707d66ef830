#pragma once

#include "queue/cancel_watchdog.h"
#include "queue/card_runner.h"
#include "queue/design_keeper.h"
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

/// Takes the deck's cards through the marketplace, one after another in one browser. It marks the cards itself, tells
/// when its state has changed, and leaves it to others to show what the user has to know. GUI thread only.
class AutomationQueue : public QObject {
    Q_OBJECT

public:
    enum class State { Idle, Running, Paused };

    AutomationQueue(QSettings& settings, Browser& browser, CardDeck& deck, const TemplateStore& templates,
                    UserCatalog& catalog, AskUser ask_user, QObject* parent = nullptr);

    /// Which cards the user cannot see, because of a filter or a search. Run All takes them all the same, and asks.
    void set_hidden_cards(RunRequests::IsHidden is_hidden) { requests_.set_hidden_cards(std::move(is_hidden)); }

    /// Replaces the maker of the cards' workers.
    void set_worker_factory(CardRunner::WorkerFactory factory) { runner_.create_worker = std::move(factory); }

    // What the page shows
    State state() const;     ///< for the Run All button; Cancel All can be pressed unless Idle
    bool has_tasks() const;  ///< for the Tasks button
    bool uses_browser() const { return state() == State::Running || runner_.is_active(); }
    bool is_about_to_run() const { return inspection_.is_under_way(); }
    QueueOverview overview() const;  ///< for the queue monitor

    // What the user asks for
    void on_run_all_clicked();  ///< starts a run, or pauses or resumes the present one
    void on_cancel_all_clicked();
    void handle_run_single_request(Card* card);
    void handle_cancel_single_request(Card* card);
    void cancel_waiting_card(Card* card);  ///< nothing when it has started meanwhile
    void toggle_pause_from_card(const Card* card);

    void handle_cancel_all_request();  ///< also for the program's end

signals:
    void state_changed();               ///< once for all changes of one turn of the event loop
    void searching(bool is_under_way);  ///< for what a click needs to know; its answer may take seconds
    void run_all_started();
    void told(const QueueMessage& message);  ///< to be shown after this turn of the event loop
    /// A card that lacks its template or texts (NoTemplate, TextsMissing) has kept a run from starting.
    void found_incomplete(Card* card, Obstacle::Kind missing);
    void all_cancelled();

private:
    // Into the queue
    void begin_run_all(const QList<Card*>& ready);
    void run_single(Card* card);
    void enqueue(const QList<Card*>& cards);
    QList<Card*> waiting_cards() const;

    // One card after another
    void process_automation_queue();
    void skip(Card& card, const QString& reason);
    void finish_run();
    void reset_automation_state();

    // What became of a card
    void on_automation_finished(const CardRun& run, const QString& action, const QString& edit_url);
    void approve(const QList<CardRun>& runs);  ///< whose designs are in order after all
    void on_automation_error(const CardRun& run, const RunFailure& reported);
    void wait_for_marketplace();
    void let_another_template_go_next(const Card& card);
    void put_back(const CardRun& run, const QString& reason);
    void cleanup_and_proceed(const CardRun& run, RunJudge::Verdict verdict);
    void prevent_second_run(Card* card);

    void pause_automation();
    void resume_automation();
    void set_paused(bool is_paused);
    void delete_running_card(Card* card);
    void keep_running_card(Card* card);
    void on_card_released(Card* card);
    void on_cards_removed(const QList<Card*>& cards);
    void on_waiting_card_settled(Card* card);
    void end_empty_wait();
    void cancel_active_run(const QElapsedTimer& since);
    void cancel_idle(const QElapsedTimer& since);
    void log_cancel_all_step(const QElapsedTimer& since, const QString& step) const;

    // What the cards show
    void set_status(Card& card, const CardStatus& status, const QString& note = {});
    void show_phase(Card& card);
    void on_queue_state_changed();

    QSettings& settings_;
    const Browser& browser_;
    CardDeck& deck_;
    const TemplateStore& templates_;
    const std::shared_ptr<RunPause> pause_ = std::make_shared<RunPause>();
    CardInspection inspection_;
    RunRequests requests_;
    DesignKeeper designs_;
    CardRunner runner_;
    CancelWatchdog watchdog_;
    FailureReports failures_;
    RunJudge judge_;
    RunTally tally_;
    QTimer next_card_timer_;
    QTimer typing_timer_;  ///< looks whether the user still types what the run waits for
    QTimer change_timer_;

    QList<QPointer<Card>> automation_queue_;
    QSet<Card*> unwanted_;               ///< deleted by the user while they were in a run
    QSet<Card*> wanted_again_;           ///< of those: they stay, though their run was cancelled
    bool is_waiting_for_texts_ = false;  ///< of every card that is left
};
