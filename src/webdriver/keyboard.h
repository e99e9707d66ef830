#pragma once

#include <QtGlobal>

/// The seller's keyboard. One file for each system.
namespace webdriver::keyboard {

/// To be called before an automated click. Under X11 the browser asks for the keyboard then, unless it believes that it
/// has it, and what the seller types elsewhere would end up in its page. Without an X display nothing happens.
void keep_from_browser(qint64 browser_pid);

}  // namespace webdriver::keyboard
