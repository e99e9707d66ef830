#include "foundation/user_folders.h"

#include <QDir>
#include <QStandardPaths>

namespace {

/// Qt asks Windows first, which heeds no variable.
QString folder(const char* variable, const QString& or_else) {
    const QString path = QDir::fromNativeSeparators(qEnvironmentVariable(variable));
    return QDir::isAbsolutePath(path) && QDir(path).exists() ? path : or_else;
}

}  // namespace

QString user_folders::home() { return folder("USERPROFILE", QDir::homePath()); }

QString user_folders::local_data() {
    return folder("LOCALAPPDATA", QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
}
