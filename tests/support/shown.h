#pragma once

#include "support/wait.h"

#include <QTest>
#include <QWidget>
#include <QWindow>

#include <stdexcept>

/// Shows a window and waits until it is active. QTest::qWaitForWindowActive() isn't used because it deletes objects
/// before their pending events have been processed.
inline void show_active(QWidget& window) {
    window.show();
    window.activateWindow();
    if (!wait_for([&] { return window.isVisible() && window.windowHandle() && window.windowHandle()->isActive(); }))
        throw std::runtime_error("The window didn't become active.");
}
