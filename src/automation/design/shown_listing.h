#pragma once

#include "automation/design/entered_listing.h"
#include "foundation/ordered_map.h"

#include <QString>
#include <QStringList>

#include <optional>

/// What a product's editor shows. What it doesn't tell is none.
struct ShownEditor {
    std::optional<QStringList> fit_types{};  ///< the ticked ones
    std::optional<QStringList> colors{};
    OrderedMap<QString> prices{};  ///< by market, as their fields say it
    std::optional<QString> background_color{};
    std::optional<bool> has_front{};  ///< artwork; what may still come is no answer
    std::optional<bool> has_back{};
    std::optional<int> scale{};  ///< percent, on the side that the run has placed the artwork on
};

/// What a design's page shows of its listing, as far as somebody has looked.
struct ShownListing {
    OrderedMap<QStringList> markets{};  ///< by product; those that are ticked

    /// Those that were seen not to be, in a dialog that shows what is ticked: what an edit ticks among them is new.
    OrderedMap<QStringList> free_markets{};

    OrderedMap<QStringList> unwanted_markets{};  ///< ticked though the run was to take them out

    OrderedMap<ShownEditor> editors{};  ///< by product
    EnteredTexts texts{};
};
