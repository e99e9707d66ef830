// Measures the Automation Log page with 50,000 entries, both as the current session and as an earlier one.
#include "bench_main.h"
#include "foundation/task_pools.h"
#include "gui_times.h"
#include "log/automation_log_page.h"
#include "log/log_view.h"
#include "support/control.h"

#include <QApplication>
#include <QComboBox>
#include <QElapsedTimer>

using namespace Qt::StringLiterals;

namespace {

constexpr int ENTRIES = 50'000;

void open_session(benchmark::State& state) {
    // Logged once, before the iterations, so the time for writing the entries isn't measured.
    for (int i = 0; i < ENTRIES; ++i)
        AutomationLog::log(u"INFO"_s, u"DivavAutomationWorker"_s, u"Listing #%1: typed the price of a product"_s.arg(i),
                           {{"card_number", i}});
    for (auto _ : state) {
        AutomationLogPage page;
        page.resize(1240, 800);
        page.show();
        auto& view = *page.findChild<LogView*>();
        // The view may hold more lines than this, since each iteration logs another entry below. A
        // comparison for equality might never become true.
        const auto is_complete = [&] { return view.document()->blockCount() >= ENTRIES; };
        run_until(is_complete);
        auto& sessions = *page.findChild<QComboBox*>();
        // Changing the index does some work at once, and the rest follows in the event loop. The
        // pause is the longer of the first part and the longest later turn: 30 ms and then turns
        // of up to 45 ms give 45. The other counter is the time until all entries are there.
        const auto measure = [&](int session, const char* pause, const char* all) {
            QElapsedTimer total;
            total.start();
            sessions.setCurrentIndex(session);
            const double first = double(total.nsecsElapsed()) / 1e6;
            state.counters[pause] = std::max(first, run_until(is_complete));
            state.counters[all] = double(total.nsecsElapsed()) / 1e6;
        };
        // Going to 1 first makes the return to 0 a real change. A combo box reports nothing if its
        // index stays the same.
        measure(1, "file_pause_ms", "file_ms");
        measure(0, "pause_ms", "all_ms");

        state.counters["zoom_ms"] = longest_block_of([&] { click(page, u"Increase Font Size"_s); });
        state.counters["resize_ms"] = longest_block_of([&] { page.resize(900, 700); });
        // No events are processed between these three steps, so the new entry arrives right after
        // the switch back, before the event loop can continue any loading.
        state.counters["growth_ms"] = longest_block_of([&] {
            sessions.setCurrentIndex(1);
            sessions.setCurrentIndex(0);
            AutomationLog::log(u"INFO"_s, u"Automation"_s, u"New entry"_s);
        });
        state.counters["copy_ms"] = longest_block_of([&] { click(page, u"Copy Displayed Log"_s); });
    }
}

BENCHMARK(open_session)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace

int main(int argc, char* argv[]) { return run_benchmarks(argc, argv); }
