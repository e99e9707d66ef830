#pragma once

#include <QString>

/// Profile folder of the automation's browser, which contains its cookies and sign-in.
namespace browser_profile {

/// Renames the profile folder, so that the next browser starts with an empty one. This is fast even for large folders.
/// Returns the new path, or an empty string if there was no profile. Throws TaskFailure if renaming fails.
QString move_away();

/// Deletes a folder renamed by move_away(). Throws TaskFailure if some files can't be deleted; remove_leftovers() can
/// delete them later.
void remove(const QString& folder);
void remove_leftovers();  ///< deletes what is left of folders renamed by move_away(), as far as possible

}  // namespace browser_profile
