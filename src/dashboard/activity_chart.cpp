#include "dashboard/activity_chart.h"

#ifdef VANTRELLE_CHARTS
#include "foundation/app_config.h"

#include <QBarCategoryAxis>
#include <QBarSeries>
#include <QBarSet>
#include <QChart>
#include <QChartView>
#include <QLegend>
#include <QVBoxLayout>
#include <QValueAxis>
#endif

using namespace Qt::StringLiterals;

#ifdef VANTRELLE_CHARTS

namespace {

QBarSet* make_set(const QString& name, QLatin1StringView color, const QList<ChartBin>& bins, int ChartBin::*value) {
    auto* const set = new QBarSet(name);
    set->setColor(QColor(color));
    set->setBorderColor(QColor(color));
    set->setLabelColor(QColor(AppConfig::TEXT_COLOR));
    for (const ChartBin& bin : bins) set->append(bin.*value);
    return set;
}

QBarCategoryAxis* make_category_axis(const QList<ChartBin>& bins) {
    auto* const axis = new QBarCategoryAxis;
    for (const ChartBin& bin : bins) axis->append(bin.label);
    QFont font = axis->labelsFont();
    font.setPointSizeF(7.5);  // with today's label still in its place at the window's usual size
    axis->setLabelsFont(font);
    axis->setGridLineVisible(false);
    return axis;
}

QValueAxis* make_value_axis(int highest) {
    const ChartScale scale = scale_for(highest);
    auto* const axis = new QValueAxis;
    axis->setLabelFormat(u"%d"_s);
    axis->setGridLineColor(QColor(AppConfig::DARK_THREE));
    axis->setLinePen(QPen(Qt::transparent));
    axis->setRange(0, scale.steps * scale.step);
    axis->setTickCount(scale.steps + 1);
    return axis;
}

}  // namespace

bool ActivityChart::is_in_build() { return true; }

ActivityChart::ActivityChart(QWidget* parent) : QWidget(parent), chart_(new QChart) {
    chart_->setBackgroundBrush(QColor(AppConfig::DARK_TWO));
    chart_->setBackgroundRoundness(10);
    chart_->setMargins({0, 0, 0, 0});
    chart_->legend()->setLabelColor(QColor(AppConfig::TEXT_COLOR));
    chart_->legend()->setAlignment(Qt::AlignTop);
    chart_->setAnimationOptions(QChart::SeriesAnimations);
    auto* const view = new QChartView(chart_);
    view->setRenderHint(QPainter::Antialiasing);
    view->setStyleSheet(u"background-color: transparent; border: none;"_s);
    view->setFocusPolicy(Qt::NoFocus);
    view->setAccessibleName(u"Submissions over time"_s);
    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(view);
}

void ActivityChart::show_bins(const QList<ChartBin>& bins) {
    chart_->removeAllSeries();
    for (QAbstractAxis* const axis : chart_->axes()) {
        chart_->removeAxis(axis);
        delete axis;
    }
    auto* const series = new QBarSeries;
    series->append(make_set(u"Published"_s, AppConfig::SUCCESS_COLOR, bins, &ChartBin::published));
    series->append(make_set(u"Drafts"_s, AppConfig::WARNING_COLOR, bins, &ChartBin::drafts));
    series->append(make_set(u"Edit Mode"_s, AppConfig::PRIMARY_ALT_COLOR, bins, &ChartBin::edits));
    chart_->addSeries(series);

    int highest = 0;
    for (const ChartBin& bin : bins) highest = std::max(highest, bin.highest());
    const auto add = [&](QAbstractAxis* axis, Qt::Alignment side) {
        axis->setLabelsColor(QColor(AppConfig::SUBTLE_TEXT_COLOR));
        axis->setTruncateLabels(false);
        chart_->addAxis(axis, side);
        series->attachAxis(axis);
    };
    add(make_category_axis(bins), Qt::AlignBottom);
    add(make_value_axis(highest), Qt::AlignLeft);
}

#else

bool ActivityChart::is_in_build() { return false; }

ActivityChart::ActivityChart(QWidget* parent) : QWidget(parent) {}

void ActivityChart::show_bins(const QList<ChartBin>& /*bins*/) {}

#endif
