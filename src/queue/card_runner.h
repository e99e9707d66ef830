#pragma once

#include "automation/run/card_worker.h"
#include "automation/run/run_pause.h"
#include "catalog/user_catalog.h"
#include "queue/run_failure.h"
#include "queue/run_preparation.h"
#include "store/list/card.h"
#include "store/records/template_record.h"

#include <QHash>
#include <QObject>
#include <QPointer>
#include <QSettings>
#include <QStringList>

#include <functional>
#include <memory>
#include <optional>

struct CardJob;
struct KnownQuirks;

/// One attempt to upload a card. CardRunner reports each result together with its run, because an aborted run may
/// report its result while another card is running.
struct CardRun {
    QPointer<Card> card;
    bool is_edit_mode = false;
    bool publishes = false;
    bool is_late = false;              ///< the result arrived after the run had been aborted
    bool was_about_to_submit = false;  ///< the listing may have been submitted, so report a failure even after an abort
    QStringList warnings = {};         ///< messages about parts of the card that the run couldn't apply
    CardRecord record = {};            ///< card and design at the start of the run
    SentListing listing = {};          ///< content that the design should have after the run
    CardStatus response = {};          ///< outcome of the submission; None until the marketplace responds
    bool is_shown = true;              ///< false if the marketplace still shows the design as it was before the run
    DesignCheck check = {};
    QString autosaved_draft = {};  ///< edit URL of a draft that the marketplace saved by itself; null if none

    bool is_outdated() const;  ///< whether the card was changed during the run
};

/// Runner for one card at a time. It reads the login, starts the browser and a worker, and shows the card's progress.
class CardRunner : public QObject {
    Q_OBJECT

public:
    using WorkerFactory = std::function<std::shared_ptr<CardWorker>(std::shared_ptr<BrowserSession>, CardJob,
                                                                    std::shared_ptr<const RunPause>)>;

    CardRunner(QSettings& settings, UserCatalog& catalog, Browser& browser, std::shared_ptr<const RunPause> pause);

    WorkerFactory create_worker;

    bool is_active() const { return current_.has_value(); }
    bool is_cancelled() const { return current_ && current_->is_cancelled; }
    Card* current_card_being_processed() const;  ///< null if no card is running or the running card was destroyed

    /// Starts a run, which ends with exactly one signal, `finished` or `failed`, unless it is aborted.
    void start(Card& card, const Templates& templates, const KnownQuirks& known_quirks);
    void refuse(Card& card, const QString& reason);  ///< reports a failed run without starting a worker

    void show_progress() const;  ///< shows the progress on the card, or "Paused" during a pause
    void cancel();               ///< cancels the current run, which still ends with `failed` or `finished`

    /// Cancels the run without waiting for its end. The run may still report later whether it has submitted the
    /// listing. Returns the worker, so that the caller can check when it has ended.
    std::weak_ptr<CardWorker> abort_active_worker_immediately(const QString& reason);

    void close_browser(const QString& reason) { preparation_.close_browser(reason); }

signals:
    void about_to_submit(const CardRun& run, const SubmissionGuard& guard);
    void response_received(const CardRun& run, const QString& action, const QString& edit_url,
                           const SubmissionGuard& guard);
    void autosaved_draft_found(const CardRun& run);
    void finished(const CardRun& run, const QString& action, const QString& edit_url);
    void failed(const CardRun& run, const RunFailure& failure);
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

    void begin(Card& card);
    void start_worker(CardJob job, const StoredLogin::Login& login, std::shared_ptr<BrowserSession> browser);
    void fail_preparation(const RunFailure& failure);
    bool is_current(int run) const { return current_ && current_->number == run; }
    CardRun end(int run);
    void release(int run);
    void on_automation_progress(int run, int percentage, const QString& message);
    void on_about_to_submit(int run, const SubmissionGuard& guard);
    void on_automation_finished(int run, const QString& action, const QString& edit_url);
    void on_automation_error(int run, const RunFailure& failure);

    QSettings& settings_;
    UserCatalog& catalog_;
    const std::shared_ptr<const RunPause> pause_;
    RunPreparation preparation_;
    std::optional<Current> current_;
    QHash<int, CardRun> open_runs_;  ///< runs that may still report a result, including aborted ones, by run number
    int last_number_ = 0;
};
