#pragma once

/// Sets the ID that makes the Windows taskbar show the program under its own name and icon. Does nothing on other
/// systems, which identify the program by its window.
void set_taskbar_identity();
