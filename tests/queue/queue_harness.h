#pragma once

#include "automation/browser/browser.h"
#include "automation/design/card_job.h"
#include "automation/run/card_worker.h"
#include "foundation/background_task.h"
#include "foundation/task_pools.h"
#include "queue/automation_queue.h"
#include "services/stored_login.h"
#include "store/artwork/artwork.h"
#include "store/list/card_saver.h"
#include "support/disk.h"
#include "support/sent.h"
#include "support/wait.h"

#include <QDir>
#include <QImage>

#include <gmock/gmock.h>

#include <atomic>

using namespace Qt::StringLiterals;

/// Fake browser, which reports that it is ready without starting Chrome.
class FakeBrowser : public Browser {
public:
    void obtain(QObject* receiver, Ready ready, Failed failed) override {
        ++requests;
        answer_ = [this, alive = QPointer<QObject>(receiver), ready, failed] {
            is_open = !failure;
            if (alive && failure) failed(*failure);
            if (alive && !failure) ready(nullptr);
        };
        if (!is_starting_slowly) QTimer::singleShot(0, this, [this] { finish_start(); });
    }
    void close(const QString&) override {
        events.append(u"browser closed"_s);
        is_open = false;
    }
    bool wait_until_closed(std::chrono::milliseconds) const override { return !is_open; }

    void finish_start() { std::exchange(answer_, {})(); }

    bool is_open = false;
    bool is_starting_slowly = false;  ///< if true, the browser starts only when the test calls finish_start()
    std::optional<BrowserFailure> failure;
    int requests = 0;
    QStringList events;  ///< events of the browser and its workers, in order

private:
    std::function<void()> answer_;
};

/// Worker whose reports are triggered by the test.
class ScriptedWorker : public CardWorker {
public:
    ScriptedWorker(CardJob card_job, FakeBrowser& browser, std::shared_ptr<const RunPause> pause)
        : job(std::move(card_job)), browser_(browser), pause_(std::move(pause)) {}

    std::shared_ptr<AutomationWorkerSignals> signal_holder() const override { return signals_; }
    void run() override { has_run = true; }
    void cancel() override {
        ++cancels;
        browser_.events.append(u"worker cancelled"_s);
    }
    bool is_edit_mode() const override { return job.is_edit_mode(); }

    bool is_paused() const { return pause_->is_on(); }

    void succeed(const QString& action = u"Save Draft"_s, const QString& address = {}) const {
        RunResult success = result;
        success.action = action;
        success.edit_url = address;
        emit signals_->finished(success);
    }
    void fail(const QString& message, FailureKind kind = FailureKind::Failed) const {
        RunResult failed = result;
        failed.failure = RunFailure{message, kind};
        emit signals_->finished(failed);
    }
    /// Tells the queue that the run is about to submit the listing. The queue then tries to store the submission.
    /// Returns whether the queue lets the run continue before the timeout.
    bool announce_submission() const {
        auto guard = std::make_shared<char>();
        emit signals_->about_to_submit(result.listing, guard);
        return wait_for([&] { return guard.use_count() == 1; });
    }
    /// Reports to the queue that the marketplace has accepted the listing. The queue then tries to store the response.
    /// Returns whether the queue lets the run continue before the timeout.
    bool announce_response(const QString& address) const {
        return announce_response({.action = u"Publish"_s, .edit_url = address, .listing = result.listing});
    }
    /// Does the same for a response that doesn't confirm the submission.
    bool announce_response(FailureKind kind) const {
        return announce_response({.failure = RunFailure{.kind = kind}, .listing = result.listing});
    }
    /// Adds the products and countries of the card's template to the listing that the run submits.
    void offer_template_products() {
        for (const ProductSettings& product : job.template_data->products())
            if (product.is_offered()) result.listing.add_offer(product.product_id, product.markets);
    }
    void progress(int percentage, const QString& message) const { emit signals_->progress(percentage, message); }

    const CardJob job;
    RunResult result;  ///< the part of the result that succeed() and fail() don't set
    std::atomic<bool> has_run = false;
    int cancels = 0;

private:
    bool announce_response(const RunResult& provisional) const {
        auto guard = std::make_shared<char>();
        emit signals_->response_received(provisional, guard);
        return wait_for([&] { return guard.use_count() == 1; });
    }

    const std::shared_ptr<AutomationWorkerSignals> signals_ = make_shared_qobject<AutomationWorkerSignals>();
    FakeBrowser& browser_;
    const std::shared_ptr<const RunPause> pause_;
};

/// Simulated user who closes the queue's messages and answers its questions. `dialogs` records both.
struct QueueUser {
    struct Shown {
        QString title;
        QString message;
        QString details;
        bool is_question = false;
    };

    void read(const QueueMessage& message) {
        QStringList details{message.details};
        for (const HelpStep& step : message.steps) details.append(step.text);
        record({message.title, message.text, details.join(u'\n')});
    }
    bool record(const Shown& shown) {
        dialogs.append(shown);
        return !answer || answer();
    }

