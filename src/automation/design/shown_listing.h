#pragma once

#include "automation/design/entered_listing.h"
#include "foundation/ordered_map.h"

#include <QString>
#include <QStringList>

#include <optional>

/// Values in a product's editor; nullopt or empty if the editor doesn't show them.
struct ShownEditor {
    std::optional<QStringList> fit_types{};  ///< ticked fit types
    std::optional<QStringList> colors{};
    OrderedMap<QString> prices{};  ///< prices by market, in the page's format
    std::optional<QString> background_color{};
    std::optional<bool> has_front{};  ///< whether the front has artwork; nullopt while the artwork may still be loading
    std::optional<bool> has_back{};
    std::optional<int> scale{};  ///< scale in percent on the side where the run has placed the artwork
};

/// Values that a run has read on a design's page. Some may be missing.
struct ShownListing {
    OrderedMap<QStringList> markets{};  ///< ticked markets by product

    /// Unticked markets by product, if the product dialog shows which ones are ticked. Those that an edit then ticks
    /// are new to the design.
    OrderedMap<QStringList> unticked_markets{};

    /// Markets by product that are still ticked although the run should have unticked them.
    OrderedMap<QStringList> unremoved_markets{};

    OrderedMap<ShownEditor> editors{};  ///< editors by product ID
    EnteredTexts texts{};
};
