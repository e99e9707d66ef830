#include "widgets/plain_tooltip.h"

#include "foundation/text.h"

#include <QWidget>

void set_plain_tooltip(QWidget& widget, const QString& text) {
    widget.setToolTip(text::plain_tooltip(text));
    widget.setAccessibleDescription(text);
}
