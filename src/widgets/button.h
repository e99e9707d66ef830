#pragma once

#include "foundation/app_config.h"

#include <QString>

class QPushButton;

/// What a push button shows and does. Every push button of the program is made by make_button(), so that none of them
/// forgets the pointing hand or its name for screen readers.
struct ButtonParts {
    QString text = {};  ///< as it stands: "&" is no shortcut
    QString icon = {};  ///< its name in the icon font
    QString icon_color = AppConfig::LIGHT_TWO;
    QString sign = {};                 ///< an icon in place of the text, in the colours of the style sheet
    QString look = {};                 ///< the object name by which the style sheets know it: "PrimaryButton"
    QString name = {};                 ///< what it does, for one without a text: its tooltip and accessible name
    QString tooltip = {};              ///< where it says more than the name
    bool double_click_is_one = false;  ///< for what must not be done twice by an impatient hand
};

QPushButton* make_button(const ButtonParts& parts);

/// Shows another icon on a button that was made with a sign.
void set_sign(QPushButton& button, const QString& icon);

/// Shows another text and icon on a button whose meaning has changed, such as Run All that now pauses.
void set_face(QPushButton& button, const QString& text, const QString& icon,
              const QString& icon_color = AppConfig::LIGHT_TWO);
