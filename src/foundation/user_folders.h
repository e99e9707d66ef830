#pragma once

#include <QString>

/// Where the system keeps this user's files. The environment decides, so that a test has folders of its own.
namespace user_folders {

QString home();
QString local_data();  ///< for what this computer alone needs; may be empty

}  // namespace user_folders
