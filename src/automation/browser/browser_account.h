#pragma once

#include <QString>

/// Account whose login was last entered on the browser's sign-in page. Only a hash of the email address is stored, in
/// the browser's profile, so that it is deleted along with the profile.
namespace browser_account {

void remember(const QString& email);

/// Returns whether `email` differs from the stored account; false if none is stored.
bool is_different(const QString& email);

}  // namespace browser_account
