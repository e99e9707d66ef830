#pragma once

#include "automation/run/submission_log.h"

/// Submission counts that the Analytics page shows.
struct SubmissionFigures {
    int published = 0;
    int drafts = 0;
    int today = 0;
    int edit_mode = 0;
    int edit_mode_today = 0;
    int edit_mode_week = 0;  ///< runs in edit mode in the last seven days, including today
};
SubmissionFigures count_submissions(const QList<SubmissionRecord>& records, QDate today);

enum class ChartPeriod { Day, Week, Month, Year };

/// Group of bars in the chart: the submissions of an hour, a day or a month.
struct ChartBin {
    QString label;
    int published = 0;
    int drafts = 0;
    int edits = 0;

    int highest() const;
    bool operator==(const ChartBin&) const = default;
};
QList<ChartBin> count_activity(const QList<SubmissionRecord>& records, ChartPeriod period, QDate today);

/// Scale of the chart's vertical axis. Each step is a round number of submissions, and the highest step is above the
/// tallest bar.
struct ChartScale {
    int step = 1;  ///< number of submissions between two grid lines
    int steps = 5;
};
ChartScale scale_for(int highest);
