#pragma once

/// Fills the user's data folder for a practice run: two listings with artwork, the template that both use, the login
/// of the practice marketplace and the setting that keeps the cards. It needs a QGuiApplication, since it draws.
/// Throws std::exception.
void make_practice_home();
