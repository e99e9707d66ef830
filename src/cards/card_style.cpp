#include "cards/card_style.h"

#include "foundation/app_config.h"

QString card_style() {
    return AppConfig::style(
        uR"(
        QFrame#CardWidget { background: @DARK_TWO; border-radius: 8px; border: 2px solid transparent; padding: 0px; }
        QFrame#CardWidget:hover { border: 2px solid @DARK_THREE; }
        QFrame#CardWidget[selected="true"] { border: 2px solid @PRIMARY_COLOR; }
        QFrame#CardWidget[error_state="true"] { border: 2px solid @DANGER_COLOR; }
        QFrame#HeaderFrame { border-radius: 6px; }
        QFrame#ContentFrame { border-bottom-left-radius: 6px; border-bottom-right-radius: 6px;
                              border-top: 1px solid @DARK_THREE; }

        QFrame#CardWidget QLabel { color: @TEXT_COLOR; font-family: "@PRIMARY_FONT"; font-size: 13pt; background: transparent; }
        QFrame#CardWidget QLabel#CardTitle { font-weight: 600; }
        QFrame#CardWidget QLabel#CharCounterLabel, QFrame#CardWidget QLabel#TranslationStatusLabel,
        QFrame#CardWidget QLabel#TemplateNote, QFrame#CardWidget QLabel#StatusReasonLabel {
            font-size: 9pt; color: @SUBTLE_TEXT_COLOR; }
        QFrame#CardWidget QLabel#TemplateNote[warning="true"] { color: @WARNING_COLOR; }
        QFrame#CardWidget QLabel#CharCounterLabel[state="ok"] { color: @SUCCESS_COLOR; }
        QFrame#CardWidget QLabel#CharCounterLabel[state="error"] { color: @DANGER_COLOR; }
        QFrame#CardWidget QLabel#LanguageStatusIndicator { background: @COLOR_WHITE_GRAY; color: @COLOR_DARK_GRAY;
            border-radius: 4px; border: 2px solid transparent; }
        QFrame#CardWidget QLabel#LanguageStatusIndicator:hover { background: @COLOR_MEDIUM_GRAY; }
        QFrame#CardWidget QLabel#LanguageStatusIndicator[status="ok"] { background: @SUCCESS_COLOR; color: @LIGHT_TWO; }
        QFrame#CardWidget QLabel#LanguageStatusIndicator[status="ok"]:hover { background: @SUCCESS_COLOR_DARK; }
        QFrame#CardWidget QLabel#LanguageStatusIndicator[status="error"] { background: @DANGER_COLOR; color: @LIGHT_TWO; }
        QFrame#CardWidget QLabel#LanguageStatusIndicator[status="error"]:hover { background: @DANGER_COLOR_DARK; }
        QFrame#CardWidget QLabel#LanguageStatusIndicator[selected="true"] { border-color: @PRIMARY_COLOR;
            background: @PRIMARY_COLOR; color: @LIGHT_TWO; }
        QFrame#CardWidget QLabel#EditModeBadge { background: @WARNING_COLOR; color: @DARK_ONE; border-radius: 6px;
            padding: 2px 5px; font-size: 9pt; font-weight: 700; }

        QFrame#CardWidget QLabel#Thumbnail { border-radius: 5px; border: 2px solid transparent; }
        QFrame#CardWidget QLabel#Thumbnail:hover, QFrame#CardWidget QLabel#Thumbnail:focus { border-color: @PRIMARY_COLOR; }
        QFrame#CardWidget QLabel#ImagePathLabel { font-size: 8pt; color: @SUBTLE_TEXT_COLOR; }
        QFrame#CardWidget QLabel#ImageInfoLabel { font-size: 10pt; color: @SUBTLE_TEXT_COLOR; }

        QFrame#CardWidget QPushButton { background: transparent; color: @TEXT_COLOR; border: none; border-radius: 5px;
            padding: 5px; }
        QFrame#CardWidget QPushButton:hover { background: @DARK_THREE; }
        QFrame#CardWidget QPushButton:disabled { color: @SUBTLE_TEXT_COLOR; }
        QFrame#CardWidget QPushButton#ActionButton[active="true"] { background: @DARK_FOUR; color: @PRIMARY_LIGHT; }
        QFrame#CardWidget QPushButton#ThumbnailRemoveButton { color: @SUBTLE_TEXT_COLOR; border-radius: 4px;
            font-size: 9pt; font-weight: bold; }
        QFrame#CardWidget QPushButton#ThumbnailRemoveButton:hover { background: @DARK_THREE; color: @DANGER_COLOR; }
        QFrame#CardWidget QPushButton#ClearCurrentBtn, QFrame#CardWidget QPushButton#ClearAllBtn { font-weight: bold; }
        QFrame#CardWidget QPushButton#CopyAllButton { border-radius: 11px; padding: 0; }
        QFrame#CardWidget QPushButton#CopyAllButton:hover { background: @DARK_FOUR; }
        QFrame#CardWidget QPushButton#TranslateButton { border: 1px solid @TEXT_COLOR; padding: 5px 10px; }
        QFrame#CardWidget QPushButton#TranslateButton:hover { color: @PRIMARY_LIGHT; border-color: @PRIMARY_LIGHT; }
        QFrame#CardWidget QPushButton#TranslateButton:disabled { background: @DARK_ONE; }

        QFrame#CardWidget QTabWidget::tab-bar { alignment: center; }
        QFrame#CardWidget QTabWidget::pane { border: none; }
        QFrame#CardWidget QTabBar::tab { background: transparent; color: @SUBTLE_TEXT_COLOR; font-size: 13pt; font-weight: 600;
            padding: 8px 15px; margin: 2px; border-radius: 6px; }
        QFrame#CardWidget QTabBar::tab:hover { background: @DARK_THREE; color: @TEXT_COLOR; }
        QFrame#CardWidget QTabBar::tab:selected { background: @PRIMARY_COLOR; color: @LIGHT_TWO; }

        QFrame#CardWidget QLineEdit, QFrame#CardWidget QTextEdit { background: @DARK_ONE; border: 1px solid @DARK_THREE;
            color: @TEXT_COLOR; border-radius: 5px; padding: 3px; font-size: 13pt; }
        QFrame#CardWidget QLineEdit:hover, QFrame#CardWidget QTextEdit:hover { border: 1px solid @PRIMARY_LIGHT; }
        QFrame#CardWidget QLineEdit:focus, QFrame#CardWidget QTextEdit:focus { border: 1px solid @PRIMARY_COLOR; }
        QFrame#CardWidget QLineEdit[error="true"], QFrame#CardWidget QTextEdit[error="true"] {
            border: 1px solid @DANGER_COLOR; }
        QFrame#CardWidget QTextEdit { max-height: 100px; }
        QFrame#CardWidget QLineEdit#GlobalLineEdit { background: transparent; border: 1px solid transparent; }
        QFrame#CardWidget QLineEdit#GlobalLineEdit:hover { background: @DARK_ONE; border: 1px solid @DARK_THREE; }
        QFrame#CardWidget QLineEdit#GlobalLineEdit:focus { background: @DARK_ONE; border: 1px solid @PRIMARY_COLOR; }
        QFrame#CardWidget QLineEdit#GlobalLineEdit[error="true"] { border: 1px solid @DANGER_COLOR; }

        QFrame#CardWidget QFrame#CopyControlsFrame { background: @DARK_ONE; border-radius: 6px; padding: 10px; }
        QFrame#CopyControlsFrame QLabel { font-size: 10pt; color: @SUBTLE_TEXT_COLOR; }
        QFrame#CardWidget QFrame#CopyControlsFrame QPushButton { background: @DARK_THREE; color: @TEXT_COLOR;
            padding: 8px 12px; font-family: "@PRIMARY_FONT"; font-size: 9pt; font-weight: bold; border-radius: 6px; }
        QFrame#CardWidget QFrame#CopyControlsFrame QPushButton:hover { background: #555555; }

        QFrame#CardWidget QComboBox#LanguageComboBox { background: transparent; color: @TEXT_COLOR;
            border: 1px solid @DARK_THREE; border-radius: 8px; padding: 10px 0 10px 12px; font-size: 11pt;
            font-weight: 600; }
        QFrame#CardWidget QComboBox#LanguageComboBox:hover, QFrame#CardWidget QComboBox#LanguageComboBox:focus {
            border-color: @PRIMARY_LIGHT; background: @DARK_THREE; }
        QFrame#CardWidget QComboBox#LanguageComboBox::drop-down { border: none; subcontrol-origin: padding;
            subcontrol-position: center right; width: 34px; }
        QFrame#CardWidget QComboBox#LanguageComboBox::down-arrow { image: none; width: 0; height: 0; }
        QFrame#CardWidget QCheckBox::indicator { width: 18px; height: 18px; border: 2px solid @DARK_THREE; border-radius: 4px;
            background: @DARK_ONE; }
        QFrame#CardWidget QCheckBox::indicator:hover { border: 2px solid @PRIMARY_LIGHT; }
        QFrame#CardWidget QCheckBox::indicator:focus { border: 2px solid @PRIMARY_LIGHT; }
        QFrame#CardWidget QCheckBox::indicator:checked { background: @PRIMARY_COLOR; border: 2px solid @PRIMARY_COLOR; }
        QFrame#CardWidget QCheckBox::indicator:checked:focus { border: 2px solid @LIGHT_TWO; }
        QFrame#CardWidget QProgressBar#AutomationProgressBar { border: none; border-radius: 3px; background: @DARK_THREE;
            text-align: center; }
        QFrame#CardWidget QProgressBar#AutomationProgressBar::chunk { background: @PRIMARY_COLOR; border-radius: 3px; }
    )");
}
