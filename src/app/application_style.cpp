/*
 * Provides the look of the whole program in two forms: a palette for what Qt draws from color
 * roles, and a style sheet for what needs borders, padding or fonts. The sheet is kept as four
 * templates with placeholders such as @DARK_ONE, which Qt can't parse, so each passes through
 * AppConfig::style before they are joined. The palette takes its colors from AppConfig constants
 * with the same names, which keeps both forms in step. Selectors with # match a widget's object
 * name, so renaming a widget silently drops its style. Neither function applies anything or keeps
 * state between calls; the caller does that with the returned values.
 */
#include "app/application_style.h"

#include "foundation/app_config.h"

#include <array>
#include <utility>

namespace {

/// Styles of the window frame, sidebar, menus, tooltips and a few controls. Tooltips need little padding, because Qt
/// adds their border and left padding once more as a margin on all sides.
constexpr char16_t FRAME[] =
    uR"(
QToolTip { background: @DARK_THREE; color: @TEXT_COLOR; border: 1px solid @PRIMARY_COLOR; border-radius: 6px;
           padding: 0px 4px; }
QFrame#MainContainer { background-color: @DARK_ONE; border-radius: 15px; border: 1px solid @DARK_THREE; }
QFrame#AutomationBlock { background-color: @DARK_TWO; border-top: 1px solid @DARK_THREE; }

QMenu#ActionsMenu { background-color: @DARK_TWO; color: @TEXT_COLOR; border: 1px solid @DARK_FOUR; border-radius: 8px;
                    padding: 5px; font-family: "@PRIMARY_FONT"; font-size: 11pt; }
QMenu#ActionsMenu::item { padding: 10px 15px; border-radius: 6px; margin: 2px; background-color: transparent; }
QMenu#ActionsMenu::icon { left: 8px; }
QMenu#ActionsMenu::item:selected { background-color: @PRIMARY_COLOR; color: @LIGHT_TWO; }

QPushButton#SecondaryActionButton { background-color: transparent; color: @TEXT_COLOR; border: 1px solid @DARK_THREE;
                                    padding: 12px 24px; font-family: "@PRIMARY_FONT"; font-size: 11pt;
                                    font-weight: bold; border-radius: 8px; }
QPushButton#SecondaryActionButton:hover { background-color: @DARK_THREE; border-color: @PRIMARY_LIGHT; }
QPushButton#SecondaryActionButton::menu-indicator { subcontrol-origin: padding; subcontrol-position: center right;
                                                    right: 10px; }

QFrame#CustomTitleBar { background-color: @DARK_TWO; border-top-left-radius: 15px; border-top-right-radius: 15px;
                        border-bottom: 1px solid @DARK_THREE; }
QLabel#TitleBarText { color: @TEXT_COLOR; font-family: "@PRIMARY_FONT"; font-size: 12pt; font-weight: 600; }
QPushButton#TitleBarButton { background-color: transparent; color: @SUBTLE_TEXT_COLOR; border: none;
                             border-radius: 15px; font-size: 10pt; font-weight: bold; }
QPushButton#TitleBarButton:hover { background-color: @DARK_THREE; color: @TEXT_COLOR; }
QPushButton#TitleBarCloseButton { background-color: transparent; color: @SUBTLE_TEXT_COLOR; border: none;
                                  border-radius: 15px; font-size: 11pt; font-weight: bold; }
QPushButton#TitleBarCloseButton:hover { background-color: @DANGER_COLOR; color: @LIGHT_TWO; }

QLineEdit#LiveSearchInput { background-color: @DARK_THREE; color: @TEXT_COLOR; border: 1px solid @DARK_THREE;
                            border-radius: 8px; padding: 8px 12px; font-size: 12pt; }
QLineEdit#LiveSearchInput:focus { border: 1px solid @PRIMARY_COLOR; }

QFrame#SmartSidebar { background-color: @DARK_TWO; border-right: 1px solid @DARK_THREE;
                      border-bottom-left-radius: 15px; }
QFrame#LogoFrame { background-color: transparent; border-bottom: 1px solid @DARK_THREE; }
QLabel#LogoText { color: @TEXT_COLOR; font-family: "@PRIMARY_FONT"; font-size: 16pt; font-weight: bold;
                  background: transparent; }
