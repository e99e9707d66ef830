#include "foundation/app_paths.h"

#include "foundation/files.h"
#include "foundation/user_folders.h"

#include <QDir>

#include <stdexcept>

using namespace Qt::StringLiterals;

QString AppPaths::BASE_DIR() { return user_folders::home() + u"/Vantrelle"_s; }
QString AppPaths::UPLOADER_DIR() { return BASE_DIR() + u"/Loomwright"_s; }
QString AppPaths::LOGS_DIR() { return UPLOADER_DIR() + u"/logs"_s; }
QString AppPaths::CHROME_PROFILE() { return UPLOADER_DIR() + u"/chrome_profile"_s; }
QString AppPaths::DB_FILE() { return UPLOADER_DIR() + u"/data.db"_s; }
QString AppPaths::PRICES_FILE() { return UPLOADER_DIR() + u"/price_defaults.json"_s; }
QString AppPaths::COLORS_FILE() { return UPLOADER_DIR() + u"/color_preferences.json"_s; }
QString AppPaths::TEMPLATES_FILE() { return UPLOADER_DIR() + u"/templates.json"_s; }
QString AppPaths::APP_SETTINGS() { return UPLOADER_DIR() + u"/app_settings.conf"_s; }

void AppPaths::init_dirs() {
    for (const QString& folder : {BASE_DIR(), UPLOADER_DIR(), LOGS_DIR(), CHROME_PROFILE()}) {
        if (!QDir().mkpath(folder))
            throw std::runtime_error("The folder " + folder.toStdString() + " cannot be created.");
        files::make_private(folder);
    }
}
