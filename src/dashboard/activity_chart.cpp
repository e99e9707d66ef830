#include "dashboard/activity_chart.h"

#include "foundation/app_config.h"

#include <QPainter>

#include <algorithm>
#include <array>

using namespace Qt::StringLiterals;

namespace {

constexpr int GAP = 8;
constexpr int SWATCH_SIZE = 10;
constexpr int MAX_BAR_WIDTH = 26;
constexpr int GROWTH_DURATION_MS = 350;

struct Series {
    const char16_t* name;
    QLatin1StringView color;
    int ChartBin::*value;
};
constexpr std::array SERIES{Series{u"Published", AppConfig::SUCCESS_COLOR, &ChartBin::published},
                            Series{u"Drafts", AppConfig::WARNING_COLOR, &ChartBin::drafts},
                            Series{u"Edit Mode", AppConfig::PRIMARY_ALT_COLOR, &ChartBin::edits}};

/// Describes the chart for screen readers. Omits periods without submissions to keep the text short.
QString describe(const QList<ChartBin>& bins) {
    QStringList parts;
    for (const ChartBin& bin : bins) {
        if (bin.highest() == 0) continue;
        QStringList values;
        for (const Series& series : SERIES)
            values.append(u"%1 %2"_s.arg(QString::fromUtf16(series.name)).arg(bin.*series.value));
        parts.append(bin.label + u": "_s + values.join(u", "_s));
    }
    return parts.isEmpty() ? u"No submissions"_s : parts.join(u"; "_s);
}

}  // namespace

ActivityChart::ActivityChart(QWidget* parent) : QWidget(parent) {
    setAccessibleName(u"Submissions over time"_s);
    QFont small = font();
    small.setPointSizeF(8.5);
    setFont(small);
    growth_animation_.setStartValue(0.0);
    growth_animation_.setEndValue(1.0);
    growth_animation_.setDuration(GROWTH_DURATION_MS);
    growth_animation_.setEasingCurve(QEasingCurve::OutCubic);
    connect(&growth_animation_, &QVariantAnimation::valueChanged, this, [this] { update(); });
}

void ActivityChart::show_bins(const QList<ChartBin>& bins) {
    bins_ = bins;
    int highest = 0;
    for (const ChartBin& bin : bins) highest = std::max(highest, bin.highest());
    scale_ = scale_for(highest);
    setAccessibleDescription(describe(bins));
    growth_animation_.stop();
    growth_animation_.start();
}

void ActivityChart::paintEvent(QPaintEvent* /*event*/) {
    QPainter painter(this);
    paint_legend(painter);
    if (bins_.isEmpty()) return;
    paint_scale(painter);
    paint_bars(painter);
    paint_labels(painter);
}

QRect ActivityChart::plot() const {
    const int line = fontMetrics().height();
    const int values = fontMetrics().horizontalAdvance(QString::number(scale_.steps * scale_.step));
    QRect area = rect().adjusted(values + GAP, 2 * (GAP + line), 0, -line - GAP);
    area.setTop(area.bottom() + 1 - area.height() / scale_.steps * scale_.steps);
    return area;
}

/// Returns the area for the bars of one hour, day or month. All these areas have the same width; leftover pixels become
/// margins on the left and right of the chart.
QRect ActivityChart::bin_rect(qsizetype bin) const {
    const QRect area = plot();
    const int width = area.width() / int(bins_.size());
    const int left = area.left() + (area.width() - width * int(bins_.size())) / 2;
    return {left + width * int(bin), area.top(), width, area.height()};
}

void ActivityChart::paint_legend(QPainter& painter) const {
    const int line = fontMetrics().height();
    const auto width_of = [this](const Series& series) {
        return SWATCH_SIZE + GAP + fontMetrics().horizontalAdvance(QString::fromUtf16(series.name));
    };
    int width = 2 * GAP * int(SERIES.size() - 1);
    for (const Series& series : SERIES) width += width_of(series);
    int x = (this->width() - width) / 2;
    for (const Series& series : SERIES) {
        painter.fillRect(x, GAP + (line - SWATCH_SIZE) / 2, SWATCH_SIZE, SWATCH_SIZE, QColor(series.color));
        painter.setPen(QColor(AppConfig::TEXT_COLOR));
        painter.drawText(x + SWATCH_SIZE + GAP, GAP + fontMetrics().ascent(), QString::fromUtf16(series.name));
        x += width_of(series) + 2 * GAP;
    }
}

void ActivityChart::paint_scale(QPainter& painter) const {
    const QRect area = plot();
    const int line = fontMetrics().height();
    painter.setPen(QColor(AppConfig::SUBTLE_TEXT_COLOR));
    for (int i = 0; i <= scale_.steps; ++i) {
        const int y = area.bottom() + 1 - area.height() / scale_.steps * i;
        painter.fillRect(area.left(), y, area.width(), 1, QColor(AppConfig::DARK_THREE));
        painter.drawText(QRect(0, y - line / 2, area.left() - GAP, line), Qt::AlignRight | Qt::AlignVCenter,
                         QString::number(i * scale_.step));
    }
}

void ActivityChart::paint_bars(QPainter& painter) const {
    const double unit = growth_animation_.currentValue().toDouble() * plot().height() / (scale_.steps * scale_.step);
    for (qsizetype i = 0; i < bins_.size(); ++i) {
        const QRect bin = bin_rect(i);
        const int width = std::clamp(bin.width() * 4 / 5 / int(SERIES.size()), 1, MAX_BAR_WIDTH);
        int x = bin.left() + (bin.width() - width * int(SERIES.size())) / 2;
        for (const Series& series : SERIES) {
            const int height = qRound(bins_[i].*series.value * unit);
            painter.fillRect(x, bin.bottom() + 1 - height, width, height, QColor(series.color));
            x += width;
        }
    }
}

/// Paints as many labels as fit, at regular intervals. The last label is always painted.
void ActivityChart::paint_labels(QPainter& painter) const {
    int widest = 0;
    for (const ChartBin& bin : bins_) widest = std::max(widest, fontMetrics().horizontalAdvance(bin.label));
    const int step = (widest + GAP / 2) / std::max(bin_rect(0).width(), 1) + 1;
    painter.setPen(QColor(AppConfig::SUBTLE_TEXT_COLOR));
    for (qsizetype i = bins_.size() - 1; i >= 0; i -= step) {
        const QRect bin = bin_rect(i);
        painter.drawText(QRect(bin.center().x() - widest, bin.bottom() + GAP, 2 * widest, fontMetrics().height()),
                         Qt::AlignCenter, bins_[i].label);
    }
}
