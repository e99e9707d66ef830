#pragma once

/// Gives the program a place of its own in the Windows taskbar, under its own name and icon. Other systems know it by
/// its window.
void set_taskbar_identity();
