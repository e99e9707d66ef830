#pragma once

#include <QVariant>

class QWidget;

/// Sets a property that style sheets use in selectors. Updates the widget's style only if the value has changed,
/// because that is expensive.
void set_style_property(QWidget* widget, const char* property, const QVariant& value);
