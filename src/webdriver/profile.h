#pragma once

#include <QString>

/// Chrome's user data folder.
namespace webdriver::profile {

/// Repairs Chrome's settings files after the browser was killed. Before each start, ChromeDriver rewrites some of them
/// and fails if it can't parse them, so a truncated file would block every later start. Deletes such files, since
/// Chrome creates new ones, and marks the last exit as normal so that Chrome doesn't offer to restore pages.
void repair(const QString& folder);

}  // namespace webdriver::profile
