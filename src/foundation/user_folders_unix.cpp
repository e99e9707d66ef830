#include "foundation/user_folders.h"

#include <QDir>
#include <QStandardPaths>

QString user_folders::home() { return QDir::homePath(); }

// Don't use AppLocalDataLocation: its path contains the application's name.
QString user_folders::local_data() { return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation); }
