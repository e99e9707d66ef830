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
struct LookLessons;

/// One attempt to take a card through the marketplace. Each report carries it, since it may come when another card
/// runs.
struct CardRun {
    QPointer<Card> card;
    bool is_edit_mode = false;
    bool publishes = false;
    bool is_late = false;              ///< the report of a run that was no longer waited for
    bool was_about_to_submit = false;  ///< what was not online, or may not have been
    QStringList warnings = {};         ///< what could not be done as the card says
    CardRecord record = {};            ///< the card as the run took it over, with the design that it began with
    SentListing listing = {};          ///< what the design has got when all has arrived
    CardStatus answer = {};            ///< to its last click; none: nobody knows yet
    bool is_shown = true;              ///< the marketplace doesn't show the design as it was before
    DesignLook look = {};              ///< at the saved design
    QString early_draft = {};          ///< that the marketplace has saved unasked; null: none

    bool is_outdated() const;  ///< the card says something else by now
};

/// Runs one card at a time: login, browser, worker. It shows the progress on the card.
class CardRunner : public QObject {
    Q_OBJECT

public:
    using WorkerFactory = std::function<std::shared_ptr<CardWorker>(std::shared_ptr<BrowserSession>, CardJob,
                                                                    std::shared_ptr<const RunPause>)>;

    CardRunner(QSettings& settings, UserCatalog& catalog, Browser& browser, std::shared_ptr<const RunPause> pause);

    WorkerFactory create_worker;

    bool is_active() const { return current_.has_value(); }
    bool is_cancelled() const { return current_ && current_->is_cancelled; }
    Card* current_card_being_processed() const;  ///< null when no card runs or it has died

    /// Every run that was started ends with one `finished` or `failed`, unless it is aborted.
    void start(Card& card, const Templates& templates, const LookLessons& lessons);
    void refuse(Card& card, const QString& reason);  ///< a run that fails at once

    void show_progress() const;  ///< or the pause, on the card
    void cancel();               ///< the run's own report follows

    /// Cancels the run and waits for nothing. It may still be told, late, what became of its submission. Gives the
    /// worker, for whoever wants to know when it has gone.
    std::weak_ptr<CardWorker> abort_active_worker_immediately(const QString& reason);

    void close_browser(const QString& reason) { preparation_.close_browser(reason); }

signals:
    void about_to_submit(const CardRun& run, const SubmissionHold& hold);
    void saved(const CardRun& run, const QString& action, const QString& edit_url, const SubmissionHold& hold);
    void found_early_draft(const CardRun& run);
    void finished(const CardRun& run, const QString& action, const QString& edit_url);
    void failed(const CardRun& run, const RunFailure& failure);
    void released(Card* card);  ///< none of its runs can report any more

private:
    struct Current {
        int number = 0;
        QPointer<Card> card;
        std::shared_ptr<CardWorker> worker = {};  ///< none while the card is being prepared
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
    void on_about_to_submit(int run, const SubmissionHold& hold);
    void on_automation_finished(int run, const QString& action, const QString& edit_url);
    void on_automation_error(int run, const RunFailure& failure);

    QSettings& settings_;
    UserCatalog& catalog_;
    const std::shared_ptr<const RunPause> pause_;
    RunPreparation preparation_;
    std::optional<Current> current_;
    QHash<int, CardRun> unreported_;  ///< by their numbers; cancelled and aborted ones report, too
    int last_number_ = 0;
};
