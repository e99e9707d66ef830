#pragma once

class QWidget;

/// Qt hands the keyboard focus of a control that is disabled or hidden on to the next one, where the user's next key
/// would do what nobody meant: replace a text, for example. These two give it to the control's parent instead.
void set_enabled(QWidget& control, bool enabled);
void set_visible(QWidget& control, bool visible);
