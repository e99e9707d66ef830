#pragma once

#include "automation/design/entered_listing.h"

#include <QString>
#include <QStringList>

class RunContext;

namespace steps {

class DesignPage;

/// The language code of the first section of the page's listing form. Waits for the form.
QString primary_section(RunContext& run);

/// Lets the marketplace translate or not, as the user set it. Where all markets speak the page's language there is
/// nothing to translate, and the run goes on as without translation. Gives whether it translates.
bool handle_translation_option(RunContext& run, QStringList enabled_markets);

/// Writes the card's texts into the listing form, language by language. Fails when one that the listing needs has none.
EnteredTexts handle_listings(RunContext& run, DesignPage& page, const QStringList& enabled_markets, bool translates);

/// A page that fills its form late puts the design's old texts in their place. Enters those once more that are lost.
void ensure_texts(RunContext& run, const EnteredTexts& texts);

}  // namespace steps
