#include "widgets/button.h"

#include "foundation/icon_cache.h"
#include "foundation/text.h"
#include "widgets/double_click.h"

#include <QPushButton>

QPushButton* make_button(const ButtonParts& parts) {
    auto* const button = new QPushButton;
    if (parts.sign.isEmpty())
        set_face(*button, parts.text, parts.icon, parts.icon_color);
    else
        set_sign(*button, parts.sign);
    button->setObjectName(parts.look);
    button->setAccessibleName(parts.name);
    button->setToolTip(parts.tooltip.isEmpty() ? parts.name : parts.tooltip);
    button->setCursor(Qt::PointingHandCursor);
    if (parts.double_click_is_one) take_double_click_as_one(button);
    return button;
}

void set_sign(QPushButton& button, const QString& icon) {
    button.setFont(IconCache::text_font());
    button.setText(IconFont::text(icon));
}

void set_face(QPushButton& button, const QString& text, const QString& icon, const QString& icon_color) {
    button.setText(text::escape_mnemonics(text));
    button.setIcon(icon.isEmpty() ? QIcon() : get_cached_icon(icon, icon_color));
}
