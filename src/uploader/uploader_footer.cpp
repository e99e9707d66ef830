#include "uploader/uploader_footer.h"

#include "automation/run/automation_settings.h"
#include "foundation/app_config.h"
#include "widgets/button.h"
#include "widgets/focus.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QLocale>
#include <QProgressBar>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace {

QString colored(QLatin1StringView color, const QString& text) {
    return u"<span style='color:%1'>%2</span>"_s.arg(color, text);
}

QLatin1StringView color_of(UsageData::Level level) {
    switch (level) {
        case UsageData::Level::NearlyAll:
            return AppConfig::DANGER_COLOR;
        case UsageData::Level::High:
            return AppConfig::WARNING_COLOR;
        case UsageData::Level::Low:
            break;
    }
    return AppConfig::SUCCESS_COLOR;
}

QString with_separators(qint64 number) { return QLocale(QLocale::English, QLocale::UnitedStates).toString(number); }

}  // namespace

UploaderFooter::UploaderFooter(const QSettings& settings, const ServiceKeys& keys, DeepLUsage& usage, QWidget* parent)
    : QFrame(parent), settings_(settings), keys_(keys), usage_(usage), footer_settings_label_(new QLabel) {
    setObjectName(u"UploaderFooter"_s);
    setFixedHeight(40);
    setStyleSheet(
        AppConfig::style(u"QFrame#UploaderFooter { background: @DARK_TWO; border-top: 1px solid @DARK_THREE; "
                         "border-bottom-right-radius: 15px; }"
                         "QFrame#UploaderFooter QLabel { color: @SUBTLE_TEXT_COLOR; font-size: 15px; }"));
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(25, 0, 25, 0);
    row->setSpacing(10);
    row->addStretch(1);
    row->addWidget(footer_settings_label_);
    row->addWidget(create_deepl_container());
    connect(&usage_, &DeepLUsage::changed, this, &UploaderFooter::update_deepl_usage_display);
    update_footer_settings_summary();
    update_deepl_usage_display();
}

QWidget* UploaderFooter::create_deepl_container() {
    deepl_container_ = new QWidget;
    deepl_usage_summary_label_ = new QLabel;
    deepl_progress_bar_ = new QProgressBar;
    deepl_progress_bar_->setAccessibleName(u"DeepL Usage"_s);
    deepl_progress_bar_->setTextVisible(false);
    deepl_progress_bar_->setFixedSize(100, 5);
    deepl_percentage_label_ = new QLabel;
    deepl_status_label_ = new QLabel;
    deepl_refresh_btn_ = make_button({.icon = u"fa5s.sync-alt"_s,
                                      .icon_color = AppConfig::SUBTLE_TEXT_COLOR,
                                      .object_name = u"ActionButton"_s,
                                      .name = u"Refresh DeepL usage"_s});
    connect(deepl_refresh_btn_, &QPushButton::clicked, this, &UploaderFooter::refresh_deepl_usage);

    auto* const row = new QHBoxLayout(deepl_container_);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(8);
    for (QWidget* const widget :
         std::initializer_list<QWidget*>{deepl_usage_summary_label_, deepl_progress_bar_, deepl_percentage_label_,
                                         deepl_status_label_, deepl_refresh_btn_})
        row->addWidget(widget);
    return deepl_container_;
}

void UploaderFooter::update_footer_settings_summary() {
    const bool publishes = publishes_designs(settings_);
    const bool translates = USE_MARKETPLACE_TRANSLATION.read(settings_);
    const auto highlighted = [](bool is_on, const QString& text) {
        return colored(is_on ? AppConfig::SUCCESS_COLOR : AppConfig::SUBTLE_TEXT_COLOR, text);
    };
    footer_settings_label_->setText(
        u"Submit Mode: %1 • Amazon Translate: %2"_s.arg(highlighted(publishes, publishes ? u"Publish"_s : u"Draft"_s),
                                                        highlighted(translates, translates ? u"Yes"_s : u"No"_s)));
}

void UploaderFooter::refresh_deepl_usage() {
    update_footer_settings_summary();
    usage_.refresh();
}

/// Hides the DeepL progress bar, percentage and status in a narrow window. The tooltip of the usage figures still shows
/// the status. If there are no figures, the status stays visible, because it may report an error.
void UploaderFooter::update_visible_parts() {
    constexpr int FULL_WIDTH = 950;
    const bool is_wide = width() >= FULL_WIDTH;
    deepl_progress_bar_->setVisible(is_wide);
    deepl_percentage_label_->setVisible(is_wide);
    deepl_status_label_->setVisible(is_wide || deepl_percentage_label_->text().isEmpty());
    deepl_usage_summary_label_->setToolTip(deepl_status_label_->text());
}

void UploaderFooter::resizeEvent(QResizeEvent* event) {
    update_visible_parts();
    QFrame::resizeEvent(event);
}

void UploaderFooter::update_deepl_usage_display() {
    set_visible(*deepl_container_, !keys_.read(ServiceKey::DeepL).isEmpty());
    set_enabled(*deepl_refresh_btn_, !usage_.is_refreshing());
    show_usage();
    update_visible_parts();
}

void UploaderFooter::show_usage() {
    if (usage_.is_refreshing()) {
        deepl_status_label_->setText(u"Refreshing..."_s);
        return;
    }
    if (usage_.problem().isEmpty() && usage_.figures()) {
        show_figures(*usage_.figures());
        return;
    }
    deepl_usage_summary_label_->setText(u"Usage: N/A"_s);
    deepl_progress_bar_->setValue(0);
    deepl_percentage_label_->clear();
    deepl_status_label_->setText(usage_.problem().isEmpty() ? QString()
                                                            : colored(AppConfig::DANGER_COLOR, u"Refresh failed"_s));
}

void UploaderFooter::show_figures(const UsageData& figures) {
    deepl_usage_summary_label_->setText(u"DeepL Usage: <b>%1</b> / <b>%2</b>"_s.arg(
        with_separators(figures.character_count), with_separators(figures.character_limit)));
    deepl_progress_bar_->setValue(figures.bar_value());
    deepl_percentage_label_->setText(u"%1%"_s.arg(figures.bar_value()));
    deepl_progress_bar_->setStyleSheet(
        AppConfig::style(u"QProgressBar { border: none; border-radius: 2px; background: @DARK_ONE; }") +
        u"QProgressBar::chunk { border-radius: 2px; background: %1; }"_s.arg(color_of(figures.level())));
    deepl_status_label_->setText(u"Last updated: "_s + usage_.time_of_figures().toString(u"HH:mm"_s));
}
