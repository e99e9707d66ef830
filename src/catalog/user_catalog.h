#pragma once

#include "catalog/preferred_colors.h"
#include "catalog/user_prices.h"

/// What the user has made of the catalogue: prices and preferred colours, each with its file. GUI thread only.
struct UserCatalog {
    UserCatalog();
    void load();  ///< a file that is missing or makes no sense changes nothing

    /// Reads the files that could not be read, because another program held them, and keeps what was changed since. A
    /// save does the same. False while the prices are not yet the user's.
    bool retry_unread_files();

    UserPrices prices;
    PreferredColors colors;
};
