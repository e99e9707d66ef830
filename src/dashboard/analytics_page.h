#pragma once

#include "dashboard/submission_figures.h"
#include "widgets/page.h"

#include <array>

class ActivityChart;
class QBoxLayout;
class QButtonGroup;
class QFrame;
class QLabel;
class QScrollArea;
class QTableWidget;

/// Page with statistics about submissions: totals, a chart of their number over time and a table of the latest ones.
class AnalyticsPage : public Page {
    Q_OBJECT

public:
    explicit AnalyticsPage(const QSettings& settings, QWidget* parent = nullptr);

    void load_submissions();  ///< reads the stored submissions and updates the page

protected:
    void on_visited() override;
    void on_restored() override { load_submissions(); }
    void resizeEvent(QResizeEvent* event) override;

private:
    QWidget* create_content();
    QFrame* create_chart_section();
    QFrame* create_log_section();
    void arrange_sections();
    void update_kpi_cards();
    void populate_log_table();
    void show_current_row(QScrollArea& area) const;
    void show_period();

    const QSettings& settings_;
    QList<SubmissionRecord> all_submissions_;
    std::array<QLabel*, 5> kpi_values_{};
    QBoxLayout* sections_ = nullptr;
    QLabel* edit_mode_summary_label_ = nullptr;
    QTableWidget* log_table_ = nullptr;
    QButtonGroup* filter_button_group_ = nullptr;
    ActivityChart* chart_ = nullptr;
};
