#include "settings/settings_style.h"

#include "foundation/app_config.h"

namespace {

constexpr char16_t BLOCKS[] =
    uR"(
#SettingsPage { background-color: @DARK_ONE; border-bottom-right-radius: 14px; }
#PageTitle { color: @TEXT_COLOR; font-size: 18pt; margin-bottom: 10px; }
#SectionFrame { background-color: @DARK_TWO; border: 1px solid @DARK_THREE; border-radius: 12px; }
#SettingsScrollArea > QWidget > QWidget { background: transparent; }

QTabWidget::pane { border: none; margin-top: -1px; }
QTabWidget::tab-bar { alignment: center; }
QTabBar::tab { background-color: @DARK_THREE; color: @SUBTLE_TEXT_COLOR; font-size: 11pt; font-weight: 500;
               padding: 10px 30px; margin: 0px 2px; border-top-left-radius: 6px; border-top-right-radius: 6px;
               border-bottom: 3px solid transparent; min-width: 100px; }
QTabBar[narrow="true"]::tab { font-size: 10pt; padding: 10px 7px; min-width: 0px; }
QTabBar::tab:hover { background-color: @DARK_TWO; }
QTabBar::tab:selected { background-color: @DARK_TWO; color: @PRIMARY_COLOR; border-bottom: 3px solid @PRIMARY_COLOR; }

QLabel, #SubtleText { color: @SUBTLE_TEXT_COLOR; font-size: 9pt; }
#SectionLabel { color: @TEXT_COLOR; font-size: 14pt; font-weight: 600; }
#InputLabel { color: @TEXT_COLOR; font-size: 10pt; font-weight: 500; }
#StatusLabel { font-size: 10pt; font-weight: 500; }
#VersionDisplayLabel { color: @PRIMARY_COLOR; font-size: 12pt; font-weight: bold; }
#SecurityLine { color: @SUCCESS_COLOR; font-weight: 500; }
)";

constexpr char16_t CONTROLS[] =
    uR"(
QLineEdit, QComboBox, #ApiKeyDisplay { background-color: @DARK_ONE; border: 1px solid @DARK_THREE; border-radius: 5px;
                                       padding: 0 8px; color: @TEXT_COLOR; font-size: 10pt; min-height: 28px; }
QLineEdit:focus, QComboBox:focus { border: 2px solid @PRIMARY_COLOR; }
#ModelCombo QAbstractItemView::item { min-height: 28px; padding: 0 8px; border: none; }
#ModelCombo QAbstractItemView::item:selected { background-color: @PRIMARY_COLOR; color: @LIGHT_TWO; }

#ScaleInput { background-color: @DARK_ONE; color: @TEXT_COLOR; border: 1px solid @DARK_THREE; border-radius: 6px;
              padding: 6px; font-size: 11pt; font-weight: bold; }
#ScaleInput:focus { border: 2px solid @PRIMARY_COLOR; }
#ScaleInput:hover { border-color: @PRIMARY_LIGHT; }

#CheckboxButton { background: transparent; color: @SUBTLE_TEXT_COLOR; border: none; border-radius: 6px; padding: 6px 8px;
                  font-size: 10pt; font-weight: 500; text-align: left; }
#CheckboxButton:hover { background-color: @DARK_THREE; }
#CheckboxButton:checked { color: @TEXT_COLOR; font-weight: bold; }

#ApiUsageProgressBar { border: none; border-radius: 4px; background-color: @DARK_ONE; }
#ApiUsageProgressBar::chunk { border-radius: 4px; background-color: @SUCCESS_COLOR; }

#PrimaryButton, #SecondaryActionButton, #DeleteButton { padding: 6px 12px; font-size: 10pt; font-weight: bold;
                                                        border: none; border-radius: 5px; }
#SecondaryActionButton { background-color: @DARK_THREE; }
#SecondaryActionButton:hover { background-color: @DARK_FOUR; }
#DeleteButton { background-color: @DANGER_COLOR; color: @LIGHT_TWO; }
#DeleteButton:hover { background-color: @DANGER_LIGHT; }
)";

constexpr char16_t PRICES_AND_COLORS[] =
    uR"(
#PriceScrollArea, #PriceScrollArea > QWidget > QWidget { background: transparent; }
#ColorSubSectionFrame, #ProductPriceCard { background-color: @DARK_ONE; border: 1px solid @DARK_THREE;
                                           border-radius: 8px; }
#SubSectionLabel { color: @SUBTLE_TEXT_COLOR; font-size: 11pt; font-weight: 500; }
#ProductPriceTitle { color: @TEXT_COLOR; font-size: 12pt; font-weight: bold; }

#PriceInputContainer { background-color: @DARK_ONE; border: 1px solid @DARK_THREE; border-radius: 6px; }
#PriceInputContainer:hover { border-color: @PRIMARY_LIGHT; }
PriceBox { background-color: transparent; border: 1px solid transparent; border-radius: 6px; padding: 4px;
           font-size: 10pt; font-weight: 500; color: @TEXT_COLOR; }
PriceBox:hover, PriceBox:focus { border-color: @PRIMARY_LIGHT; }
#PriceAdjustInput { background-color: @DARK_ONE; color: @TEXT_COLOR; border: 1px solid @DARK_THREE; border-radius: 6px;
                    padding: 6px; font-size: 11pt; font-weight: bold; }
#PriceAdjustInput:focus { border: 2px solid @PRIMARY_COLOR; }
#PriceAdjustInput:hover { border-color: @PRIMARY_LIGHT; }

#ActionButton { background-color: @DARK_THREE; border: none; border-radius: 5px; }
#ActionButton:hover { background-color: @DARK_FOUR; }
#DangerButton { background-color: @DANGER_COLOR; color: @LIGHT_TWO; padding: 6px 12px; font-size: 10pt;
                font-weight: bold; border: none; border-radius: 5px; }
#DangerButton:hover { background-color: @DANGER_LIGHT; }
)";

}  // namespace

QString settings_style() {
    return AppConfig::style(BLOCKS) + AppConfig::style(CONTROLS) + AppConfig::style(PRICES_AND_COLORS);
}
