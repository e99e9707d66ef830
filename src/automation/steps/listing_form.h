#pragma once

#include "automation/design/entered_listing.h"

#include <QString>
#include <QStringList>

class RunContext;

namespace steps {

class DesignPage;

/// Waits for the listing form, which has a section for each language. Returns the language code of the first section.
QString primary_section(RunContext& run);

/// Turns the marketplace's translation on or off as the user has chosen. Does nothing if all markets use the page's
/// language, since there is nothing to translate. Returns whether the marketplace will translate the listing.
bool handle_translation_option(RunContext& run, QStringList enabled_markets);

/// Enters the card's texts into the listing form, language by language. If `translates` is set, enters only the
/// language that the page shows first, since the marketplace translates the texts into the others. Throws
/// RunFailedError if a required language has no texts, or if the page refuses texts that are to be published.
EnteredTexts handle_listings(RunContext& run, DesignPage& page, const QStringList& enabled_markets, bool translates);

/// Restores entered texts that the page has overwritten. A slow page may load the design's old texts only after the new
/// ones were entered. Throws RunFailedError if wrong texts would be published.
void ensure_texts(RunContext& run, const EnteredTexts& texts);

}  // namespace steps
