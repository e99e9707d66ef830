#pragma once

#include <QString>

/// Which login the browser is signed in with. It is noted beside the browser's own data and goes when that is cleared;
/// nobody can read the address in it.
namespace browser_account {

void remember(const QString& email);
void forget();

/// False also when nothing is noted.
bool is_another(const QString& email);

}  // namespace browser_account
