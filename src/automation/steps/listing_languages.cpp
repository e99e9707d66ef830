#include "automation/steps/listing_languages.h"

#include "automation/run/run_context.h"
#include "automation/steps/language_sections.h"
#include "automation/steps/listing_fields.h"
#include "catalog/product_data.h"
#include "foundation/console.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

int detected_language(RunContext& run) {
    console::print(u" - Auto-translation is ON. Detecting the primary language on the page..."_s);
    int language = ENGLISH;
    run.attempt(u"Could not detect the page's language, so the English texts are used"_s, [&] {
        const QString code = steps::primary_section(run);
        if (const int found = language_index(code); found >= 0) {
            language = found;
            console::print(
                u" - Primary language detected as: '%1'. Will fill listings for this language."_s.arg(code.toUpper()));
        } else {
            run.log.warn(
                u"The page's language %1 is not supported, so the English texts are used."_s.arg(code.toUpper()));
        }
    });
    return language;
}

/// Returns the card's languages for which the page has a section, or English if there are none. Waits a moment, since
/// the sections may appear one by one.
QList<int> shown_languages(RunContext& run) {
    constexpr int DISPLAY_TIMEOUT = 2;
    QList<int> card_languages;
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        if (!run.job.listings_data.is_blank(language)) card_languages.append(language);
    steps::primary_section(run);
    QList<int> shown;
    run.attempt_quietly(u"The page does not have all of the card's languages"_s, [&] {
        const auto shows_all = [&] {
            const QStringList sections = steps::language_sections(run);
            shown = card_languages;
            shown.removeIf([&sections](int language) { return !sections.contains(language_code(language)); });
            return shown == card_languages;
        };
        run.wait_for(u"All languages"_s, shows_all, DISPLAY_TIMEOUT);
    });
    return shown.isEmpty() ? QList<int>{ENGLISH} : shown;
}

QList<int> languages_for(RunContext& run, const QStringList& enabled_markets, bool translates) {
    if (translates) return {detected_language(run)};
    if (enabled_markets.isEmpty()) return shown_languages(run);
    QList<int> languages;
    for (int language = 0; language < LANGUAGE_COUNT; ++language) {
        const bool is_needed = std::ranges::any_of(enabled_markets, [language](const QString& market) {
            return ProductData::ALL_MARKETS().value(market).language == language_code(language);
        });
        // Without a template, the user hasn't chosen any markets, so skip languages for which the card has no texts,
        // except English.
        const bool is_optional = !run.job.template_data && language != ENGLISH;
        if (is_needed && !(is_optional && run.job.listings_data.is_blank(language))) languages.append(language);
    }
    return languages;
}

/// Records whether the design already has texts in this language. Waits a moment, since a slow page may not have loaded
/// them yet. If the language's section can't be opened, assumes that it has texts, so that none are overwritten.
void record_form_texts(RunContext& run, int language) {
    constexpr int FILL_TIMEOUT = 5;
    const QString code = language_code(language);
    if (steps::lacks_section(run, code)) return;
    const bool is_open = run.attempt(u"The texts for %1 stay as they are"_s.arg(code.toUpper()),
                                     [&] { steps::open_section(run, code); });
    const auto has_texts = [&] {
        return std::ranges::any_of(steps::texts_of(steps::read_texts(run, code)),
                                   [](const Json& text) { return text != ""; });
    };
    run.plan.record_form(language, !is_open || run.attempt_quietly(u"The design has no texts in this language"_s, [&] {
        run.wait_for(u"The design's texts"_s, has_texts, FILL_TIMEOUT);
    }));
}

bool must_enter_texts(RunContext& run, int language) {
    const bool is_added = run.plan.texts_action(language) == DesignPlan::Action::Enter;
    if (!is_added || run.plan.language_presence(language) != DesignPlan::Presence::NotKnown) return is_added;
    record_form_texts(run, language);
    return run.plan.texts_action(language) == DesignPlan::Action::Enter;
}

}  // namespace

namespace steps {

QList<int> languages_to_fill(RunContext& run, const QStringList& enabled_markets, bool translates) {
    if (!run.plan.skips_texts()) return languages_for(run, enabled_markets, translates);
    console::print(u"    - [Skip] Listing fields skipped (edit mode preference)."_s);
    // If the marketplace translates the texts, it also provides those for the languages that the edit adds. Without
    // markets, the edit adds no languages.
    if (translates || enabled_markets.isEmpty()) return {};
    QList<int> added = languages_for(run, enabled_markets, false);
    added.removeIf([&run](int language) { return !must_enter_texts(run, language); });
    return added;
}

}  // namespace steps
