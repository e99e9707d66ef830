/*
 * Turns the list of stored submissions into the numbers for the statistics: overall totals, bins
 * for the activity chart and a scale for its vertical axis. The functions keep no state and
 * receive the current date as an argument, so the same input gives the same result. Edit mode is
 * counted independently of the action, so one published edit adds to both counts.
 */
#include "dashboard/submission_figures.h"

#include <algorithm>
#include <array>

using namespace Qt::StringLiterals;

namespace {

// Not taken from QLocale, because the program is always in English.
constexpr std::array DAYS{u"Mon", u"Tue", u"Wed", u"Thu", u"Fri", u"Sat", u"Sun"};
constexpr std::array MONTHS{u"Jan", u"Feb", u"Mar", u"Apr", u"May", u"Jun",
                            u"Jul", u"Aug", u"Sep", u"Oct", u"Nov", u"Dec"};

QString two_digits(int number) { return u"%1"_s.arg(number, 2, 10, QLatin1Char('0')); }

// Creates the bins in display order, including those that will stay at zero. `first` and `days`
// matter only for the week and the month.
QList<ChartBin> empty_bins(ChartPeriod period, QDate first, int days) {
    QList<ChartBin> bins;
    if (period == ChartPeriod::Day) {
        for (int hour = 0; hour < 24; ++hour) bins.append({two_digits(hour)});
    } else if (period == ChartPeriod::Year) {
        for (const char16_t* const month : MONTHS) bins.append({QString::fromUtf16(month)});
    } else {
        for (int i = 0; i < days; ++i) {
            const QDate date = first.addDays(i);
            // dayOfWeek() runs from 1 for Monday to 7 for Sunday, hence the subtraction.
            bins.append({period == ChartPeriod::Week ? QString::fromUtf16(DAYS.at(std::size_t(date.dayOfWeek() - 1)))
                                                     : two_digits(date.day())});
        }
    }
    return bins;
}

}  // namespace

SubmissionFigures count_submissions(const QList<SubmissionRecord>& records, QDate today) {
    SubmissionFigures figures;
    // Six days back, because today is the seventh: on the 15th, the week starts on the 9th.
    const QDate week_start = today.addDays(-6);
    for (const SubmissionRecord& record : records) {
        figures.published += record.action == u"Publish";
        figures.drafts += record.action == u"Save Draft";
        figures.today += record.date == today;
        figures.edit_mode += record.is_edit;
        figures.edit_mode_today += record.is_edit && record.date == today;
        figures.edit_mode_week += record.is_edit && record.date >= week_start;
    }
    return figures;
}

int ChartBin::highest() const { return std::max({published, drafts, edits}); }

QList<ChartBin> count_activity(const QList<SubmissionRecord>& records, ChartPeriod period, QDate today) {
    const int days = period == ChartPeriod::Week ? 7 : 30;
    // The month is the last 30 days, not a calendar month. On 30 March it starts on 1 March, so
    // today has index 29, and 28 February gets -1 and is skipped below.
    const QDate first = today.addDays(1 - days);
    QList<ChartBin> bins = empty_bins(period, first, days);
    const auto bin_of = [&](const SubmissionRecord& record) -> qint64 {
        if (period == ChartPeriod::Day) return record.date == today ? record.time.hour() : -1;
        // The year is the calendar year of `today`, so the months still to come remain empty.
        if (period == ChartPeriod::Year) return record.date.year() == today.year() ? record.date.month() - 1 : -1;
        return first.daysTo(record.date);
    };
    for (const SubmissionRecord& record : records) {
        const qint64 index = bin_of(record);
        if (index < 0 || index >= bins.size()) continue;
        ChartBin& bin = bins[index];
        bin.published += record.action == u"Publish";
        bin.drafts += record.action == u"Save Draft";
        bin.edits += record.is_edit;
    }
    return bins;
}

ChartScale scale_for(int highest) {
    if (highest < 5) return {1, 5};  // one grid line for each submission
    constexpr int MAX_TICKS = 12;
    // Tries the steps 5, 10, 20, 50, 100, 200 and so on, and takes the first with at most 12 grid
    // lines, including the one at zero. For 37, step 5 gives 8 steps up to 40. For 55, step 5
    // would need 13 lines, so step 10 is used with 6 steps up to 60.
    for (int power = 5;; power *= 10)
        for (const int step : {power, 2 * power, 4 * power})
            if (highest / step + 2 <= MAX_TICKS) return {step, highest / step + 1};
}
