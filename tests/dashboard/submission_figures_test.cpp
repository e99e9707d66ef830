/*
 * Checks the counting behind the submission figures and the chart's bins, and the choice of the
 * chart's scale. Records are built relative to a fixed TODAY, so the results don't depend on the
 * day the tests run.
 */
#include "dashboard/submission_figures.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// A Sunday after a February of 28 days, so 6 days earlier is a Monday and 29 days earlier is
// February 1.
const QDate TODAY(2025, 3, 2);

SubmissionRecord record(int days_ago, const QString& action, bool is_edit = false, int hour = 12) {
    return {TODAY.addDays(-days_ago), QTime(hour, 0), action, is_edit};
}

}  // namespace

// The lower-case "publish" counts as neither published nor draft, but still adds to the figures
// for today and for edit mode. The week covers today and the 6 days before it, so the record from
// 7 days ago is left out.
TEST(SubmissionFigures, CountSubmissionsByKindAndDate) {
    const SubmissionFigures figures =
        count_submissions({record(0, u"Publish"_s, true), record(0, u"Publish"_s), record(6, u"Save Draft"_s, true),
                           record(7, u"Publish"_s, true), record(0, u"publish"_s, true)},
                          TODAY);
    EXPECT_EQ(figures.published, 3);
    EXPECT_EQ(figures.drafts, 1);
    EXPECT_EQ(figures.today, 3);
    EXPECT_EQ(figures.edit_mode, 4);
    EXPECT_EQ(figures.edit_mode_today, 2);
    EXPECT_EQ(figures.edit_mode_week, 3);
}

TEST(ChartBins, CoverEachHourDayOrMonth) {
    const QList<SubmissionRecord> records{record(0, u"Publish"_s, false, 0), record(0, u"Save Draft"_s, true, 23),
                                          record(1, u"Publish"_s),           record(6, u"Publish"_s),
                                          record(7, u"Publish"_s),           record(29, u"Publish"_s),
                                          record(30, u"Publish"_s),          record(-1, u"Publish"_s),
                                          record(300, u"Publish"_s)};
    const QList<ChartBin> day = count_activity(records, ChartPeriod::Day, TODAY);
    EXPECT_EQ(day.size(), 24);
    EXPECT_EQ(day.first(), (ChartBin{u"00"_s, 1}));
    EXPECT_EQ(day.last(), (ChartBin{u"23"_s, 0, 1, 1}));

    const QList<ChartBin> week = count_activity(records, ChartPeriod::Week, TODAY);
    EXPECT_EQ(week.size(), 7);
    EXPECT_EQ(week.first(), (ChartBin{u"Mon"_s, 1}));
    EXPECT_EQ(week.last(), (ChartBin{u"Sun"_s, 1, 1, 1}));

    const QList<ChartBin> month = count_activity(records, ChartPeriod::Month, TODAY);
    EXPECT_EQ(month.size(), 30);
    EXPECT_EQ(month.first(), (ChartBin{u"01"_s, 1})) << "the first of February";
    EXPECT_EQ(month.last(), (ChartBin{u"02"_s, 1, 1, 1}))
        << "today is the last bin, although February 2 is in the period, too";

    const QList<ChartBin> year = count_activity(records, ChartPeriod::Year, TODAY);
    EXPECT_EQ(year.size(), 12);
    // The bins are calendar months: February holds the records from 6, 7 and 29 days ago, and
    // March the published ones of yesterday, today and tomorrow.
    EXPECT_EQ(year[1].published, 3);
    EXPECT_EQ(year[2].published, 3);
}

TEST(ChartScale, StaysReadable) {
    // The scale ends above the highest value: 5 needs 2 steps of 5 up to 10, while 54 still fits
    // under 11 steps of 5, which make 55.
    const std::array<int, 3> cases[] = {{0, 1, 5},   {4, 1, 5},    {5, 5, 2},       {54, 5, 11},
                                        {55, 10, 6}, {221, 50, 5}, {13000, 2000, 7}};
    for (const auto& [highest, step, steps] : cases) {
        EXPECT_EQ(scale_for(highest).step, step) << highest;
        EXPECT_EQ(scale_for(highest).steps, steps) << highest;
    }
}
