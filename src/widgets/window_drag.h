#pragma once

class QWidget;

enum class Maximized { Stays, Moves };

/// Has a window without a system frame follow the pointer that pulls at it, wherever no control takes the press. The
/// system moves it where it can, and snaps it at the screen's edges.
void make_draggable(QWidget& window, Maximized maximized = Maximized::Stays);
