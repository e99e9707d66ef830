#include "foundation/clock.h"

#include <gtest/gtest.h>

namespace {

clock_time::TimePoint at(const QDateTime& time, int microseconds) {
    return clock_time::TimePoint(std::chrono::milliseconds(time.toMSecsSinceEpoch()) +
                                 std::chrono::microseconds(microseconds));
}

}  // namespace

TEST(Clock, Stamps) {
    const QDateTime morning(QDate(2026, 3, 9), QTime(7, 5, 1));
    EXPECT_EQ(clock_time::log_stamp(at(morning, 42)), "2026-03-09 07:05:01.000042");
    EXPECT_EQ(clock_time::log_stamp(at(morning, 0)), "2026-03-09 07:05:01.000000");
    EXPECT_EQ(clock_time::iso_stamp(at(morning, 999'999)), "2026-03-09T07:05:01.999999");
    EXPECT_EQ(clock_time::iso_stamp(at(morning, 0)), "2026-03-09T07:05:01");
    EXPECT_EQ(clock_time::file_stamp(at(morning, 0)), "20260309-070501");
}

TEST(Clock, CanBeReplaced) {
    const QDateTime evening(QDate(2026, 12, 31), QTime(23, 59, 59, 500));
    clock_time::set_source([&] { return at(evening, 0); });
    EXPECT_EQ(clock_time::local_now(), evening);
    EXPECT_EQ(clock_time::milliseconds(), evening.toMSecsSinceEpoch());
    clock_time::set_source({});
    EXPECT_NE(clock_time::local_now(), evening);
}
