#pragma once

#include <QString>

/// The current user's standard folders. Environment variables can replace them in tests.
namespace user_folders {

QString home();
QString local_data();  ///< folder for data that only this computer needs; empty if there is none

}  // namespace user_folders