QFrame#NavigationFrame { background-color: transparent; }
QPushButton#NavButton { background-color: transparent; border: none; border-radius: 10px; text-align: left;
                        padding: 0px; }
QPushButton#NavButton:hover { background-color: @DARK_THREE; }
QPushButton#NavButton[active="true"] { background-color: @PRIMARY_COLOR; }
QPushButton#NavButton[active="true"]:hover { background-color: @PRIMARY_LIGHT; }
QLabel#NavButtonText { color: @TEXT_COLOR; font-family: "@PRIMARY_FONT"; font-size: 12pt; font-weight: 600;
                       background: transparent; }
)";

// Styles of titles, buttons and panels that widgets choose by their object name. A rule for a
// state changes only what it lists: a disabled PrimaryButton gets another background and text
// color but keeps its padding and font. The rule for a disabled SecondaryActionButton likewise
// builds on its base rule in FRAME. Labels inside ControlsHeader match a selector with one name
// and two types, which outranks a rule such as QLabel#PageTitle with one name and one type. A
// title placed in that header therefore takes the header's font size and color. Labels have
// transparent backgrounds so that the panel behind them shows.
constexpr char16_t SHARED_STYLES[] =
    uR"(
QLabel#PageTitle { color: @TEXT_COLOR; font-family: "@PRIMARY_FONT"; font-size: 18pt; font-weight: bold;
                   background: transparent; }
QLabel#SectionTitle { color: @TEXT_COLOR; font-family: "@PRIMARY_FONT"; font-size: 16pt; font-weight: 600;
                      background: transparent; margin-bottom: 10px; }

QPushButton#PrimaryButton { background-color: @PRIMARY_COLOR; color: @LIGHT_TWO; padding: 8px 16px;
                            font-family: "@PRIMARY_FONT"; font-size: 10pt; font-weight: bold; border: none;
                            border-radius: 6px; }
QPushButton#PrimaryButton:hover { background-color: @PRIMARY_LIGHT; }
QPushButton#SecondaryButton { background-color: @DARK_THREE; color: @TEXT_COLOR; padding: 12px 24px;
                              font-family: "@PRIMARY_FONT"; font-size: 11pt; font-weight: bold; border: none;
                              border-radius: 8px; }
QPushButton#SecondaryButton:hover { background-color: @DARK_TWO; }
QPushButton#ActionButton { background-color: @DARK_THREE; color: @TEXT_COLOR; padding: 8px 16px;
                           font-family: "@PRIMARY_FONT"; font-size: 10pt; font-weight: bold; border: none;
                           border-radius: 6px; }
QPushButton#ActionButton:hover { background-color: @ACTION_BTN_DISABLED_BG; }
QPushButton#ActionButton:disabled { background-color: @ACTION_BTN_DISABLED__HOVER; color: @SUBTLE_TEXT_COLOR; }
QPushButton#DangerButton { background-color: @DANGER_COLOR; color: @LIGHT_TWO; padding: 8px 16px;
                           font-family: "@PRIMARY_FONT"; font-size: 10pt; font-weight: bold; border: none;
                           border-radius: 6px; }
QPushButton#DangerButton:hover { background-color: @DANGER_LIGHT; }
QPushButton#PrimaryButton:disabled, QPushButton#DangerButton:disabled { background-color: @DARK_THREE;
                                                                        color: @SUBTLE_TEXT_COLOR; }
QPushButton#SecondaryActionButton:disabled { color: @SUBTLE_TEXT_COLOR; }

QFrame#ContentFrame { background-color: @DARK_TWO; border-radius: 12px; border: 1px solid @DARK_THREE; }
QFrame#ControlsHeader { background-color: @DARK_TWO; border-radius: 8px; border: 1px solid @DARK_THREE;
                        margin-top: 5px; margin-left: 10px; margin-right: 10px; margin-bottom: 5px; }
QFrame#ControlsHeader QLabel { color: @TEXT_COLOR; font-family: "@PRIMARY_FONT"; font-size: 13pt; font-weight: 500;
                               background: transparent; }
QLabel#PlaceholderText { color: @SUBTLE_TEXT_COLOR; font-family: "@PRIMARY_FONT"; font-size: 12pt;
                         background: transparent; }
)";

/// Styles of input controls, scroll bars and the empty list. The drop-down arrow is a slice of a conical gradient,
/// since style sheets can't draw triangles and an image would blur when scaled. A border radius must not exceed half
/// the width or height of the element, or Qt draws square corners.
constexpr char16_t INPUTS[] =
    uR"(
