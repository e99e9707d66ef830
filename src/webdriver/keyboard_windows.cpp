#include "webdriver/keyboard.h"

namespace webdriver::keyboard {

void prevent_focus_steal(qint64) {}  // on Windows, automated clicks don't move the keyboard focus

}  // namespace webdriver::keyboard