    std::function<bool()> answer;  ///< returns whether to confirm the open dialog; if not set, all are confirmed
    QList<Shown> dialogs;
};

/// Test environment for the queue, with cards, templates, a browser and a simulated user. The browser and the workers
/// are simulated, too, unless the constructor receives a real browser.
class QueueHarness {
public:
    explicit QueueHarness(Browser* real_browser = nullptr, const QString& store = QDir::homePath() + u"/data.db"_s)
        : saver(store, settings),
          queue(settings, real_browser ? *real_browser : browser, deck, templates, catalog,
                [this](const QueueQuestion& question) {
                    return user.record({question.title, question.text, {}, true});
                }) {
        QObject::connect(
            &queue, &AutomationQueue::message_ready, &queue,
            [this](const QueueMessage& message) { user.read(message); }, Qt::QueuedConnection);
        templates.set(u"us_de"_s,
                      TemplateRecord(json::parse(
                          R"({"name": "Shirts", "products": {"tee": {"enabled": true, "markets": ["DE", "US"]}}})")));
        follow_templates();
        if (real_browser) return;
        queue.set_worker_factory([this](const auto&, CardJob job, auto pause) {
            workers.push_back(std::make_shared<ScriptedWorker>(std::move(job), browser, std::move(pause)));
            workers.back()->result.listing = content_to_send(card(workers.back()->job.card_number));
            return workers.back();
        });
    }

    void follow_templates() {
        templates.refresh();
        deck.set_templates(templates.list());
    }

    /// Adds a card that can run immediately: a new listing with an image and English texts.
    Card& add_card(const QString& template_id = CUSTOM_SETTINGS_ID) {
        CardRecord record;
        record.image_path = image;
        record.template_id = template_id;
        record.texts.set_text(0, Field::Brand, u"Brand"_s);
        record.texts.set_text(0, Field::Title, u"Title %1"_s.arg(deck.cards().size() + 1));
        return *deck.add_new_cards(-1, {record}).first();
    }
    Card& card(int number) const { return *deck.cards().at(number - 1); }

    QStringList statuses() const {
        QStringList texts;
        for (const Card* const each : deck.cards()) texts.append(each->status().text());
        return texts;
    }

    /// Waits until the worker with this number runs, and returns it. The first worker has the number 1.
    ScriptedWorker& worker(std::size_t number) {
        if (!wait_for([&] { return workers.size() >= number && workers[number - 1]->has_run; }))
            throw std::runtime_error("The worker never ran.");
        return *workers[number - 1];
    }

    /// Clicks Run All and waits until the cards are queued.
    void run_all() {
        queue.on_run_all_clicked();
        if (!wait_for([this] { return queue.has_tasks(); })) throw std::runtime_error("Run All never began.");
    }
    void run(int number) { queue.handle_run_single_request(&card(number)); }
    void cancel(int number) { queue.handle_cancel_single_request(&card(number)); }

    QueueUser user;
    QSettings settings{QDir::homePath() + u"/settings.conf"_s, QSettings::IniFormat};
    QString image = QDir::homePath() + u"/design.png"_s;
    TemplateStore templates{QDir::homePath() + u"/templates.json"_s};
    UserCatalog catalog;
    FakeBrowser browser;
    CardSaver saver;
    CardDeck deck{settings, saver};
    std::vector<std::shared_ptr<ScriptedWorker>> workers;
    AutomationQueue queue;
};

inline void put_picture(const QString& path) {
    QImage picture(artwork::RECOMMENDED_SIZE, QImage::Format_Mono);
    picture.fill(1);
    picture.save(path);
}

/// Fixture with a stored login and a simulated user who answers every question with yes unless the test changes that.
class QueueTest : public testing::Test {
protected:
    QueueTest() {
        put_picture(harness.image);
        StoredLogin(harness.settings).save(u"seller@example.com"_s, u"secret"_s);
    }
    ~QueueTest() override { wait_for(pools::all_idle); }  // a thread may still be using a worker

    QStringList titles() const {
        QStringList texts;
        for (const auto& dialog : user.dialogs) texts.append(dialog.title);
        return texts;
    }
    QString message_of(const QString& title) const {
        const auto dialog = std::ranges::find(user.dialogs, title, &QueueUser::Shown::title);
        return dialog == user.dialogs.end() ? QString() : dialog->message;
    }
    auto questions() const { return std::ranges::count(user.dialogs, true, &QueueUser::Shown::is_question); }
    bool wait_for_message(const QString& title) {
        return wait_for([&] { return titles().contains(title); });
    }
    bool wait_until_idle() {
        return wait_for([this] { return harness.queue.state() == AutomationQueue::State::Idle; });
    }

    QueueHarness harness;
    QueueUser& user = harness.user;
};
