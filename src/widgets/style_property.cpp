#include "widgets/style_property.h"

#include <QStyle>
#include <QWidget>

void set_style_property(QWidget* widget, const char* property, const QVariant& value) {
    if (widget->property(property) == value) return;
    widget->setProperty(property, value);
    if (!widget->testAttribute(Qt::WA_WState_Polished)) return;  // Qt will apply the property when it styles the widget
    widget->style()->unpolish(widget);
    widget->style()->polish(widget);
    widget->update();
}
