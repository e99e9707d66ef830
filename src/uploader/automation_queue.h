#pragma once

#include "store/template_record.h"
#include "uploader/cancel_watchdog.h"
#include "uploader/card_runner.h"
#include "uploader/card_updates.h"
#include "uploader/failure_reports.h"
#include "uploader/queue_overview.h"
#include "uploader/template_facts.h"

#include <QElapsedTimer>
#include <QHash>
#include <QList>
#include <QObject>
#include <QPointer>
#include <QSettings>
#include <QTimer>

#include <functional>

class CardWidget;
struct CardStatus;

/// Takes the page's cards through the marketplace, one after another in one browser. It marks the cards itself; of the
/// page it only needs the list of its cards, and tells it when the state has changed. GUI thread only.
class AutomationQueue : public QObject {
    Q_OBJECT

public:
    enum class State { Idle, Running, Paused };
    using CardList = std::function<QList<CardWidget*>()>;

    /// `get_all_cards` gives every card in display order, hidden ones too. `page` owns the queue and its dialogs.
    AutomationQueue(QSettings& settings, Browser& browser, CardList get_all_cards, QWidget* page);

    /// Replaces the maker of the cards' workers.
    void set_worker_factory(CardRunner::WorkerFactory factory) { runner_.create_worker = std::move(factory); }

    void set_templates(SharedTemplates templates);  ///< counts from the next card on

    // What the page shows
    State state() const;     ///< for the Run All button; Cancel All can be pressed unless Idle
    bool has_tasks() const;  ///< for the Tasks button
    bool is_queued_or_running(const CardWidget& card) const;  ///< for the card's run button; true until the run ends
    QueueOverview overview() const;                           ///< for the queue monitor

    // What the user asks for
    void on_run_all_clicked();  ///< starts a run, or pauses or resumes the present one
    void on_cancel_all_clicked();
    void handle_run_single_request(CardWidget* card);
    void handle_cancel_single_request(CardWidget* card);  ///< also to be called before a card leaves the list
    void cancel_waiting_card(CardWidget* card);           ///< nothing when it has started meanwhile
    void toggle_pause_from_card(const CardWidget& card);

    void handle_cancel_all_request();  ///< also for the program's end

signals:
    void state_changed();  ///< once for all changes of one turn of the event loop
    void run_all_started();
    void found_incomplete(CardWidget* card);  ///< which kept Run All from starting
    void all_cancelled();

private:
    // Into the queue
    void handle_run_all_request();
    QString left_out_cards() const;
    CardWidget* find_incomplete_card(const QList<CardWidget*>& cards) const;
    bool validate_brand_title_for_card(const CardWidget& card) const;
    void enqueue(const QList<CardWidget*>& cards, const QList<CardWidget*>& held_cards);
    QList<CardWidget*> waiting_cards() const;

    // One card after another
    void process_automation_queue();
    void finish_run();
    void reset_automation_state();

    // What became of a card
    void on_automation_finished(const CardRun& run, const QString& action, const QString& edit_url);
    void on_automation_error(const CardRun& run, const RunFailure& failure);
    void cleanup_and_proceed(const CardRun& run, const CardStatus& status, const QString& tooltip = {});
    void prevent_second_run(CardWidget* card);

    void pause_automation();
    void resume_automation();
    void cancel_active_run(const QElapsedTimer& since);
    void cancel_idle(const QElapsedTimer& since);
    void log_cancel_all_step(const QElapsedTimer& since, const QString& step) const;

    // What the cards show
    void set_status(CardWidget& card, const CardStatus& status, const QString& tooltip = {});
    void update_buttons(CardWidget& card);
    void clear_outdated_status(CardWidget& card);
    void on_queue_state_changed();
    const TemplateFacts& facts_of(const CardWidget& card) const;

    QSettings& settings_;
    const Browser& browser_;
    const CardList get_all_cards_;
    QWidget* const page_;
    SharedTemplates templates_;
    mutable QHash<QString, TemplateFacts> facts_;  ///< of templates_, worked out when first asked for

    CardRunner runner_;
    CancelWatchdog watchdog_;
    FailureReports failures_;
    CardUpdates updates_;
    QTimer next_card_timer_;
    QTimer change_timer_;

    QList<QPointer<CardWidget>> automation_queue_;
    QList<QPointer<CardWidget>> held_cards_;  ///< their run buttons wait for the run's end
    bool is_automation_paused_ = false;
    bool automation_had_errors_ = false;
    bool suppress_completion_dialog_ = false;
};
