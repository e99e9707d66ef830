#pragma once

#include "dashboard/submission_figures.h"

#include <QVariantAnimation>
#include <QWidget>

/// The bars of a period under a legend: published, saved as drafts, runs in edit mode.
class ActivityChart : public QWidget {
    Q_OBJECT

public:
    explicit ActivityChart(QWidget* parent = nullptr);

    void show_bins(const QList<ChartBin>& bins);

    QSize minimumSizeHint() const override { return {300, 260}; }
    QSize sizeHint() const override { return {600, 380}; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QRect plot() const;  ///< where the bars stand; its height is a multiple of the scale's steps
    QRect place_of(qsizetype bin) const;
    void paint_legend(QPainter& painter) const;
    void paint_scale(QPainter& painter) const;
    void paint_bars(QPainter& painter) const;
    void paint_labels(QPainter& painter) const;

    QList<ChartBin> bins_;
    ChartScale scale_;
    QVariantAnimation growth_{this};  ///< of new bars, from 0 to 1
};
