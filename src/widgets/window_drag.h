#pragma once

class QWidget;

enum class Maximized { Stays, Moves };

/// Lets the user move a frameless window by dragging any area without controls. The system moves the window if it can,
/// and may snap it to the edges of the screen. With Maximized::Moves, dragging a maximized window restores it.
void make_draggable(QWidget& window, Maximized maximized = Maximized::Stays);
