#include "dashboard/analytics_page.h"

#include "dashboard/activity_chart.h"
#include "dashboard/even_rows.h"
#include "foundation/app_config.h"
#include "foundation/clock.h"
#include "foundation/icon_cache.h"
#include "widgets/button.h"
#include "widgets/effects.h"

#include <QButtonGroup>
#include <QHeaderView>
#include <QLabel>
#include <QPushButton>
#include <QScrollArea>
#include <QTableWidget>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr int MIN_WIDTH_FOR_COLUMNS = 1050;  // minimum page width for showing the table beside the chart
constexpr qsizetype MAX_TABLE_ROWS = 50;

constexpr char16_t ANALYTICS_STYLE[] =
    uR"(
    #AnalyticsPage { font-family: "@PRIMARY_FONT"; }
    #AnalyticsContent, QScrollArea { background: transparent; border: none; }
    #PageTitle { font-size: 18pt; font-weight: bold; color: @TEXT_COLOR; }
    #SectionFrame, #KpiCard { background-color: @DARK_TWO; border: 1px solid @DARK_THREE; border-radius: 12px; }
    #SectionFrame { padding: 10px; }
    #KpiTitle { font-size: 11pt; font-weight: 500; color: @SUBTLE_TEXT_COLOR; }
    #KpiValue { font-size: 28pt; font-weight: bold; }
    #SectionTitle { font-size: 13pt; font-weight: 600; color: @TEXT_COLOR; }
    #EditModeSummary { font-size: 9pt; color: @SUBTLE_TEXT_COLOR; margin-bottom: 6px; }
    QPushButton#FilterButton { background-color: @DARK_THREE; color: @SUBTLE_TEXT_COLOR; border: none;
        border-radius: 6px; padding: 8px 16px; font-weight: bold; }
    QPushButton#FilterButton:hover { background-color: @DARK_FOUR; }
    QPushButton#FilterButton:checked { background-color: @PRIMARY_COLOR; color: @LIGHT_TWO; }
    QTableWidget { background-color: @DARK_ONE; alternate-background-color: @DARK_TWO; border: 1px solid @DARK_THREE;
        border-radius: 8px; color: @TEXT_COLOR; font-size: 10pt; }
    QHeaderView::section { background-color: @DARK_THREE; color: @SUBTLE_TEXT_COLOR; padding: 8px 4px; border: none;
        font-weight: bold; }
    QTableWidget::item { padding: 8px 0 8px 4px; }
    QTableWidget::item:selected { background-color: @DARK_FOUR; }
)";

QLabel* make_label(const QString& text, const QString& object_name) {
    auto* const label = new QLabel(text);
    label->setObjectName(object_name);
    return label;
}

/// Creates a card with a title and a figure. Sets `value` to the label that shows the figure.
QFrame* create_kpi_card(const QString& title, const QString& icon_name, QLatin1StringView color, QLabel*& value) {
    auto* const card = new QFrame;
    card->setObjectName(u"KpiCard"_s);
    card->setFixedHeight(90);
    apply_shadow(card, 15, 0, 3);
    auto* const icon = new QLabel;
    icon->setPixmap(get_cached_icon({.name = icon_name, .color = color}, QSize(24, 24)));
    value = make_label(u"0"_s, u"KpiValue"_s);
    value->setStyleSheet(u"color: %1;"_s.arg(color));

    auto* const figure = new QHBoxLayout;
    figure->addWidget(icon);
    figure->addStretch();
    figure->addWidget(value);
    auto* const column = new QVBoxLayout(card);
    column->setContentsMargins(10, 8, 10, 8);
    column->addWidget(make_label(title, u"KpiTitle"_s));
    column->addLayout(figure);
    return card;
}

}  // namespace

