#pragma once

#include "support/wait.h"

#include <QTest>
#include <QWidget>
#include <QWindow>

#include <stdexcept>

/// Shows a window and waits until it takes keys and clicks. QTest's own way would delete what is to be deleted before
/// it has told its last.
inline void show_active(QWidget& window) {
    window.show();
    window.activateWindow();
    if (!wait_for([&] { return window.isVisible() && window.windowHandle() && window.windowHandle()->isActive(); }))
        throw std::runtime_error("The window was never active.");
}
