#include "catalog/user_catalog.h"

#include "foundation/app_paths.h"
#include "foundation/debug_log.h"

using namespace Qt::StringLiterals;

UserCatalog::UserCatalog() : prices(AppPaths::PRICES_FILE()), colors(AppPaths::COLORS_FILE()) {}

void UserCatalog::load() {
    prices.load();
    log_debug(u"launch_main_app: Custom prices loaded"_s);
    colors.load();
    log_debug(u"launch_main_app: Preferred colors loaded"_s);
}

bool UserCatalog::retry_failed_reads() {
    prices.retry_load();
    colors.retry_load();
    return prices.are_loaded();
}
