#pragma once

class QWidget;

/// Leaves the wheel to the page on which a drop-down list, a slider or tabs stand: the pointer still rests on what was
/// used last when the reader scrolls on, and a template would change unseen.
void ignore_wheel(QWidget* control);

/// Lets a control in a dialog, where nothing scrolls, turn with the wheel while it has the keyboard focus.
void ignore_wheel_without_focus(QWidget* control);