QComboBox { background-color: @DARK_ONE; color: @TEXT_COLOR; border: 1px solid @DARK_THREE; border-radius: 6px;
            padding: 8px 12px; font-family: "@PRIMARY_FONT"; font-size: 10pt; combobox-popup: 0; }
QComboBox:hover, QAbstractSpinBox:hover, QLineEdit:hover { border: 1px solid @PRIMARY_LIGHT; }
QComboBox:focus, QAbstractSpinBox:focus, QLineEdit:focus { border: 1px solid @PRIMARY_COLOR; }
QComboBox::drop-down { border: none; width: 20px; }
QComboBox::down-arrow { width: 10px; height: 5px;
                        background: qconicalgradient(cx: 0.5, cy: 1, angle: 0, stop: 0.17 transparent,
                                                     stop: 0.18 @SUBTLE_TEXT_COLOR, stop: 0.32 @SUBTLE_TEXT_COLOR,
                                                     stop: 0.33 transparent); }
StyledComboBox::down-arrow { background: none; }
QComboBox QAbstractItemView { background-color: @DARK_TWO; border: 1px solid @DARK_THREE; color: @TEXT_COLOR;
                              selection-background-color: @PRIMARY_COLOR; outline: 0px; }

QSlider:horizontal { min-height: 20px; }
QSlider::groove:horizontal { border: 1px solid @DARK_THREE; height: 6px; background: @DARK_ONE; border-radius: 3px; }
QSlider::handle:horizontal { background: @PRIMARY_COLOR; border: 1px solid @PRIMARY_COLOR; width: 18px; height: 18px;
                             margin: -7px 0; border-radius: 10px; }
QSlider::handle:horizontal:hover { background: @PRIMARY_LIGHT; border: 1px solid @PRIMARY_LIGHT; }

QCheckBox { color: @TEXT_COLOR; font-family: "@PRIMARY_FONT"; font-size: 10pt; background: transparent; }
QCheckBox::indicator { width: 18px; height: 18px; border: 2px solid @DARK_THREE; border-radius: 4px;
                       background-color: @DARK_ONE; }
QCheckBox::indicator:hover { border: 2px solid @PRIMARY_LIGHT; }
QCheckBox::indicator:checked { background-color: @PRIMARY_COLOR; border: 2px solid @PRIMARY_COLOR; image: none; }

QLabel#EmptyStateTitle { color: @TEXT_COLOR; font-family: "@PRIMARY_FONT"; font-size: 22pt; font-weight: bold;
                         background: transparent; }
QLabel#EmptyStateSubtitle { color: @SUBTLE_TEXT_COLOR; font-family: "@PRIMARY_FONT"; font-size: 12pt;
                            background: transparent; margin: 10px 0px; }

QScrollArea { border: none; background-color: transparent; }
QScrollBar:vertical { border: none; background: @DARK_ONE; width: 12px; margin: 0; border-radius: 6px; }
QScrollBar::handle:vertical { background-color: @DARK_THREE; min-height: 30px; border-radius: 4px; margin: 2px; }
QScrollBar::handle:vertical:hover { background-color: @PRIMARY_COLOR; }
QScrollBar::add-line:vertical, QScrollBar::sub-line:vertical { border: none; background: none; height: 0; }
QScrollBar:horizontal { border: none; background: @DARK_ONE; height: 12px; margin: 0; border-radius: 6px; }
QScrollBar::handle:horizontal { background-color: @DARK_THREE; min-width: 30px; border-radius: 4px; margin: 2px; }
QScrollBar::handle:horizontal:hover { background-color: @PRIMARY_COLOR; }
QScrollBar::add-line:horizontal, QScrollBar::sub-line:horizontal { border: none; background: none; width: 0; }

QPushButton#FilterButton { background-color: transparent; border: 1px solid @BORDER_COLOR; border-radius: 15px; }
QPushButton#FilterButton:hover { background-color: @BUTTON_HOVER_BG; border-color: @BORDER_HOVER_COLOR; }
QPushButton#FilterButton:checked { background-color: @BUTTON_HOVER_BG; border-color: @PRIMARY_LIGHT; }
)";

