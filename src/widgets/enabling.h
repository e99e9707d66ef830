#pragma once

class QWidget;

/// Enables or disables a control. Qt hands the keyboard focus of a disabled one on to the next control, where the
/// user's next key would do what nobody meant: replace a text, for example. Here its parent gets the focus.
void set_enabled(QWidget& control, bool enabled);
