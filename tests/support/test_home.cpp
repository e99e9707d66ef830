#include "support/test_home.h"

#include <QDir>

#include <stdexcept>

namespace {

void set_variable(const char* name, const QString& value) {
#ifdef Q_OS_WIN
    // _putenv_s() can't represent all Unicode paths on Windows.
    _wputenv_s(QString::fromLatin1(name).toStdWString().c_str(), value.toStdWString().c_str());
#else
    qputenv(name, value.toLocal8Bit());
#endif
}

}  // namespace

TestHome::TestHome() : folder_(QDir::tempPath() + QStringLiteral("/Jürgen 日本 XXXXXX")) {
    if (!folder_.isValid()) throw std::runtime_error("Could not create a temporary home folder for the test.");
    const QString home = folder_.path();
    for (const char* const variable : {"HOME", "USERPROFILE", "LOCALAPPDATA", "XDG_RUNTIME_DIR"})
        set_variable(variable, home);
    set_variable("XDG_DATA_HOME", home + QStringLiteral("/.local/share"));
    set_variable("XDG_CONFIG_HOME", home + QStringLiteral("/.config"));
    set_variable("XDG_CACHE_HOME", home + QStringLiteral("/.cache"));
}
