#pragma once

#include "foundation/app_config.h"

#include <QPushButton>

/// A push button that shows where the space bar would click. In a narrow row it can do without its text.
class Button : public QPushButton {
public:
    using QPushButton::QPushButton;

    QSize sizeHint() const override;

    void set_text_shown(bool is_shown);  ///< without it, the button keeps its icon, and the text as its tooltip
    bool is_text_shown() const { return is_text_shown_; }
    int width_of_text() const;  ///< that it takes more with its text than without; 0 when it takes none

protected:
    void initStyleOption(QStyleOptionButton* option) const override;
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    bool needs_gap() const;
    QSize size_with_text() const;
    QSize size_without_text() const;

    bool is_text_shown_ = true;
};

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

Button* make_button(const ButtonParts& parts);

/// Shows another icon on a button that was made with a sign.
void set_sign(QPushButton& button, const QString& icon);

/// Shows another text and icon on a button whose meaning has changed, such as Run All that now pauses.
void set_face(QPushButton& button, const QString& text, const QString& icon,
              const QString& icon_color = AppConfig::LIGHT_TWO);
