#pragma once

#include "catalog/preferred_colors.h"
#include "catalog/user_prices.h"

/// The user's own prices and preferred colors, each stored in its own file. For the GUI thread only.
struct UserCatalog {
    UserCatalog();
    void load();  ///< reads prices and colors from their files; uses defaults for what is missing or invalid

    /// Retries reading files that could not be read, for example because another program had locked them. Keeps unsaved
    /// changes. Returns false if the user's prices still could not be read.
    bool retry_failed_reads();

    UserPrices prices;
    PreferredColors colors;
};
