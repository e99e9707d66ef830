#pragma once

#include "automation/design/entered_listing.h"
#include "foundation/ordered_map.h"

#include <QString>
#include <QStringList>

#include <optional>

/// Values in a product's editor; nullopt or empty if the editor doesn't show them.
struct ShownEditor {
    std::optional<QStringList> fit_types{};  ///< checked fit types
    std::optional<QStringList> colors{};
    OrderedMap<QString> prices{};  ///< prices by market, in the page's format
    std::optional<QString> background_color{};
    std::optional<bool> has_front{};  ///< whether the front has artwork; nullopt while the artwork may still be loading
    std::optional<bool> has_back{};
    std::optional<int> scale{};  ///< scale in percent on the side where the run has placed the artwork
};

/// Values that a run has read on a design's page. Some may be missing.
struct ShownListing {
    OrderedMap<QStringList> markets{};  ///< checked markets by product

    /// Unchecked markets by product, if the dialog shows which ones are checked. Those that an edit then checks are new
    /// to the design.
    OrderedMap<QStringList> unchecked_markets{};

    OrderedMap<QStringList> unremoved_markets{};  ///< checked markets that the run should have removed

    OrderedMap<ShownEditor> editors{};  ///< editors by product ID
    EnteredTexts texts{};
};
