#pragma once

#include <QString>

/// Paths of the program's files and folders for the current user. They are functions, not constants, so that tests can
/// set HOME first.
struct AppPaths {
    static QString BASE_DIR();
    static QString UPLOADER_DIR();
    static QString LOGS_DIR();
    static QString CHROME_PROFILE();
    static QString DB_FILE();
    static QString PRICES_FILE();
    static QString COLORS_FILE();
    static QString TEMPLATES_FILE();
    static QString APP_SETTINGS();

    /// Creates the program's folders, accessible only to their owner. Throws std::runtime_error on failure.
    static void init_dirs();
};
