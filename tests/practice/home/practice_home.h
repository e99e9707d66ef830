#pragma once

/// Fills the user's data folder for a practice run with two listings, their artwork and template, and the login of the
/// practice marketplace. Also enables auto-save, without which the listings wouldn't be loaded. Requires a
/// QGuiApplication to draw the artwork. Throws std::exception if a file can't be written.
void make_practice_home();
