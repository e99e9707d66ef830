#pragma once

#include <QTest>

#include <stdexcept>

/// Shows a window and waits until it takes keys and clicks.
inline void show_active(QWidget& window) {
    window.show();
    window.activateWindow();
    if (!QTest::qWaitForWindowActive(&window, 60000)) throw std::runtime_error("The window was never active.");
}
