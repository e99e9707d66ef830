#pragma once

#include <QDateTime>
#include <QString>

#include <chrono>
#include <functional>

/// The one place that asks what time it is, so that a test can set it.
namespace clock_time {

using TimePoint = std::chrono::system_clock::time_point;

TimePoint now();
QDateTime local_now();
qint64 milliseconds();  ///< since the epoch; ids are made from it

/// Replaces the clock; an empty function brings the system's back. For tests.
void set_source(std::function<TimePoint()> source);

QString log_stamp(TimePoint time);   ///< local "2026-12-22 22:07:48.123456"
QString iso_stamp(TimePoint time);   ///< local "2026-12-22T22:07:48.123456"; the fraction only when it isn't zero
QString name_stamp(TimePoint time);  ///< local "2026-12-22_22-07-48", for the names of files that are made for the user
QString file_stamp(TimePoint time);  ///< local "20261222-220748", for the names of set-aside files

}  // namespace clock_time
