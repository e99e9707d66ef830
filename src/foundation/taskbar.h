#pragma once

#include <qwindowdefs.h>

/// Gives the program a place of its own in the Windows taskbar, under its own name and icon. Other systems know it by
/// its window.
void set_taskbar_identity();

/// Lets a click on the window's button in the taskbar minimise it. Windows grants that only to windows that have a
/// system frame or ask for it; elsewhere every window has it.
void let_taskbar_minimise(WId window);
