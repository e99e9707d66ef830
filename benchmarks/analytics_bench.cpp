// Measures the Analytics page with 20,000 submissions from two years: the time until the page has been painted, and the
// time to store another submission, in milliseconds.
#include "automation/run/automation_settings.h"
#include "automation/run/submission_log.h"
#include "bench_main.h"
#include "dashboard/analytics_page.h"
#include "foundation/clock.h"
#include "foundation/settings.h"
#include "gui_times.h"

#include <QApplication>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

constexpr int SUBMISSIONS = 20'000;

void show_analytics(benchmark::State& state) {
    const QTemporaryDir folder;
    QSettings settings(folder.filePath(u"settings.conf"_s), QSettings::IniFormat);
    QStringList log;
    const QDateTime now = clock_time::local_now();
    // Counting down puts the oldest entry first. With i = 20,000 the time is 63,060,000 seconds
    // ago, about 730 days; with i = 1 it is 53 minutes ago. Every third entry is a saved draft of
    // an edit, the others are published new designs.
    for (int i = SUBMISSIONS; i > 0; --i)
        log.append(now.addSecs(-i * 3153LL).toString(Qt::ISODate) +
                   (i % 3 ? u",Publish,1,CREATE"_s : u",Save Draft,1,EDIT"_s));
    ANALYTICS_SUBMISSION_LOG.write(settings, log);
    write_settings(settings);

    for (auto _ : state) {
        AnalyticsPage page(settings);
        page.resize(1070, 860);
        // The page's construction isn't part of this time, only showing it and one round of
        // events.
        state.counters["first_ms"] = time_of([&] { page.show(); });
        measure(state, "show", [&](int) {
            page.hide();
            page.show();
        });
        // The last round above left the page visible, so the time includes what a visible page
        // does about a new entry.
        measure(state, "store", [&](int) {
            append_submission(settings, u"Publish"_s, false);
            write_settings(settings);
        });
    }
}

BENCHMARK(show_analytics)->Unit(benchmark::kSecond)->Iterations(1);

}  // namespace

int main(int argc, char* argv[]) { return run_benchmarks(argc, argv); }
