#include "foundation/app_paths.h"

#include <QDir>

#include <stdexcept>

QString AppPaths::BASE_DIR() { return QDir::homePath() + QStringLiteral("/Vantrelle"); }
QString AppPaths::UPLOADER_DIR() { return BASE_DIR() + QStringLiteral("/Loomwright"); }
QString AppPaths::LOGS_DIR() { return UPLOADER_DIR() + QStringLiteral("/logs"); }
QString AppPaths::CHROME_PROFILE() { return UPLOADER_DIR() + QStringLiteral("/chrome_profile"); }
QString AppPaths::DB_FILE() { return UPLOADER_DIR() + QStringLiteral("/data.db"); }
QString AppPaths::PRICES_FILE() { return UPLOADER_DIR() + QStringLiteral("/price_defaults.json"); }
QString AppPaths::COLORS_FILE() { return UPLOADER_DIR() + QStringLiteral("/color_preferences.json"); }
QString AppPaths::TEMPLATES_FILE() { return UPLOADER_DIR() + QStringLiteral("/templates.json"); }
QString AppPaths::APP_SETTINGS() { return UPLOADER_DIR() + QStringLiteral("/app_settings.conf"); }

void AppPaths::init_dirs() {
    for (const QString& folder : {BASE_DIR(), UPLOADER_DIR(), LOGS_DIR(), CHROME_PROFILE()}) {
        if (!QDir().mkpath(folder))
            throw std::runtime_error("The folder " + folder.toStdString() + " cannot be created.");
    }
}
