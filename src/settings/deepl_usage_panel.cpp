/*
 * Displays DeepL usage figures as text, a percentage and a coloured bar. The panel requests
 * nothing itself: its owner calls show_usage() with new figures or show_unavailable() if there are
 * none. Until then, it shows the placeholders set in the constructor.
 */
#include "settings/deepl_usage_panel.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QLocale>
#include <QProgressBar>

using namespace Qt::StringLiterals;

namespace {

QLabel* make_line(const QString& text) {
    auto* const line = new QLabel(text);
    line->setObjectName(u"SubtleText"_s);
    return line;
}

// Uses English separators whatever the system's locale is, to match the English text around them:
// 1234567 becomes "1,234,567".
QString with_separators(qint64 number) { return QLocale(QLocale::English).toString(number); }

// Low leaves the switch and shares the final return, so the function has a result for every value.
QString color_of(UsageData::Level level) {
    switch (level) {
        case UsageData::Level::NearlyAll:
            return u"#e57373"_s;
        case UsageData::Level::High:
            return u"#ffb74d"_s;
        case UsageData::Level::Low:
            break;
    }
    return u"#81c784"_s;
}

}  // namespace

DeepLUsagePanel::DeepLUsagePanel()
    : account_type_(make_line(u"Account Type: N/A"_s)),
      summary_(make_line(u"Usage: N/A"_s)),
      percentage_(make_line(u"0%"_s)),
      bar_(new QProgressBar) {
    bar_->setObjectName(u"ApiUsageProgressBar"_s);
    bar_->setAccessibleName(u"DeepL Usage"_s);
    // The percentage has its own label beside the bar.
    bar_->setTextVisible(false);
    bar_->setFixedHeight(8);
    bar_->setValue(0);

    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(5);
    column->addWidget(account_type_);
    column->addWidget(summary_);
    auto* const row = new QHBoxLayout;
    row->addWidget(bar_);
    row->addWidget(percentage_);
    column->addLayout(row);
}

void DeepLUsagePanel::show_usage(const UsageData& usage, bool free_plan) {
    account_type_->setText(u"Account Type: <b>%1</b>"_s.arg(free_plan ? "Free"_L1 : "Pro"_L1));
    summary_->setText(u"Usage: <b>%1</b> / <b>%2</b> characters"_s.arg(with_separators(usage.character_count),
                                                                       with_separators(usage.character_limit)));
    // Rounds to one decimal place, so 12.34 is shown as "12.3%". The second percent sign isn't
    // followed by a digit, so arg() leaves it alone.
    percentage_->setText(u"<b>%1%</b>"_s.arg(usage.percentage(), 0, 'f', 1));
    bar_->setValue(usage.bar_value());
    // Colours only the filled part of the bar, according to the usage level.
    bar_->setStyleSheet(
        u"QProgressBar::chunk { background-color: %1; border-radius: 4px; }"_s.arg(color_of(usage.level())));
}

void DeepLUsagePanel::show_unavailable() {
    account_type_->setText(u"Account Type: N/A"_s);
    summary_->setText(u"Usage: Could not retrieve data."_s);
    percentage_->setText(u"0%"_s);
    bar_->setValue(0);
}