AnalyticsPage::AnalyticsPage(const QSettings& settings, QWidget* parent) : Page(parent), settings_(settings) {
    setObjectName(u"AnalyticsPage"_s);
    auto* const area = new QScrollArea;
    area->setWidgetResizable(true);
    area->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    area->setFocusPolicy(Qt::ClickFocus);  // the Tab key skips this area, because its focus would be invisible
    area->setWidget(create_content());
    // Queued, so that the page scrolls only after the table itself has scrolled to the current row.
    connect(
        log_table_, &QTableWidget::currentCellChanged, area, [this, area] { show_current_row(*area); },
        Qt::QueuedConnection);
    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 5, 10);  // keeps the scroll bar clear of the edges that resize the window
    layout->addWidget(area);
    setStyleSheet(AppConfig::style(ANALYTICS_STYLE));
}

QWidget* AnalyticsPage::create_content() {
    auto* const kpis = new EvenRows(20, int(kpi_values_.size()));
    const auto add = [&](std::size_t index, const QString& title, const QString& icon, QLatin1StringView color) {
        kpis->addWidget(create_kpi_card(title, icon, color, kpi_values_.at(index)));
    };
    add(0, u"Total Submissions"_s, u"fa5s.stream"_s, AppConfig::PRIMARY_COLOR);
    add(1, u"Published"_s, u"fa5s.upload"_s, AppConfig::SUCCESS_COLOR);
    add(2, u"Drafts"_s, u"fa5s.save"_s, AppConfig::WARNING_COLOR);
    add(3, u"Today"_s, u"fa5s.calendar-day"_s, AppConfig::INFO_COLOR);
    add(4, u"Edit Mode Runs"_s, u"fa5s.edit"_s, AppConfig::PRIMARY_ALT_COLOR);

    sections_ = new QHBoxLayout;
    sections_->setSpacing(20);
    sections_->addWidget(create_chart_section(), 2);
    sections_->addWidget(create_log_section(), 1);
    QLabel* const title = make_label(u"Submission Analytics"_s, u"PageTitle"_s);
    title->setAlignment(Qt::AlignCenter);

    auto* const content = new QWidget;
    content->setObjectName(u"AnalyticsContent"_s);
    auto* const column = new QVBoxLayout(content);
    column->setContentsMargins(30, 20, 30, 30);
    column->setSpacing(25);
    column->addWidget(title);
    column->addLayout(kpis);
    column->addLayout(sections_, 1);
    return content;
}

QFrame* AnalyticsPage::create_chart_section() {
    auto* const frame = new QFrame;
    frame->setObjectName(u"SectionFrame"_s);
    auto* const buttons = new QHBoxLayout;
    filter_button_group_ = new QButtonGroup(this);
    const std::pair<ChartPeriod, QString> periods[] = {{ChartPeriod::Day, u"Day"_s},
                                                       {ChartPeriod::Week, u"Week"_s},
                                                       {ChartPeriod::Month, u"Month"_s},
                                                       {ChartPeriod::Year, u"Year"_s}};
    for (const auto& [period, name] : periods) {
        QPushButton* const button = make_button({.text = name, .object_name = u"FilterButton"_s});
        button->setCheckable(true);
        connect(button, &QPushButton::clicked, this, &AnalyticsPage::show_period);
        filter_button_group_->addButton(button, int(period));
        buttons->addWidget(button);
    }
    buttons->addStretch();
    filter_button_group_->button(int(ChartPeriod::Day))->setChecked(true);
    chart_ = new ActivityChart;
    auto* const column = new QVBoxLayout(frame);
    column->addLayout(buttons);
    column->addWidget(chart_, 1);
    return frame;
}

QFrame* AnalyticsPage::create_log_section() {
    auto* const frame = new QFrame;
    frame->setObjectName(u"SectionFrame"_s);
    edit_mode_summary_label_ = make_label({}, u"EditModeSummary"_s);
    log_table_ = new QTableWidget(0, 4);
    log_table_->setAccessibleName(u"Recent Submissions"_s);
    log_table_->setHorizontalHeaderLabels({u"Date"_s, u"Time"_s, u"Action"_s, u"Mode"_s});
    log_table_->setEditTriggers(QTableWidget::NoEditTriggers);
    log_table_->setTabKeyNavigation(false);  // Tab leaves the table instead of moving to the next cell
    log_table_->horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
    for (const int column : {1, 3})
        log_table_->horizontalHeader()->setSectionResizeMode(column, QHeaderView::ResizeToContents);
    log_table_->horizontalHeader()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    log_table_->setAlternatingRowColors(true);
    log_table_->setShowGrid(false);
    log_table_->verticalHeader()->hide();
    auto* const column = new QVBoxLayout(frame);
    column->addWidget(make_label(u"Recent Submissions"_s, u"SectionTitle"_s));
    column->addWidget(edit_mode_summary_label_);
    column->addWidget(log_table_, 1);
    return frame;
}

