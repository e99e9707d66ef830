/*
 * Builds a vertical navigation bar from a toggle button, the logo and one button for each entry of
 * NAV_ITEMS. The index of an entry identifies its button everywhere: a click highlights the button
 * and emits page_changed with that index. The toggle button, expand() and collapse() all end in
 * set_expanded(), which changes the width and the visibility of the captions. Independently of
 * that, resizeEvent() adapts the logo and the buttons to the height.
 */
#include "app/smart_sidebar.h"

#include "foundation/app_config.h"
#include "foundation/app_meta.h"
#include "foundation/icon_cache.h"
#include "foundation/logo.h"
#include "widgets/button.h"
#include "widgets/style_property.h"

#include <QLabel>
#include <QPropertyAnimation>
#include <QPushButton>
#include <QVBoxLayout>

#include <array>

using namespace Qt::StringLiterals;

namespace {

// Must match the margins below, which center the contents: 15 + 13 + 24 + 13 + 15 = 80 for a
// navigation icon, 15 + 50 + 15 for the toggle button and 20 + 40 + 20 for the logo.
constexpr int COLLAPSED_WIDTH = 80;
constexpr int EXPANDED_WIDTH = 250;
constexpr int NAV_BUTTON_HEIGHT = 50;

struct NavItem {
    QLatin1StringView icon;
    QLatin1StringView caption;
    QLatin1StringView tooltip;
};

/// Buttons of the sidebar, in the order of PageIndex.
constexpr std::array NAV_ITEMS{
    NavItem{QLatin1StringView("fa5s.th-large"), QLatin1StringView("Dashboard"),
            QLatin1StringView("Dashboard Overview")},
    NavItem{QLatin1StringView("fa5s.cloud-upload-alt"), QLatin1StringView("Uploader"), AppMeta::NAME_DIVAV},
    NavItem{QLatin1StringView("fa5s.layer-group"), QLatin1StringView("Templates"),
            QLatin1StringView("Product Templates")},
    NavItem{QLatin1StringView("fa5s.chart-bar"), QLatin1StringView("Analytics"),
            QLatin1StringView("Performance Analytics")},
    NavItem{QLatin1StringView("fa5s.clipboard-list"), QLatin1StringView("Automation Log"),
            QLatin1StringView("Automation Logs")},
    NavItem{QLatin1StringView("fa5s.cog"), QLatin1StringView("Settings"), QLatin1StringView("Settings")},
};

// The color is part of the pixmap, so a button that changes its state needs another pixmap. An
// index outside NAV_ITEMS makes at() throw.
QPixmap nav_icon(int index, QLatin1StringView color) {
    return get_cached_icon(
        {.name = NAV_ITEMS.at(static_cast<std::size_t>(index)).icon, .color = color, .scale_factor = 1.2},
        QSize(24, 24));
}

// The rules select widgets by object name, so a name changed in setObjectName() must be changed
// here too, or the widget loses its style without an error.
constexpr char16_t SIDEBAR_STYLE[] =
    uR"(
    QFrame#SmartSidebar { background-color: @DARK_TWO; border-right: 1px solid @DARK_THREE; }
    QLabel#LogoText { color: @TEXT_COLOR; font-family: "@PRIMARY_FONT"; font-size: 18pt; font-weight: bold; }
    QPushButton#ToggleButton { background-color: transparent; border-radius: 15px; border: none; color: @TEXT_COLOR;
                               font-size: 14pt; font-weight: bold; }
    QPushButton#ToggleButton:hover { background-color: @DARK_THREE; }
)";

}  // namespace

SmartSidebar::SmartSidebar() : resize_animation_(new QPropertyAnimation(this, "minimumWidth", this)) {
    setObjectName(u"SmartSidebar"_s);
    // Also sets the maximum width to 80. It is never raised, so the layout can't make the sidebar
    // wider than the animated minimum.
    setFixedWidth(COLLAPSED_WIDTH);
    resize_animation_->setDuration(200);
    resize_animation_->setEasingCurve(QEasingCurve::OutCubic);

    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(0, 10, 0, 20);
    column->setSpacing(0);
    column->addWidget(create_toggle_area());
    logo_area_ = create_logo_area();
    column->addWidget(logo_area_);
    navigation_ = create_navigation();
    column->addWidget(navigation_);
    column->addStretch();
    setStyleSheet(AppConfig::style(SIDEBAR_STYLE));
}

// The frame has no parent yet. Adding it to the column in the constructor makes it a child of the
// sidebar, which then deletes it.
QWidget* SmartSidebar::create_toggle_area() {
    auto* const area = new QFrame;
    area->setObjectName(u"ToggleFrame"_s);
    area->setFixedHeight(60);
    auto* const row = new QHBoxLayout(area);
    row->setContentsMargins(15, 0, 15, 0);  // aligns the button with the navigation buttons below it

    toggle_btn_ = make_button({.glyph = u"fa5s.bars"_s, .object_name = u"ToggleButton"_s});
    // The button shows only a glyph, so screen readers need a name.
    toggle_btn_->setAccessibleName(u"Collapse or expand the sidebar"_s);
    toggle_btn_->setFixedSize(50, 50);
    connect(toggle_btn_, &QPushButton::clicked, this, &SmartSidebar::toggle_sidebar);
    // The stretch has no room in the collapsed sidebar, but pushes the button to the right edge of
    // the expanded one.
    row->addStretch();
    row->addWidget(toggle_btn_);
    return area;
}

