#include "catalog/user_catalog.h"

#include "foundation/app_paths.h"

UserCatalog::UserCatalog() : prices(AppPaths::PRICES_FILE()), colors(AppPaths::COLORS_FILE()) {}

void UserCatalog::load() {
    prices.load();
    colors.load();
}

bool UserCatalog::retry_unread_files() {
    prices.retry_load();
    colors.retry_load();
    return prices.are_known();
}
