#include "automation/steps/listing_form.h"
#include "automation/run_context.h"
#include "catalog/product_data.h"
#include "foundation/console.h"
#include "foundation/text.h"
#include "store/text_rules.h"

#include <algorithm>
#include <array>

using namespace Qt::StringLiterals;
using webdriver::Element;
using webdriver::Locator;

namespace {

struct FormField {
    Field field;
    QLatin1StringView control;
};

constexpr std::array FORM_FIELDS{
    FormField{Field::Brand, QLatin1StringView("brandName")},
    FormField{Field::Title, QLatin1StringView("title")},
    FormField{Field::Bullet1, QLatin1StringView("featureBullet1")},
    FormField{Field::Bullet2, QLatin1StringView("featureBullet2")},
    FormField{Field::Description, QLatin1StringView("description")},
};

int detected_language(RunContext& run) {
    console::print(u" - Auto-translation is ON. Detecting the primary language on the page..."_s);
    int language = ENGLISH;
    run.attempt(u"   - WARNING: Could not detect the primary language. Defaulting to 'en'. Error: "_s, [&] {
        const QString code = steps::primary_section(run);
        if (const int found = language_index(code); found >= 0) {
            language = found;
            console::print(
                u" - Primary language detected as: '%1'. Will fill listings for this language."_s.arg(code.toUpper()));
        } else {
            run.log.report(
                u"   - WARNING: Detected language '%1' but no listing data found for it. Defaulting to 'en'."_s.arg(
                    code.toUpper()));
        }
    });
    return language;
}

QList<int> languages_to_fill(RunContext& run, const QStringList& enabled_markets) {
    if (run.job.use_marketplace_translation) return {detected_language(run)};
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

void require_texts(RunContext& run, int language) {
    if (!run.job.listings_data.is_blank(language)) return;
    const QString code = language_code(language);
    run.log.log(u"ERROR"_s, u"Missing listing data detected for enabled language"_s,
                {{"language", json::from_text(code)}});
    throw ListingDataError(u"Some required fields for language %1 are empty or missing."_s.arg(code.toUpper()));
}

void open_section(RunContext& run, const QString& code) {
    const Element button = run.wait_clickable(Locator::css(u"button[aria-controls=\"%1\"]"_s.arg(code)),
                                              u"The section for %1"_s.arg(code.toUpper()));
    run.scroll_to(button);
    run.delay_with_safety(0.5);
    if (button.attribute(u"aria-expanded"_s) != u"false"_s) return;
    console::print(u"       - Expanding %1 section..."_s.arg(code.toUpper()));
    run.script_click(button);
    run.wait_visible(Locator::css(u"div#%1.collapse.show"_s.arg(code)),
                     u"The opened section for %1"_s.arg(code.toUpper()));
    run.delay_with_safety(0.5);
}

/// The text as the page gets it. Where the user wants it, one that is too long is cut to what the field takes.
QString text_to_enter(const RunContext& run, int language, Field field) {
    const QString text = run.job.listings_data.text(language, field).trimmed();
    if (!run.job.settings.truncate_over_limit) return text;
    const QString cut = text_rules::truncated(field, text);
    if (cut != text)
        run.log.debug_edit(u"Truncated %1 from %2 to %3 characters."_s.arg(field_name(field))
                               .arg(text::length(text))
                               .arg(text::length(cut)));
    return cut;
}

/// Sets the whole value at once: typed keys would lose emoji. The form takes it over on the event.
void fill_field(RunContext& run, const Element& section, const QString& code, const FormField& field,
                const QString& text) {
    const Element input =
        section.find_element(Locator::css(u"div#%1 [formcontrolname=\"%2\"]"_s.arg(code, QString(field.control))));
    run.browser().execute_script(u"arguments[0].value = arguments[1];"_s, {input, text});
    run.browser().execute_script(u"arguments[0].dispatchEvent(new Event('input', { bubbles: true }));"_s, {input});
    run.delay_with_safety(0.1);
}

void fill_language(RunContext& run, int language) {
    const QString code = language_code(language);
    open_section(run, code);
    const Element section = run.wait_present(Locator::id(code), u"The fields for %1"_s.arg(code.toUpper()));
    for (const FormField& field : FORM_FIELDS) {
        const QString text = text_to_enter(run, language, field.field);
        if (text.isEmpty()) continue;
        run.attempt(u"           - WARNING: Could not fill field '%1' for %2. Error: "_s.arg(field_name(field.field),
                                                                                             code.toUpper()),
                    [&] { fill_field(run, section, code, field, text); });
    }
}

}  // namespace

namespace steps {

QString primary_section(RunContext& run) {
    return run.wait_present(Locator::css(u"div[id$='-header'] button[aria-controls]"_s), u"The listing form"_s)
        .attribute(u"aria-controls"_s)
        .value_or(QString());
}

void handle_listings(RunContext& run, const QStringList& enabled_markets) {
    run.check_cancelled();
    for (const int language : languages_to_fill(run, enabled_markets)) {
        run.check_cancelled();
        require_texts(run, language);
        run.attempt(
            u"     - WARNING: Could not process language section for '%1'. It might not be visible. Error: "_s.arg(
                language_code(language).toUpper()),
            [&] { fill_language(run, language); });
    }
}

}  // namespace steps