QWidget* SmartSidebar::create_logo_area() {
    auto* const area = new QFrame;
    area->setObjectName(u"LogoFrame"_s);
    area->setFixedHeight(80);
    auto* const row = new QHBoxLayout(area);
    row->setContentsMargins(20, 15, 20, 15);

    auto* const logo_icon = new QLabel;
    logo_icon->setFixedSize(40, 40);
    logo_icon->setPixmap(AppLogo::get(40));
    logo_text_ = new QLabel(AppMeta::NAME_ZELVOR);
    logo_text_->setObjectName(u"LogoText"_s);
    // Must agree with the initial value of `is_expanded_`, because set_expanded() does nothing if
    // the state stays the same. The captions are hidden for the same reason.
    logo_text_->hide();
    row->addWidget(logo_icon);
    row->addWidget(logo_text_);
    row->addStretch();
    return area;
}

QWidget* SmartSidebar::create_navigation() {
    auto* const area = new QFrame;
    area->setObjectName(u"NavigationFrame"_s);
    auto* const column = new QVBoxLayout(area);
    for (int index = 0; index < static_cast<int>(NAV_ITEMS.size()); ++index) {
        // Appending in this order gives each button the same index here as in NAV_ITEMS.
        nav_buttons_.append(create_nav_button(index));
        column->addWidget(nav_buttons_.last().button);
    }
    return area;
}

SmartSidebar::NavButton SmartSidebar::create_nav_button(int index) {
    const NavItem& item = NAV_ITEMS.at(static_cast<std::size_t>(index));
    QPushButton* const button =
        make_button({.object_name = u"NavButton"_s, .name = item.caption, .tooltip = item.tooltip});
    connect(button, &QPushButton::clicked, this, [this, index] { on_nav_click(index); });

    // Icon and caption are separate labels, so that the caption can be hidden alone. Labels with
    // plain text ignore mouse presses, so a click on them reaches the button.
    auto* const row = new QHBoxLayout(button);
    row->setContentsMargins(13, 0, 13, 0);  // centers the icon in the collapsed sidebar
    row->setSpacing(15);
    auto* const icon_label = new QLabel;
    icon_label->setFixedSize(24, 24);
    icon_label->setPixmap(nav_icon(index, AppConfig::SUBTLE_TEXT_COLOR));
    auto* const text_label = new QLabel(item.caption);
    text_label->setObjectName(u"NavButtonText"_s);
    text_label->hide();
    row->addWidget(icon_label);
    row->addWidget(text_label);
    row->addStretch();
    return {button, icon_label, text_label};
}

/// Hides the logo and places the buttons closer together if the window is too low for them.
void SmartSidebar::resizeEvent(QResizeEvent* event) {
    // Height of the full layout: 10 + 60 for the toggle area, 80 for the logo, 20 + 6 * 50 + 5 * 8
    // + 20 for the navigation, and 20 at the bottom.
    constexpr int MIN_HEIGHT_FOR_LOGO = 550;
    constexpr int HEIGHT_OF_OTHER_PARTS = 90;  // toggle button and margins
    const bool is_low = height() < MIN_HEIGHT_FOR_LOGO;
    logo_area_->setVisible(!is_low);
    navigation_->layout()->setContentsMargins(15, is_low ? 0 : 20, 15, is_low ? 0 : 20);
    navigation_->layout()->setSpacing(is_low ? 0 : 8);
    // Buttons shrink only below a height of 390. For example, 330 leaves (330 - 90) / 6 = 40 for
    // each, while 500 would allow 68 and is limited to 50. The division needs at least one button;
    // Qt sends no resize event before the widget is shown, so the constructor has filled the list
    // by then.
    const int available = (height() - HEIGHT_OF_OTHER_PARTS) / static_cast<int>(nav_buttons_.size());
    for (const NavButton& nav : std::as_const(nav_buttons_))
        nav.button->setFixedHeight(is_low ? std::min(available, NAV_BUTTON_HEIGHT) : NAV_BUTTON_HEIGHT);
    QFrame::resizeEvent(event);
}

void SmartSidebar::toggle_sidebar() { set_expanded(!is_expanded_); }

void SmartSidebar::on_nav_click(int index) {
    // set_active_button() emits nothing, so a receiver of page_changed can call it without causing
    // a loop.
    set_active_button(index);
    emit page_changed(index);
}

// Updates all buttons, so the previous one needn't be remembered. An index that matches no button,
// such as -1, clears the highlight.
void SmartSidebar::set_active_button(int index) {
    for (int i = 0; i < nav_buttons_.size(); ++i) {
        const NavButton& nav = nav_buttons_.at(i);
        const bool active = i == index;
        set_style_property(nav.button, "active", active);
        nav.icon_label->setPixmap(nav_icon(i, active ? AppConfig::LIGHT_TWO : AppConfig::SUBTLE_TEXT_COLOR));
    }
}

void SmartSidebar::expand() { set_expanded(true); }

void SmartSidebar::collapse() { set_expanded(false); }

/// Shows or hides the captions immediately and animates only the width. Animating the minimum width is sufficient: if
/// it exceeds the maximum width, Qt uses the minimum.
void SmartSidebar::set_expanded(bool expanded) {
    if (is_expanded_ == expanded) return;
    is_expanded_ = expanded;
    // Starts at the current width, so that a click during the animation reverses it without a
    // jump.
    resize_animation_->setStartValue(width());
    resize_animation_->setEndValue(expanded ? EXPANDED_WIDTH : COLLAPSED_WIDTH);
    resize_animation_->start();
    logo_text_->setVisible(expanded);
    for (const NavButton& nav : std::as_const(nav_buttons_)) nav.text_label->setVisible(expanded);
    set_glyph(*toggle_btn_, expanded ? u"fa5s.chevron-left"_s : u"fa5s.bars"_s);
}
