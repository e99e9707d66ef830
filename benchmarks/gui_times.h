#pragma once

#include "measure.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <functional>
#include <string>

inline void rest(int milliseconds) {
    QElapsedTimer since;
    since.start();
    run_until([&] { return since.elapsed() > milliseconds; });
}

/// Until what the action changed has been painted, in milliseconds.
inline double time_of(const std::function<void()>& action) {
    QElapsedTimer timer;
    timer.start();
    action();
    QCoreApplication::processEvents();
    return static_cast<double>(timer.nsecsElapsed()) / 1e6;
}

/// The longest turn of the event loop, the action's own included, until nothing happens any more.
inline double pause_of(const std::function<void()>& action) {
    QElapsedTimer own;
    own.start();
    action();
    const double first = static_cast<double>(own.nsecsElapsed()) / 1e6;
    QElapsedTimer since;
    since.start();
    return std::max(first, run_until([&] { return since.elapsed() > 1000; }));
}

/// The average and the longest time of an action that is done again and again.
inline void measure(benchmark::State& state, const std::string& name, const std::function<void(int)>& action) {
    constexpr int ROUNDS = 40;
    double total = 0;
    double longest = 0;
    for (int round = 0; round < ROUNDS; ++round) {
        const double time = time_of([&] { action(round); });
        total += time;
        longest = std::max(longest, time);
        rest(20);
    }
    state.counters[name + "_ms"] = total / ROUNDS;
    state.counters[name + "_max_ms"] = longest;
}
