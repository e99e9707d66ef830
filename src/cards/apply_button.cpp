#include "cards/apply_button.h"

#include "widgets/button.h"

#include <QPushButton>

using namespace Qt::StringLiterals;

QPushButton* make_apply_button(const CardValueKind& value, int language) {
    QPushButton* const button = make_button(
        {.icon = u"fa5s.plus-circle"_s, .icon_color = AppConfig::SUBTLE_TEXT_COLOR, .object_name = u"CopyAllButton"_s});
    set_apply_button_description(*button, value, language);
    button->setFixedSize(22, 22);
    // Makes Tab skip this button, so that it moves directly from one text field to the next.
    if (value.kind == CardValueKind::Text) button->setFocusPolicy(Qt::NoFocus);
    return button;
}

void set_apply_button_description(QPushButton& button, const CardValueKind& value, int language) {
    const QString value_name =
        language < 0 ? value.name() : u"%1 (%2)"_s.arg(value.name(), language_code(language).toUpper());
    const QString name = u"Apply this %1 to all other selected listings"_s.arg(value_name);
    button.setAccessibleName(name);
    button.setToolTip(name);
}
