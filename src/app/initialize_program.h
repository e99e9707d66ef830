#pragma once

/// Prepares everything that the main window depends on, in the required order. Throws if the program can't start.
void initialize_program();
