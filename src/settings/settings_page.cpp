#include "settings/settings_page.h"

#include "foundation/settings.h"
#include "settings/backup_block.h"
#include "settings/deepl_block.h"
#include "settings/default_prices_block.h"
#include "settings/gemini_block.h"
#include "settings/login_block.h"
#include "settings/preferred_colors_block.h"
#include "settings/search_block.h"
#include "settings/settings_style.h"
#include "settings/settings_tab.h"
#include "settings/skip_fields_block.h"
#include "settings/speed_block.h"
#include "settings/thumbnail_color_block.h"
#include "settings/timing_block.h"
#include "settings/toggle_block.h"
#include "settings/update_block.h"
#include "widgets/style_property.h"

#include <QCoreApplication>
#include <QLabel>
#include <QTabBar>
#include <QTabWidget>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr int MARGIN = 25;
constexpr int SCROLL_BAR_MARGIN = 5;  // narrower than MARGIN, to leave space for the scroll bars of the tabs
constexpr int NORMAL_TAB_WIDTH = 175;

QLabel* make_page_label(const QString& text, const QString& object_name) {
    auto* const label = new QLabel(text);
    label->setObjectName(object_name);
    label->setContentsMargins(MARGIN - SCROLL_BAR_MARGIN, 0, MARGIN - SCROLL_BAR_MARGIN, 0);
    return label;
}

}  // namespace

SettingsPage::SettingsPage(QSettings& settings, Program program, QWidget* parent)
    : Page(parent), settings_(settings), program_(std::move(program)), updates_(new UpdateActions(settings, this)) {
    setObjectName(u"SettingsPage"_s);
    setAttribute(Qt::WA_StyledBackground);
    setup_ui();
}

void SettingsPage::setup_ui() {
    tabs_ = new QTabWidget;
    tabs_->addTab(new SettingsTab([this](SettingsTab& tab) { fill_general_tab(tab); }), u"General"_s);
    tabs_->addTab(new SettingsTab([this](SettingsTab& tab) { fill_marketplace_tab(tab); }), u"Marketplace"_s);
    tabs_->addTab(new SettingsTab([this](SettingsTab& tab) { fill_api_settings_tab(tab); }), u"API Settings"_s);
    tabs_->addTab(new SettingsTab([this](SettingsTab& tab) { fill_customization_tab(tab); }, {10, 15, 10, 10}),
                  u"Customization"_s);
    tabs_->addTab(new SettingsTab([this](SettingsTab& tab) { fill_advanced_tab(tab); }, {10, 15, 10, 10}),
                  u"Advanced Settings"_s);
    tabs_->tabBar()->setCursor(Qt::PointingHandCursor);
    connect(tabs_, &QTabWidget::currentChanged, this, &SettingsPage::open_current_tab);

    auto* const footer = make_page_label(
        u"This software uses the official Google Chrome WebDriver, licensed under the BSD license. © Google LLC."_s,
        u"SubtleText"_s);
    footer->setWordWrap(true);
    footer->setAlignment(Qt::AlignCenter);

    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(SCROLL_BAR_MARGIN, 20, SCROLL_BAR_MARGIN, 20);
    column->setSpacing(20);
    column->addWidget(make_page_label(u"Settings"_s, u"PageTitle"_s));
    column->addWidget(tabs_, 1);
    column->addWidget(footer);
    setStyleSheet(settings_style());
}

void SettingsPage::fill_general_tab(SettingsTab& tab) {
    auto* const thumbnail_color = new ThumbnailColorBlock(settings_);
    connect(thumbnail_color, &ThumbnailColorBlock::default_changed, this, program_.refresh_thumbnail_default_color);
    ToggleBlock* const auto_save = create_auto_save_block(settings_);
    connect(auto_save, &ToggleBlock::switched, &program_.shared.saver, &CardSaver::apply_settings);
    tab.add(auto_save);
    tab.add(create_close_browser_block(settings_));
    tab.add(thumbnail_color);
    tab.add(new UpdateBlock(settings_, *updates_));
    tab.add(create_backup_block());
}