/// Styles that mark the focused widget. Some classes, such as Button and ToggleSwitch, draw a focus frame instead.
constexpr char16_t FOCUS[] =
    uR"(
QPushButton:focus, QTabBar:focus { outline: none; }
ClearBrowserButton:focus { outline: 1px solid @PRIMARY_COLOR; }
QTabBar::tab:selected:focus { text-decoration: underline; }
QCheckBox::indicator:focus { border: 2px solid @PRIMARY_LIGHT; }
QCheckBox::indicator:checked:focus { border: 2px solid @LIGHT_TWO; }
QSlider::groove:horizontal:focus { border: 1px solid @PRIMARY_COLOR; }
QSlider::handle:horizontal:focus { border: 1px solid @LIGHT_TWO; }
)";

}  // namespace

// Builds the palette in three steps, each of which overrides part of the one before: Qt derives
// all roles from two colors, the table replaces the roles listed in it, and the disabled texts get
// a color of their own. Roles missing from the table, such as the shades of bevels, keep what Qt
// derived. Where the style sheet sets a color for a widget, the sheet wins.
QPalette application_palette() {
    using Role = std::pair<QPalette::ColorRole, QLatin1StringView>;
    // The table holds color names as strings, since they are only parsed into a QColor in the loop
    // below. Base and AlternateBase differ, so that alternating rows in a list can be told apart.
    // Some pairs repeat choices of the style sheet and should change together with it: the tooltip
    // roles match the QToolTip rule in FRAME, and Highlight with HighlightedText matches the
    // selected entry of ActionsMenu.
    static constexpr std::array ROLES{
        Role{QPalette::Window, AppConfig::DARK_ONE},
        Role{QPalette::Base, AppConfig::DARK_TWO},
        Role{QPalette::AlternateBase, AppConfig::DARK_ONE},
        Role{QPalette::Button, AppConfig::DARK_THREE},
        Role{QPalette::ToolTipBase, AppConfig::DARK_THREE},
        Role{QPalette::WindowText, AppConfig::TEXT_COLOR},
        Role{QPalette::Text, AppConfig::TEXT_COLOR},
        Role{QPalette::ButtonText, AppConfig::TEXT_COLOR},
        Role{QPalette::ToolTipText, AppConfig::TEXT_COLOR},
        Role{QPalette::PlaceholderText, AppConfig::SUBTLE_TEXT_COLOR},
        Role{QPalette::Highlight, AppConfig::PRIMARY_COLOR},
        Role{QPalette::HighlightedText, AppConfig::LIGHT_TWO},
        Role{QPalette::Link, AppConfig::PRIMARY_LIGHT},
    };
    // The arguments are the button color, from which Qt derives the shades of frames and bevels, and the window color.
    QPalette palette{QColor(AppConfig::DARK_THREE), QColor(AppConfig::DARK_ONE)};
    // Without a color group, setColor sets the role for active, inactive and disabled widgets
    // alike. This also replaces the dimmed colors that Qt derived for disabled ones, so the next
    // loop has to come after this one.
    for (const auto& [role, color] : ROLES) palette.setColor(role, QColor(color));
    // Dims the three roles used for text: WindowText for labels, Text for input fields and lists,
    // and ButtonText for buttons. Without this, disabled controls that the style sheet doesn't
    // cover would have the same text color as enabled ones. Their backgrounds stay as they are.
    for (const QPalette::ColorRole role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
        palette.setColor(QPalette::Disabled, role, QColor(AppConfig::BORDER_HOVER_COLOR));
    return palette;
}

// Returns the complete sheet as one text, meant for the whole application rather than a single
// widget. Each call fills in the templates again, so there is no cached copy that could become
// outdated.
QString application_style() {
    // The order decides between rules of equal weight, where the later one wins. A slider handle
    // that is both hovered and focused gets the lighter background from INPUTS but the @LIGHT_TWO
    // border from FOCUS, because FOCUS comes last. Weight goes before order, though:
    // LiveSearchInput in FRAME is matched by name, so the general QLineEdit:hover border in INPUTS
    // doesn't reach it, and its border changes only through its own :focus rule. Each template
    // must contain whole rules, since an open brace would spoil those of the next one.
    return AppConfig::style(FRAME) + AppConfig::style(SHARED_STYLES) + AppConfig::style(INPUTS) +
           AppConfig::style(FOCUS);
}
