#pragma once

#include <QString>
#include <QStringList>

class RunContext;

namespace steps {

/// The language code of the first section of the page's listing form. Waits for the form.
QString primary_section(RunContext& run);

/// Lets the marketplace translate or not, as the user set it. Where all markets speak the page's language there is
/// nothing to translate, and the run goes on as without translation.
void handle_translation_option(RunContext& run, QStringList enabled_markets);

/// Writes the card's texts into the listing form, language by language. Fails when one that the listing needs has none.
void handle_listings(RunContext& run, const QStringList& enabled_markets);

}  // namespace steps
