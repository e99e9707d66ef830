#pragma once

#include <QString>

/// Paths of the program's files and folders for the current user. They are functions, not constants, so that tests can
/// replace the home folder first.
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

    /// Creates the program's folders and makes them private. Throws std::runtime_error if one can't be created.
    static void init_dirs();
};
