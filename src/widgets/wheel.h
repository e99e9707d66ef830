#pragma once

class QWidget;

/// Lets the wheel scroll the page instead of changing a drop-down list, slider or tab bar. The control used last is
/// often still under the pointer, and scrolling would change it unnoticed.
void ignore_wheel(QWidget* control);

/// Lets the wheel change a control only while it has the keyboard focus. For dialogs only: on a scrolling page, the
/// wheel should always scroll the page.
void ignore_wheel_without_focus(QWidget* control);
