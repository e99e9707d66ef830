#pragma once

/// Sets the ID by which the Windows taskbar shows the program under its own name and icon. Does nothing on other
/// systems, which identify the program by its window.
void set_taskbar_identity();