void AnalyticsPage::resizeEvent(QResizeEvent* event) {
    Page::resizeEvent(event);
    arrange_sections();
}

/// Places the table beside the chart or, in a narrow window, below it. Below the chart, the table shows all rows, so
/// that the mouse wheel scrolls only the page.
void AnalyticsPage::arrange_sections() {
    const bool is_narrow = width() < MIN_WIDTH_FOR_COLUMNS;
    sections_->setDirection(is_narrow ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    const int full_height = log_table_->horizontalHeader()->sizeHint().height() +
                            log_table_->verticalHeader()->length() + 2 * log_table_->frameWidth();
    log_table_->setMinimumHeight(is_narrow ? full_height : 0);
}

/// Scrolls the page to the current row, which the table can't do itself when it shows all rows.
void AnalyticsPage::show_current_row(QScrollArea& area) const {
    const QTableWidgetItem* const item = log_table_->currentItem();
    if (!item) return;
    const QRect row = log_table_->visualItemRect(item);
    const QPoint center = log_table_->viewport()->mapTo(area.widget(), row.center());
    area.ensureVisible(center.x(), center.y(), 0, row.height());
}

void AnalyticsPage::on_visited() {
    filter_button_group_->button(int(ChartPeriod::Day))->setChecked(true);
    load_submissions();
}

void AnalyticsPage::load_submissions() {
    all_submissions_ = read_submissions(settings_);
    update_kpi_cards();
    populate_log_table();
    arrange_sections();
    show_period();
}

void AnalyticsPage::update_kpi_cards() {
    const SubmissionFigures figures = count_submissions(all_submissions_, clock_time::local_now().date());
    const std::array values{figures.published + figures.drafts, figures.published, figures.drafts, figures.today,
                            figures.edit_mode};
    for (std::size_t i = 0; i < values.size(); ++i) kpi_values_.at(i)->setText(QString::number(values.at(i)));
    edit_mode_summary_label_->setText(
        u"Edit mode runs today: %1 • Last 7 days: %2"_s.arg(figures.edit_mode_today).arg(figures.edit_mode_week));
}

/// Fills the table with the latest submissions, newest first.
void AnalyticsPage::populate_log_table() {
    const auto count = int(std::min(all_submissions_.size(), MAX_TABLE_ROWS));
    log_table_->setRowCount(0);
    log_table_->setRowCount(count);
    for (int row = 0; row < count; ++row) {
        const SubmissionRecord& record = all_submissions_[all_submissions_.size() - 1 - row];
        auto* const action = new QTableWidgetItem(record.action);
        action->setForeground(
            QColor(record.action == u"Publish" ? AppConfig::SUCCESS_COLOR : AppConfig::WARNING_COLOR));
        auto* const mode = new QTableWidgetItem(record.is_edit ? u"Edit"_s : u"Create"_s);
        mode->setForeground(QColor(record.is_edit ? AppConfig::PRIMARY_ALT_COLOR : AppConfig::SUBTLE_TEXT_COLOR));
        log_table_->setItem(row, 0, new QTableWidgetItem(record.date.toString(u"yyyy-MM-dd"_s)));
        log_table_->setItem(row, 1, new QTableWidgetItem(record.time.toString(u"HH:mm:ss"_s)));
        log_table_->setItem(row, 2, action);
        log_table_->setItem(row, 3, mode);
    }
}

void AnalyticsPage::show_period() {
    const auto period = ChartPeriod(filter_button_group_->checkedId());
    chart_->show_bins(count_activity(all_submissions_, period, clock_time::local_now().date()));
}
