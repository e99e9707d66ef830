#pragma once

#include <QString>

/// The per-user folders and files. Functions, because a test sets HOME before it asks.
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

    static void init_dirs();  ///< for their owner only; throws std::runtime_error when one cannot be created
};
