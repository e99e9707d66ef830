#pragma once

#include <QString>

class QWidget;

/// Sets a tooltip that shows `text` literally, even if it looks like markup. Also sets `text` as the accessible
/// description: otherwise, screen readers would read out the markup that the tooltip needs.
void set_plain_tooltip(QWidget& widget, const QString& text);
