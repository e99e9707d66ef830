#include "cards/apply_button.h"

#include "widgets/button.h"

#include <QPushButton>

using namespace Qt::StringLiterals;

QPushButton* make_apply_button(const CardValue& value, int language) {
    QPushButton* const button = make_button(
        {.icon = u"fa5s.plus-circle"_s, .icon_color = AppConfig::SUBTLE_TEXT_COLOR, .look = u"CopyAllButton"_s});
    name_apply_button(*button, value, language);
    button->setFixedSize(22, 22);
    if (value.kind == CardValue::Text) button->setFocusPolicy(Qt::NoFocus);  // Tab goes from one text to the next
    return button;
}

void name_apply_button(QPushButton& button, const CardValue& value, int language) {
    const QString what =
        language < 0 ? value.name() : u"%1 (%2)"_s.arg(value.name(), language_code(language).toUpper());
    const QString name = u"Apply this %1 to all other selected listings"_s.arg(what);
    button.setAccessibleName(name);
    button.setToolTip(name);
}
