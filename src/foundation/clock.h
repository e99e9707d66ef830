#pragma once

#include <QDateTime>
#include <QString>

#include <chrono>
#include <functional>

/// Source of the current time. Use it instead of the system clock, so that tests can replace it.
namespace clock_time {

using TimePoint = std::chrono::system_clock::time_point;

TimePoint now();
QDateTime local_now();
qint64 milliseconds();  ///< current time in milliseconds since 1970

/// Replaces the clock in tests. An empty function restores the system clock.
void set_source(std::function<TimePoint()> source);

QString log_timestamp(TimePoint time);  ///< local time as "2026-12-22 22:07:48.123456"

/// Returns local time as "2026-12-22T22:07:48.123456", without the fraction if it is zero.
QString iso_timestamp(TimePoint time);

/// Returns local time as "2026-12-22_22-07-48", for readable file names.
QString readable_timestamp(TimePoint time);

/// Returns local time as "20261222-220748", for names of copies that preserve a damaged or replaced file.
QString compact_timestamp(TimePoint time);

}  // namespace clock_time
