#include "foundation/user_folders.h"

#include <QDir>
#include <QStandardPaths>

QString user_folders::home() { return QDir::homePath(); }

// Not AppLocalDataLocation: that one changes as soon as the application has a name.
QString user_folders::local_data() { return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation); }
