#pragma once

/// Everything that must stand before a window exists, in its order. main() calls it first; nothing of it happens in
/// static initialisers. Throws when the program cannot start.
void load_program();
