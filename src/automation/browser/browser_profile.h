#pragma once

#include <QString>

/// The folder in which the automation's browser keeps its cookies, and with them its sign-in.
namespace browser_profile {

/// Puts the folder out of the browser's reach at once, however large it is. Gives its new path, an empty one when there
/// was none. Throws TaskFailure.
QString set_aside();

/// Deletes a folder that was set aside; throws as well. What stays goes at the next start.
void remove(const QString& folder);
void remove_leftovers();  ///< of earlier runs

}  // namespace browser_profile
