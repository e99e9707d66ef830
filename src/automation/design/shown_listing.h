#pragma once

#include "automation/design/entered_listing.h"
#include "foundation/ordered_map.h"

#include <QString>
#include <QStringList>

#include <optional>

/// Values in a product's editor; nullopt or empty if the editor doesn't show them.
struct ShownEditor {
    std::optional<QStringList> fit_types{};  ///< ticked fit types; nullopt if unknown
    std::optional<QStringList> colors{};
    OrderedMap<QString> prices{};  ///< prices by market, in the page's format
    std::optional<QString> background_color{};
    std::optional<bool> has_front{};  ///< whether the front has artwork; nullopt if unknown
    std::optional<bool> has_back{};
    bool hides_artwork = false;  ///< the side for which the run has uploaded artwork could not be opened
    /// Whether uploaded artwork that seems to be missing may still be there, for example as part of another image.
    bool may_hide_upload = false;

    // Values of the side where the run places artwork
    bool is_back = false;
    std::optional<int> scale{};  ///< in percent
    QString images{};            ///< URLs of the images; empty if none are known
};

/// Values that a run has read on a design's page. Some may be missing.
struct ShownListing {
    OrderedMap<QStringList> markets{};  ///< ticked markets by product

    /// Markets by product that were unticked before the run changed anything. If the run ticks one of them, the market
    /// counts as new to the design. Empty if the product dialog doesn't show which markets are ticked.
    OrderedMap<QStringList> unticked_markets{};

    /// Markets by product that are still ticked although the run should have unticked them.
    OrderedMap<QStringList> unremoved_markets{};

    OrderedMap<ShownEditor> editors{};  ///< editors by product ID
    EnteredTexts texts{};
};
