#pragma once

#include <QString>

/// Location of ChromeDriver: the `drivers` folder beside the program, where users can put it, or the system's search
/// path.
namespace local_driver {

extern const QString FILE_NAME;
extern const QString PLATFORM;  ///< name of this platform in Google's downloads, such as "win64"

QString folder();                                              ///< folder for the user's ChromeDriver; may not exist
QString find(const QString& folder = local_driver::folder());  ///< path of the newest driver; empty if there is none

/// Returns the full path of the ChromeDriver on the system's search path; empty if there is none. Ignores the current
/// folder and the documents folder, because a file that was downloaded there must not be executed.
QString find_on_search_path();

}  // namespace local_driver
