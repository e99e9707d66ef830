#pragma once

#include "dashboard/submission_figures.h"

#include <QVariantAnimation>
#include <QWidget>

/// Bar chart of the submissions in a period, with a legend: published designs, saved drafts and runs in edit mode.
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
    QRect plot() const;  ///< area of the bars; its height is divisible by `scale_.steps` for evenly spaced grid lines
    QRect bin_rect(qsizetype bin) const;
    void paint_legend(QPainter& painter) const;
    void paint_scale(QPainter& painter) const;
    void paint_bars(QPainter& painter) const;
    void paint_labels(QPainter& painter) const;

    QList<ChartBin> bins_;
    ChartScale scale_;
    QVariantAnimation growth_animation_{this};  ///< animates new bars from zero to their full height
};
