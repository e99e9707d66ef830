#include "foundation/clock.h"

#include <gtest/gtest.h>

namespace {

clock_time::TimePoint at(const QDateTime& time, int microseconds) {
    return clock_time::TimePoint(std::chrono::milliseconds(time.toMSecsSinceEpoch()) +
                                 std::chrono::microseconds(microseconds));
}

}  // namespace

TEST(Clock, FormatsTimestamps) {
    const QDateTime morning(QDate(2026, 3, 9), QTime(7, 5, 1));
    EXPECT_EQ(clock_time::log_timestamp(at(morning, 42)), "2026-03-09 07:05:01.000042");
    EXPECT_EQ(clock_time::log_timestamp(at(morning, 0)), "2026-03-09 07:05:01.000000");
    EXPECT_EQ(clock_time::iso_timestamp(at(morning, 999'999)), "2026-03-09T07:05:01.999999");
    EXPECT_EQ(clock_time::iso_timestamp(at(morning, 0)), "2026-03-09T07:05:01");
    EXPECT_EQ(clock_time::compact_timestamp(at(morning, 0)), "20260309-070501");
}

TEST(Clock, UsesLocalTimeInSummerAndWinter) {
    qputenv("TZ", "CET-1CEST");
    const auto noon = [](int month) { return at(QDateTime(QDate(2026, month, 15), QTime(12, 0), Qt::UTC), 0); };
    EXPECT_EQ(clock_time::iso_timestamp(noon(1)), "2026-01-15T13:00:00");
    EXPECT_EQ(clock_time::iso_timestamp(noon(7)), "2026-07-15T14:00:00");
}

TEST(Clock, ReturnsReplacedTime) {
    const QDateTime evening(QDate(2026, 12, 31), QTime(23, 59, 59, 500));
    clock_time::set_source([&] { return at(evening, 0); });
    EXPECT_EQ(clock_time::local_now(), evening);
    EXPECT_EQ(clock_time::milliseconds(), evening.toMSecsSinceEpoch());
    clock_time::set_source({});
    EXPECT_NE(clock_time::local_now(), evening);
}