SettingsBlock* SettingsPage::create_backup_block() {
    auto* const block = new BackupBlock(settings_);
    auto* const actions = new BackupActions(settings_, program_.shared, this);
    connect(block, &BackupBlock::import_requested, actions, &BackupActions::import_settings);
    connect(block, &BackupBlock::export_requested, actions, &BackupActions::export_settings);
    connect(actions, &BackupActions::imported, this, &SettingsPage::reload_settings_live);
    return block;
}

/// Reloads the settings, templates, colors and prices that a restore has replaced, and shows the new values.
void SettingsPage::reload_settings_live(const QList<BackupItem>& items) {
    for (const BackupItem& item : items) {
        if (item.kind == BackupItem::Settings) {
            load_settings();
            program_.refresh_thumbnail_default_color();
        }
        if (item.kind == BackupItem::Templates) program_.shared.templates.reload();
        if (item.kind == BackupItem::Colors) reload_color_preferences_ui();
        if (item.kind == BackupItem::Prices) reload_price_defaults_ui();
    }
}

void SettingsPage::fill_marketplace_tab(SettingsTab& tab) {
    tab.add(new LoginBlock(settings_));
    tab.add(create_translation_block(settings_));
    tab.add(create_submission_block(settings_));
    tab.add(create_truncate_block(settings_));
    tab.add(new SpeedBlock(settings_));
    tab.add(new SkipFieldsBlock(settings_));
    tab.add(new ClearBrowserButton(program_.browser));
}

void SettingsPage::fill_api_settings_tab(SettingsTab& tab) {
    tab.add(new GeminiBlock(settings_, program_.keys));
    tab.add(new SearchBlock(settings_, program_.keys));
    tab.add(new DeepLBlock(settings_, program_.keys, program_.deepl_usage));
}

void SettingsPage::fill_customization_tab(SettingsTab& tab) {
    tab.add(new PreferredColorsBlock(settings_, program_.shared.catalog.colors));
    tab.add(new DefaultPricesBlock(settings_, program_.shared.catalog.prices));
}

void SettingsPage::fill_advanced_tab(SettingsTab& tab) {
    for (SettingsBlock* const block : create_timing_blocks(settings_)) tab.add(block);
}

/// Reduces the padding and font size of the tab labels in a narrow window to keep all tabs visible.
void SettingsPage::resizeEvent(QResizeEvent* event) {
    Page::resizeEvent(event);
    QTabBar* const bar = tabs_->tabBar();
    const bool narrow = width() < NORMAL_TAB_WIDTH * bar->count();
    if (bar->property("narrow").toBool() == narrow) return;
    set_style_property(bar, "narrow", narrow);
    QEvent style_change(QEvent::StyleChange);  // without this event, the tab widths would change only at the next click
    QCoreApplication::sendEvent(bar, &style_change);
}

void SettingsPage::load_settings() {
    for (auto* const tab : findChildren<SettingsTab*>()) tab->load();
}

/// Saves changes that haven't been written yet. Returns a message for each file that can't be written.
QStringList SettingsPage::save(CloseReason reason) {
    finish_typing(reason);
    QStringList unsaved;
    if (!write_settings(settings_)) unsaved.append(u"Your latest changes to the settings could not be saved."_s);
    if (!program_.shared.catalog.prices.save()) unsaved.append(u"Your latest default prices could not be saved."_s);
    if (!program_.shared.catalog.colors.save()) unsaved.append(u"Your latest preferred colors could not be saved."_s);
    return unsaved;
}

void SettingsPage::reload_color_preferences_ui() {
    program_.shared.catalog.colors.load();
    for (auto* const block : findChildren<PreferredColorsBlock*>()) block->load();
}

void SettingsPage::reload_price_defaults_ui() {
    program_.shared.catalog.prices.load();
    for (auto* const block : findChildren<DefaultPricesBlock*>()) block->load();
}

void SettingsPage::on_visited() {
    load_settings();
    open_current_tab();
}

void SettingsPage::open_current_tab() { qobject_cast<SettingsTab*>(tabs_->currentWidget())->open(); }
