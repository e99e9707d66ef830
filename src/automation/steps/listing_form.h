#pragma once

#include "automation/design/entered_listing.h"

#include <QString>
#include <QStringList>

class RunContext;

namespace steps {

class DesignPage;

/// Turns the marketplace's translation on or off as the user has chosen. Does nothing if all markets use the page's
/// language, since there is nothing to translate. Returns whether the marketplace is to translate the listing, even if
/// the option could not be set: the card may lack texts in the other languages. Sets `entered.is_translated` to true
/// only if the option was set.
bool handle_translation_option(RunContext& run, QStringList enabled_markets, EnteredListing& entered);

/// Enters the card's texts into the listing form, in each language that languages_to_fill() returns, and records them
/// in `entered`. Throws RunFailedError if the card has no texts in one of them or, before a publication, if the page
/// refuses texts or a new design lacks a title.
void handle_listings(RunContext& run, DesignPage& page, const QStringList& enabled_markets, bool translates,
                     EnteredListing& entered);

/// Restores entered texts that the page has overwritten. A slow page may load the design's old texts only after the new
/// ones were entered. Throws RunFailedError if wrong texts would be published.
void ensure_texts(RunContext& run, const EnteredTexts& texts);

}  // namespace steps
