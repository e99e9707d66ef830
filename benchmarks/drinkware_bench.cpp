// Measures how long both kinds of drinkware artwork take to generate from a print-size picture.
#include "automation/drinkware/drinkware_artwork.h"
#include "print_artwork.h"

#include <benchmark/benchmark.h>

#include <QFile>

#include <cstdio>

using namespace Qt::StringLiterals;

namespace {

// Goes to stderr because the benchmark library prints its results to stdout.
void report(const QString& line) { std::fprintf(stderr, "%s\n", qPrintable(line)); }

QString make_double() {
    return drinkware::generate_double_artwork(drinkware::TUMBLER, {.duplicate_scale = 100}, artwork_file(), {}, report);
}

QString make_pattern() { return drinkware::generate_pattern_artwork(drinkware::TUMBLER, {}, artwork_file(), report); }

void drinkware_artwork(benchmark::State& state, QString (*make)()) {
    // Called once in advance, so that any work of its first call falls outside the measurements.
    artwork_file();
    // Memory is measured in a run of its own, so that it doesn't affect the times below.
    state.counters["peak_mb"] = peak_mb([make] { QFile::remove(make()); });
    qint64 written = 0;
    for (auto _ : state) {
        const QString path = make();
        // Checking and deleting the file isn't part of the time. Deleting it means that each
        // iteration has to write its artwork anew.
        state.PauseTiming();
        if (path.isEmpty()) state.SkipWithError("No artwork was created.");
        written = QFile(path).size();
        QFile::remove(path);
        state.ResumeTiming();
    }
    state.counters["written_bytes"] = static_cast<double>(written);
}

BENCHMARK_CAPTURE(drinkware_artwork, tumbler_double, make_double)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->Iterations(5);
// Like the benchmark above, it has a fixed number of iterations, so both kinds are averaged over
// five runs.
BENCHMARK_CAPTURE(drinkware_artwork, tumbler_pattern, make_pattern)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->Iterations(5);

}  // namespace

BENCHMARK_MAIN();
