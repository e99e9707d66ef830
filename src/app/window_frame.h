#pragma once

#include <qwindowdefs.h>

/// Makes the system treat a frameless window like any other: it snaps to the edges of the screen, and a click on its
/// taskbar button minimizes it. Only Windows needs this.
void enable_native_window_behavior(WId window);
