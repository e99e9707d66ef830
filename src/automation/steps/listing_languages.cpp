#include "automation/steps/listing_languages.h"

#include "automation/run/run_context.h"
#include "automation/steps/listing_fields.h"
#include "automation/steps/listing_form.h"
#include "catalog/product_data.h"
#include "foundation/console.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using webdriver::Locator;

namespace {

int detected_language(RunContext& run) {
    console::print(u" - Auto-translation is ON. Detecting the primary language on the page..."_s);
    int language = ENGLISH;
    run.attempt(u"Could not detect the page's language, so the English texts are filled in"_s, [&] {
        const QString code = steps::primary_section(run);
        if (const int found = language_index(code); found >= 0) {
            language = found;
            console::print(
                u" - Primary language detected as: '%1'. Will fill listings for this language."_s.arg(code.toUpper()));
        } else {
            run.log.warn(u"The page's language %1 is none of the card's, so the English texts are filled in."_s.arg(
                code.toUpper()));
        }
    });
    return language;
}

/// Those of the card's languages that the page has, which draws them one after the other.
QList<int> shown_languages(RunContext& run) {
    constexpr int SECONDS_TO_SHOW = 2;
    QList<int> of_card;
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        if (!run.job.listings_data.is_blank(language)) of_card.append(language);
    steps::primary_section(run);
    QList<int> shown;
    run.attempt_quietly(u"The page does not have all of the card's languages"_s, [&] {
        const auto shows_all = [&] {
            shown = of_card;
            shown.removeIf([&run](int language) {
                return run.browser().find_elements(Locator::id(language_code(language))).isEmpty();
            });
            return shown == of_card;
        };
        run.wait_for(u"All languages"_s, shows_all, SECONDS_TO_SHOW);
    });
    return shown.isEmpty() ? QList<int>{ENGLISH} : shown;
}

QList<int> languages_for(RunContext& run, const QStringList& enabled_markets, bool translates) {
    if (translates) return {detected_language(run)};
    if (enabled_markets.isEmpty()) return shown_languages(run);
    QList<int> languages;
    for (int language = 0; language < LANGUAGE_COUNT; ++language) {
        const bool needed = std::ranges::any_of(enabled_markets, [language](const QString& market) {
            return ProductData::ALL_MARKETS().value(market).language == language_code(language);
        });
        // With the account's saved products, nobody chose the markets: a language without texts is left out.
        const bool optional = !run.job.template_data && language != ENGLISH;
        if (needed && !(optional && run.job.listings_data.is_blank(language))) languages.append(language);
    }
    return languages;
}

/// A design of which nobody knows a country may have its texts already, and a page may fill its form late.
void look_at_form(RunContext& run, int language) {
    constexpr int SECONDS_TO_FILL = 5;
    const auto has_texts = [&] {
        return std::ranges::any_of(steps::texts_of(steps::read_texts(run, language_code(language))),
                                   [](const Json& text) { return text != ""; });
    };
    run.plan.see_form(language, run.attempt_quietly(u"The design has no texts in this language"_s, [&] {
        run.wait_for(u"The design's texts"_s, has_texts, SECONDS_TO_FILL);
    }));
}

bool is_entered(RunContext& run, int language) {
    const bool is_added = run.plan.texts(language) == DesignPlan::Step::Enter;
    if (!is_added || run.plan.seen_language(language) != DesignPlan::Seen::NotKnown) return is_added;
    look_at_form(run, language);
    return run.plan.texts(language) == DesignPlan::Step::Enter;
}

}  // namespace

namespace steps {

QList<int> languages_to_fill(RunContext& run, const QStringList& enabled_markets, bool translates) {
    if (!run.plan.skips_texts()) return languages_for(run, enabled_markets, translates);
    console::print(u"    - [Skip] Listing fields skipped (edit mode preference)."_s);
    // Where the marketplace translates, it has the texts of new languages, too.
    if (translates || enabled_markets.isEmpty()) return {};
    QList<int> added = languages_for(run, enabled_markets, false);
    added.removeIf([&run](int language) { return !is_entered(run, language); });
    return added;
}

}  // namespace steps
