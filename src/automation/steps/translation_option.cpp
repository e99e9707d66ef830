#include "automation/run/run_context.h"
#include "automation/steps/language_sections.h"
#include "automation/steps/listing_form.h"
#include "catalog/product_data.h"
#include "foundation/console.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using webdriver::Locator;

namespace {

/// Returns the two-letter code of the language that the listing form shows first; "en" if it is unknown.
QString page_language(RunContext& run) {
    QString language;
    run.attempt(u"Could not detect the page's language, so English is assumed"_s,
                [&] { language = steps::primary_section(run).trimmed().toLower(); });
    return language.isEmpty() ? u"en"_s : language.left(2);
}

bool markets_match(const QStringList& markets, const QString& language) {
    return !markets.isEmpty() && std::ranges::all_of(markets, [&language](const QString& market) {
        return ProductData::ALL_MARKETS().value(market).language == language;
    });
}

}  // namespace

namespace steps {

bool handle_translation_option(RunContext& run, QStringList enabled_markets, EnteredListing& entered) {
    run.check_cancelled();
    bool translates = run.job.use_marketplace_translation;
    const bool is_set = run.attempt(u"Could not set the translation option"_s, [&] {
        const QString language = page_language(run);
        if (markets_match(enabled_markets, language)) {
            enabled_markets.sort();
            console::print(u"    - Translation skipped due to matching page and market languages (%1 → %2)."_s.arg(
                language.toUpper(), enabled_markets.join(u", "_s)));
            translates = false;
            return;
        }
        const QString choice = translates ? u"yes"_s : u"no"_s;
        const webdriver::Element radio = run.wait_present(Locator::css(u"input#translation-request-"_s + choice),
                                                          u"The page's translation option"_s);
        run.scroll_to(radio);
        run.delay_with_safety(0.5);
        run.script_click(radio);
        run.delay_with_safety(0.5);
    });
    entered.is_translated = is_set && translates;
    return translates;
}

}  // namespace steps
