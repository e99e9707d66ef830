#pragma once

#include "store/template_record.h"

#include <QList>
#include <QObject>
#include <QPointer>
#include <QSettings>
#include <QTimer>

#include <functional>
#include <memory>

class Browser;
class BrowserSession;
class CardWidget;
class CardWorker;
struct CardJob;

/// Takes the page's cards through the marketplace, one after another in one browser. It marks the cards itself; of the
/// page it only needs the list of its cards, and tells it when the state has changed. GUI thread only.
class AutomationQueue : public QObject {
    Q_OBJECT

public:
    enum class State { Idle, Running, Paused };
    using CardList = std::function<QList<CardWidget*>()>;
    using WorkerFactory = std::function<std::shared_ptr<CardWorker>(std::shared_ptr<BrowserSession>, CardJob)>;

    /// `get_all_cards` gives every card in display order, hidden ones too. `page` owns the queue and its dialogs.
    AutomationQueue(QSettings& settings, Browser& browser, CardList get_all_cards, QWidget* page);
    ~AutomationQueue() override;

    WorkerFactory create_worker;  ///< makes the worker of a card; to be replaced before a run

    void set_templates(SharedTemplates templates);  ///< counts from the next card on

    // What the page shows
    State state() const;                                      ///< for the Run All button
    bool has_tasks() const;                                   ///< for the Tasks button
    bool is_queued_or_running(const CardWidget& card) const;  ///< for the card's run button; true until the run ends
    CardWidget* current_card_being_processed() const;         ///< or null
    QList<CardWidget*> automation_queue() const;              ///< the waiting cards, the next one first

    // What the user asks for
    void on_run_all_clicked();  ///< starts a run, or pauses or resumes the present one
    void on_cancel_all_clicked();
    void handle_run_single_request(CardWidget* card);
    void handle_cancel_single_request(CardWidget* card);
    void toggle_pause_from_card(CardWidget& card);

    void handle_cancel_all_request();     ///< also for the program's end
    void release_card(CardWidget* card);  ///< to be called before a card leaves the list

signals:
    void state_changed();  ///< once for all changes of one turn of the event loop
    void run_all_started();
    void all_cancelled();
};
