#include "foundation/user_folders.h"

#include <QDir>
#include <QStandardPaths>

namespace {

/// Returns the folder in an environment variable, or `fallback` if that folder doesn't exist. On Windows, Qt's own
/// functions ask the system first.
QString folder(const char* variable, const QString& fallback) {
    const QString path = QDir::fromNativeSeparators(qEnvironmentVariable(variable));
    return QDir::isAbsolutePath(path) && QDir(path).exists() ? path : fallback;
}

}  // namespace

QString user_folders::home() { return folder("USERPROFILE", QDir::homePath()); }

QString user_folders::local_data() {
    return folder("LOCALAPPDATA", QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
}
