#include "support/test_home.h"

#include <stdexcept>

TestHome::TestHome() {
    if (!folder_.isValid()) throw std::runtime_error("No temporary folder for the test's home.");
    const QByteArray home = folder_.path().toLocal8Bit();
    qputenv("HOME", home);
    qputenv("USERPROFILE", home);
    qputenv("XDG_RUNTIME_DIR", home);
    qputenv("XDG_DATA_HOME", home + "/.local/share");
    qputenv("XDG_CONFIG_HOME", home + "/.config");
    qputenv("XDG_CACHE_HOME", home + "/.cache");
}
