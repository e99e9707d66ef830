#pragma once

#include <QString>

/// The folder in which Chrome keeps its data.
namespace webdriver::profile {

/// Before each start the driver rewrites some of Chrome's settings, and it refuses files that it can't read. One that
/// it was ended in the middle of would keep every later browser from starting; without it, Chrome begins a new one.
void remove_damaged_settings(const QString& folder);

}  // namespace webdriver::profile
