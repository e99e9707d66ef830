#pragma once

class QWidget;

/// Replacements for setEnabled() and setVisible() that move the keyboard focus of a disabled or hidden control to its
/// parent. Qt would move it to the next control, where the user's next keystroke could overwrite text.
void set_enabled(QWidget& control, bool enabled);
void set_visible(QWidget& control, bool visible);
