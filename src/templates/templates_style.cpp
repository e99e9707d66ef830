#include "templates/templates_style.h"

#include "foundation/app_config.h"

namespace {

constexpr char16_t PANELS[] =
    uR"(
#TemplatesPage { background-color: @DARK_ONE; border-bottom-right-radius: 14px; }
#LeftPanel, #SectionFrame, #NameSection, #ProductCard { background-color: @DARK_TWO; border: 1px solid @DARK_THREE;
                                                        border-radius: 12px; }
#EditorPanel, #EditorPanel > QWidget > QWidget { background: transparent; border: none; }
#ProductCardHeader { background-color: transparent; }
#ProductTitleButton { background-color: transparent; border: none; color: @TEXT_COLOR; font-size: 13pt;
                      font-weight: bold; text-align: left; padding: 0; }
#PriceGroup { background-color: @DARK_ONE; border: 1px solid @DARK_THREE; border-radius: 8px; min-height: 10px; }
#PriceGroup:hover { border-color: @PRIMARY_LIGHT; }

#TemplateList { background-color: @DARK_ONE; border: 1px solid @DARK_THREE; border-radius: 8px; font-size: 11pt;
                padding: 5px; outline: none; }
#TemplateList::item { padding: 12px 15px; border-radius: 6px; margin: 2px 0px; color: @TEXT_COLOR; }
#TemplateList::item:hover { background-color: @DARK_THREE; }
#TemplateList::item:selected { background-color: @PRIMARY_COLOR; color: @LIGHT_TWO; font-weight: bold; }

#SectionTitle { color: @TEXT_COLOR; font-size: 16pt; font-weight: bold; margin-bottom: 5px; }
#SectionLabel { color: @TEXT_COLOR; font-size: 13pt; font-weight: 600; }
#OptionLabel { color: @TEXT_COLOR; font-size: 10pt; }
#StatsLabel { color: @SUBTLE_TEXT_COLOR; font-size: 10pt; }
#MarketCode, #CurrencySymbol { color: @TEXT_COLOR; font-size: 11pt; font-weight: bold; }
#ColorNotice { color: @WARNING_COLOR; font-size: 10pt; background: transparent; }
#PlaceholderTitle { color: @TEXT_COLOR; font-size: 18pt; font-weight: bold; margin-bottom: 10px; }
#PlaceholderText { color: @SUBTLE_TEXT_COLOR; font-size: 12pt; }
)";

constexpr char16_t CONTROLS[] =
    uR"(
#SearchInput, #TemplateNameInput { background-color: @DARK_ONE; color: @TEXT_COLOR; border: 1px solid @DARK_THREE;
                                   border-radius: 8px; }
#SearchInput { padding: 10px 12px; font-size: 11pt; }
#TemplateNameInput { padding: 12px 15px; font-size: 12pt; font-weight: 500; }
#SearchInput:focus, #TemplateNameInput:focus { border: 2px solid @PRIMARY_COLOR; }

#PriceInput, #ScaleInput, #PriceAdjustInput { background-color: @DARK_ONE; color: @TEXT_COLOR;
                                              border: 1px solid @DARK_THREE; border-radius: 6px; padding: 6px;
                                              font-size: 11pt; font-weight: bold; }
#PriceInput { background-color: @DARK_TWO; }
#PriceInput:focus, #ScaleInput:focus, #PriceAdjustInput:focus { border: 2px solid @PRIMARY_COLOR; }
#PriceInput:hover, #ScaleInput:hover, #PriceAdjustInput:hover { border-color: @PRIMARY_LIGHT; }
#ScaleInput:disabled { color: @BORDER_HOVER_COLOR; border-color: @DARK_THREE; }

QPushButton#ActionButton { background-color: @DARK_THREE; color: @TEXT_COLOR; padding: 8px 12px; font-size: 10pt;
                           font-weight: bold; border: none; border-radius: 6px; }
QPushButton#ActionButton:hover { background-color: @ACTION_BUTTON_HOVER_BG; color: @LIGHT_TWO; }
QPushButton#ActionButton:pressed { background-color: @PRIMARY_COLOR; }
QPushButton#ActionButton:disabled { background-color: @ACTION_BTN_DISABLED__HOVER; }

QCheckBox:disabled { color: @BORDER_HOVER_COLOR; }
QCheckBox::indicator { width: 20px; height: 20px; border: none; background: none; }
QCheckBox::indicator:unchecked { image: url(:/check-box/off.png); }
QCheckBox::indicator:checked { image: url(:/check-box/on.png); }
QCheckBox::indicator:focus { width: 16px; height: 16px; border: 2px solid @LIGHT_TWO; border-radius: 6px; }
)";

}  // namespace

QString templates_style() { return AppConfig::style(PANELS) + AppConfig::style(CONTROLS); }
