#pragma once

#include <QtGlobal>

/// Protects the user's keyboard focus from automated clicks. Implemented in one file for each platform.
namespace webdriver::keyboard {

/// Prevents the browser from taking the keyboard focus on the next automated click. Call this right before each click.
/// Under X11, a browser that believes it has no focus requests it on a click, and text that the user types in another
/// program could end up in the page. Does nothing without an X display.
void prevent_focus_steal(qint64 browser_pid);

}  // namespace webdriver::keyboard
