#pragma once

#include "measure.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <functional>
#include <string>

inline void process_events_for(int milliseconds) {
    QElapsedTimer since;
    since.start();
    run_until([&] { return since.elapsed() > milliseconds; });
}

/// Returns the milliseconds until the action's changes have been painted.
inline double time_of(const std::function<void()>& action) {
    QElapsedTimer timer;
    timer.start();
    action();
    QCoreApplication::processEvents();
    return static_cast<double>(timer.nsecsElapsed()) / 1e6;
}

/// Returns how long the action blocks the window at most: the longest turn of the event loop during the action and the
/// second after it, in milliseconds.
inline double longest_block_of(const std::function<void()>& action) {
    QElapsedTimer own;
    own.start();
    action();
    const double first = static_cast<double>(own.nsecsElapsed()) / 1e6;
    QElapsedTimer since;
    since.start();
    return std::max(first, run_until([&] { return since.elapsed() > 1000; }));
}

/// Repeats an action and reports its average and longest time.
inline void measure(benchmark::State& state, const std::string& name, const std::function<void(int)>& action) {
    constexpr int ROUNDS = 40;
    double total = 0;
    double longest = 0;
    for (int round = 0; round < ROUNDS; ++round) {
        const double time = time_of([&] { action(round); });
        total += time;
        longest = std::max(longest, time);
        process_events_for(20);
    }
    state.counters[name + "_ms"] = total / ROUNDS;
    state.counters[name + "_max_ms"] = longest;
}
