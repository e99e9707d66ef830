#pragma once

#include <QString>

/// The folder in which Chrome keeps its data.
namespace webdriver::profile {

/// Puts right what a browser has left that was ended by force. Before each start the driver rewrites some of Chrome's
/// settings, and it refuses files that it can't read: one that was cut short would keep every later browser from
/// starting, and without it Chrome begins a new one. And Chrome would ask at each start whether to restore the pages.
void make_ready(const QString& folder);

}  // namespace webdriver::profile
