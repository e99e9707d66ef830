#include "webdriver/keyboard.h"

namespace webdriver::keyboard {

void keep_from_browser(qint64) {}  // here an automated click leaves the keyboard where it is

}  // namespace webdriver::keyboard
