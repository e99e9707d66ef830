#pragma once

class QWidget;

/// Lets a spin box, combo box or slider turn with the mouse wheel only while it has the keyboard focus; otherwise the
/// wheel scrolls the page. Scrolling past such a control would change a price or a template unseen.
void ignore_wheel_without_focus(QWidget* control);

/// Leaves the wheel to the page always: for tabs, over which the pointer still stands when the reader scrolls on.
void ignore_wheel(QWidget* control);
