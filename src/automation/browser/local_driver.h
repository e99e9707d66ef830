#pragma once

#include <QString>

/// Where a ChromeDriver is: beside the program, where users put one, or on the system's search path.
namespace local_driver {

extern const QString FILE_NAME;
extern const QString PLATFORM;  ///< what its maker calls this system

QString folder();                                              ///< where it belongs; users may have deleted that
QString find(const QString& folder = local_driver::folder());  ///< an empty path when there is none

/// A full path, or an empty one. Never in the current folder nor among the user's documents, where a file that came
/// from elsewhere would be started.
QString find_on_search_path();

}  // namespace local_driver
