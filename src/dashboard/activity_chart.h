#pragma once

#include "dashboard/submission_figures.h"

#include <QWidget>

/// The bars of a period: published, saved as drafts, runs in edit mode. The only place that knows the chart library,
/// whose licence not every build can bear: such a build shows none.
class ActivityChart : public QWidget {
    Q_OBJECT

public:
    static bool is_in_build();
    explicit ActivityChart(QWidget* parent = nullptr);

    void show_bins(const QList<ChartBin>& bins);

private:
    class QChart* chart_ = nullptr;
};
