#pragma once

#include "automation/run/submission_log.h"

/// The month in a few numbers.
struct SubmissionFigures {
    int published = 0;
    int drafts = 0;
    int today = 0;
    int edit_mode = 0;
    int edit_mode_today = 0;
    int edit_mode_week = 0;  ///< of the last seven days
};
SubmissionFigures count_submissions(const QList<SubmissionRecord>& records, QDate today);

enum class ChartPeriod { Day, Week, Month, Year };

/// One group of bars: an hour, a day or a month.
struct ChartBin {
    QString label;
    int published = 0;
    int drafts = 0;
    int edits = 0;

    int highest() const;
    bool operator==(const ChartBin&) const = default;
};
QList<ChartBin> count_activity(const QList<SubmissionRecord>& records, ChartPeriod period, QDate today);

/// The steps of an axis that has room for the highest bar: a round number each, and few enough to be read.
struct ChartScale {
    int step = 1;
    int steps = 5;
};
ChartScale scale_for(int highest);
