#pragma once

#include <QString>

/// The ChromeDriver that users put beside the program.
namespace local_driver {

extern const QString FILE_NAME;
extern const QString PLATFORM;  ///< what its maker calls this system

QString folder();                                              ///< where it belongs; users may have deleted that
QString find(const QString& folder = local_driver::folder());  ///< an empty path when there is none

}  // namespace local_driver
