#pragma once

#include "foundation/app_config.h"

#include <QPushButton>

/// Push button with a visible keyboard focus. Its text can be hidden in a narrow row.
class Button : public QPushButton {
public:
    using QPushButton::QPushButton;

    QSize sizeHint() const override;

    void set_text_shown(bool is_shown);  ///< shows or hides the text; a hidden text becomes the default tooltip
    bool is_text_shown() const { return is_text_shown_; }
    int width_of_text() const;  ///< width saved by hiding the text; 0 if the button is hidden and takes up no room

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

/// Parameters of make_button(), which creates a push button with the hand cursor.
struct ButtonParts {
    QString text = {};  ///< shown literally; "&" doesn't mark a shortcut
    QString icon = {};  ///< name of an icon in the icon font, such as "fa5s.copy"
    QString icon_color = AppConfig::LIGHT_TWO;
    QString glyph = {};                 ///< name of an icon to show as the text, so that the style sheet can color it
    QString object_name = {};           ///< name used in style sheets, such as "PrimaryButton"
    QString name = {};                  ///< accessible name and default tooltip of a button without text
    QString tooltip = {};               ///< replaces `name` as the tooltip
    bool ignores_double_click = false;  ///< for actions that a double click must not trigger twice
};

Button* make_button(const ButtonParts& parts);

/// Changes the icon of a button that was created with a glyph.
void set_glyph(QPushButton& button, const QString& icon);

void set_text_and_icon(QPushButton& button, const QString& text, const QString& icon,
                       const QString& icon_color = AppConfig::LIGHT_TWO);
