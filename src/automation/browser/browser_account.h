#pragma once

#include <QString>

/// Which login was last typed into the browser's sign-in page. It is noted beside the browser's own data and goes when
/// that is cleared; nobody can read the address in it.
namespace browser_account {

void remember(const QString& email);

/// False also when nothing is noted.
bool is_another(const QString& email);

}  // namespace browser_account
