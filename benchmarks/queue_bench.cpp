// Measures how long the window is blocked while 10,000 listings are queued, run and cancelled.
#include "automation/design/card_job.h"
#include "automation/run/card_worker.h"
#include "bench_main.h"
#include "foundation/app_paths.h"
#include "foundation/background_task.h"
#include "foundation/task_pools.h"
#include "measure.h"
#include "queue/automation_queue.h"
#include "services/stored_login.h"
#include "store/records/store_settings.h"
#include "support/control.h"
#include "uploader/app_context.h"
#include "uploader/uploader_page.h"

#include <QApplication>
#include <QDir>
#include <QImage>
#include <QTimer>

using namespace Qt::StringLiterals;

namespace {

// Each round starts with this many stored cards. Once the page has loaded them, the waits below
// compare their counts with it.
constexpr int CARDS = 10'000;
constexpr int CARDS_RUN = 30;  ///< the remaining cards are cancelled

/// Worker that succeeds at once, so that the window gets the most updates.
class InstantWorker : public CardWorker {
public:
    // The signals live in a shared object, so a receiver that holds this pointer can keep them
    // alive after the worker is gone.
    std::shared_ptr<AutomationWorkerSignals> signal_holder() const override { return signals_; }
    void run() override {
        // Emits 20 updates, for 0, 5 and so on up to 95, and then the result. Nothing waits in
        // between, so the updates of one card come as densely as the thread can send them.
        for (int percentage = 0; percentage < 100; percentage += 5)
            emit signals_->progress(percentage, u"Uploading..."_s);
        emit signals_->finished({.action = u"Save Draft"_s, .edit_url = u"DESIGN1"_s});
    }
    void cancel() override {}
    bool is_edit_mode() const override { return false; }

private:
    const std::shared_ptr<AutomationWorkerSignals> signals_ = make_shared_qobject<AutomationWorkerSignals>();
};

void store_cards() {
    CardRecord record;
    record.image_path = QDir::homePath() + u"/artwork.png"_s;
    // At one bit per pixel, the image takes about 3 MB of memory, where 32 bits per pixel would
    // take 97 MB. All cards share this one file.
    QImage artwork(4500, 5400, QImage::Format_Mono);
    artwork.fill(1);
    artwork.save(record.image_path);
    record.template_id = CUSTOM_SETTINGS_ID;
    for (const Field field : FIELDS) record.texts.set_text(0, field, u"Night cat on the moon"_s);
    QList<StoredCard> cards;
    for (int i = 1; i <= CARDS; ++i) cards.append({u"card_%1"_s.arg(i), i, record});
    DatabaseManager(AppPaths::DB_FILE()).save_many_cards(cards);
}

// Settings, login and cards are written before the page is created, so that it finds them when it
// loads.
void run_and_cancel(benchmark::State& state) {
    AppContext context;
    AUTO_SAVE_ON_EXIT.write(context.settings, true);
    StoredLogin(context.settings).save(u"seller@example.com"_s, u"secret"_s);
    store_cards();
    for (auto _ : state) {
        const ConsoleRedirect redirect;
        UploaderPage page(context);
        page.resize(1240, 800);
        page.show();
        const auto cards_with = [&context](CardStatus::Kind status) {
            return std::ranges::count_if(context.deck.cards(),
                                         [status](const Card* card) { return card->status().kind() == status; });
        };
        // Must happen before Run All is clicked, so that the queue gets instant workers for this
        // run.
        page.findChild<AutomationQueue*>()->set_worker_factory(
            [](const auto&, const auto&, const auto&) { return std::make_shared<InstantWorker>(); });
        // Waits until all cards are loaded without a status, no dialog is open and the pools are
        // idle. Otherwise, the rest of the loading would count towards the pauses measured below.
        run_until([&] {
            return cards_with(CardStatus::None) == CARDS && !QApplication::activeModalWidget() && pools::all_idle();
        });

        // The click is posted rather than called, so that it runs as a turn of the event loop
        // inside run_until and its own duration counts as a pause.
        QTimer::singleShot(0, &page, [&page] { click(page, u"Run All"_s); });
        state.counters["longest_pause_running_ms"] =
            run_until([&] { return cards_with(CardStatus::Success) >= CARDS_RUN; });
        QTimer::singleShot(0, &page, [&page] { click(page, u"Cancel All"_s); });
        // Cards may still finish between the 30th success and the cancelling, so five more are
        // allowed for: 10,000 - 30 - 5 = 9,965 cancelled cards are enough, as long as none is
        // still queued.
        state.counters["longest_pause_cancelling_ms"] = run_until([&] {
            return cards_with(CardStatus::Cancelled) >= CARDS - CARDS_RUN - 5 && cards_with(CardStatus::Queued) == 0;
        });
        // The shutdown happens while both page and context still exist. The page goes first, since
        // it uses the context.
        page.prepare_for_shutdown();
        context.close_browser();
        context.saver.close();
    }
}

BENCHMARK(run_and_cancel)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char* argv[]) {
    qputenv("VANTRELLE_CHROME_ARGS", "--headless=new --no-first-run --disable-dev-shm-usage");
    return run_benchmarks(argc, argv);
}
