#pragma once

/// Prepares the debug log, the data folders and the settings file. Throws if a data folder can't be created.
void initialize_program();
