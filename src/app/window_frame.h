#pragma once

#include <qwindowdefs.h>

/// Has the system treat a window without a visible frame like every other one: it snaps at the screen's edges, and a
/// click on its button in the taskbar minimises it. Windows wants to be asked for that; one file for each system.
void join_desktop(WId window);
