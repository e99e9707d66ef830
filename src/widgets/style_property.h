#pragma once

#include <QVariant>

class QWidget;

/// Sets a property that the style sheet selects on, and has the widget drawn anew if it changed. Polishing is dear:
/// loading a card sets some sixty of them.
void set_look(QWidget* widget, const char* property, const QVariant& value);
