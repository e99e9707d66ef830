#pragma once

#include <QChar>

/// Code points by which WebDriver represents special keys in typed text.
namespace webdriver::keys {

inline constexpr QChar TAB{0xE004};
inline constexpr QChar RETURN{0xE006};
inline constexpr QChar ESCAPE{0xE00C};
inline constexpr QChar HOME{0xE011};
inline constexpr QChar ARROW_LEFT{0xE012};
inline constexpr QChar ARROW_RIGHT{0xE014};

}  // namespace webdriver::keys
