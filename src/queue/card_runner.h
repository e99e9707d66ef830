#pragma once

#include "automation/run/card_worker.h"
#include "automation/run/run_failure.h"
#include "automation/run/run_pause.h"
#include "catalog/user_catalog.h"
#include "queue/run_preparation.h"
#include "store/list/card.h"
#include "store/records/template_record.h"

#include <QHash>
#include <QObject>
#include <QPointer>
#include <QSettings>

#include <functional>
#include <memory>
#include <optional>

struct CardJob;
struct KnownQuirks;

/// One attempt to upload a card. CardRunner reports it together with its result, because an aborted run may report its
/// result while another card is running.
struct CardRun {
    QPointer<Card> card;
    CardRecord record = {};  ///< card at the start of the run; its design may be updated when another run ends
    bool is_edit_mode = false;
    bool publishes = false;
    bool is_cancelled = false;  ///< the run had been cancelled when the result arrived; false if `is_late`
    bool is_late = false;       ///< the run had been aborted when the result arrived
    RunResult result = {};

    bool is_outdated() const;  ///< whether the card's texts, template or pictures have changed since the start
};

/// Runner for one card at a time. It obtains the login and the browser, starts a worker, and shows the card's progress.
class CardRunner : public QObject {
    Q_OBJECT

public:
    using WorkerFactory = std::function<std::shared_ptr<CardWorker>(std::shared_ptr<BrowserSession>, CardJob,
                                                                    std::shared_ptr<const RunPause>)>;

    CardRunner(QSettings& settings, UserCatalog& catalog, Browser& browser, std::shared_ptr<const RunPause> pause);

    WorkerFactory create_worker;

    bool is_active() const { return current_.has_value(); }
    bool is_cancelled() const { return current_ && current_->is_cancelled; }
    bool is_edit_mode() const;  ///< whether the current run edits an existing design instead of creating a new one
    Card* current_card_being_processed() const;  ///< null if no card is running or the running card was destroyed

    /// Starts a run, which ends with exactly one signal `finished` unless it is aborted.
    void start(Card& card, const Templates& templates, const KnownQuirks& known_quirks);
    void refuse(Card& card, const QString& reason);  ///< reports a failed run without starting a worker

    void show_progress() const;  ///< shows the progress on the card, or "Paused" during a pause
    void cancel();               ///< cancels the current run, which still ends with `finished`

    /// Cancels the run without waiting for its end. The run may still report later whether it has submitted the
    /// listing. Returns the worker, so that the caller can check when it has ended.
    std::weak_ptr<CardWorker> abort_active_worker_immediately(const QString& reason);

    void close_browser(const QString& reason) { preparation_.close_browser(reason); }

signals:
    // These signals report copies of the runs, because their receivers may start or end other runs.
    void about_to_submit(const CardRun& run, const SentListing& listing, const SubmissionGuard& guard);
    void response_received(const CardRun& run, const SubmissionGuard& guard);  ///< `run` has a provisional result
    void finished(const CardRun& run);  ///< aborted runs that can't have submitted the listing may end without it
    void released(Card* card);  ///< emitted when all runs of the card have ended, so that no more results can follow

private:
    struct Current {
        int number = 0;
        QPointer<Card> card;
        std::shared_ptr<CardWorker> worker = {};  ///< null while the run is being prepared
        int percentage = 0;
        QString message = QStringLiteral("Preparing...");
        bool is_cancelled = false;
    };

    /// Run that may still report a result.
    struct OpenRun {
        CardRun run;  ///< without a result
        bool was_about_to_submit = false;
    };

    void begin(Card& card);
    void start_worker(CardJob job, const StoredLogin::Login& login, std::shared_ptr<BrowserSession> browser);
    void fail_preparation(const RunFailure& failure);
    bool is_current(int run) const { return current_ && current_->number == run; }
    CardRun with_result(int run, const RunResult& result) const;
    void on_automation_progress(int run, int percentage, const QString& message);
    void on_about_to_submit(int run, const SentListing& listing, const SubmissionGuard& guard);
    void on_response_received(int run, const RunResult& provisional, const SubmissionGuard& guard);
    void finish(int run, const RunResult& result);
    void release(int run);

    QSettings& settings_;
    UserCatalog& catalog_;
    const std::shared_ptr<const RunPause> pause_;
    RunPreparation preparation_;
    std::optional<Current> current_;
    QHash<int, OpenRun> open_runs_;  ///< the current run and aborted ones, by run number
    int last_number_ = 0;
};
