#include "automation/steps/listing_fields.h"

#include "automation/run/page_script.h"
#include "automation/run/run_context.h"
#include "automation/steps/language_sections.h"
#include "store/records/text_rules.h"

using namespace Qt::StringLiterals;

namespace {

const QString FIELD_SCRIPTS = u"steps/listing_fields.js"_s;

Json field_names() {
    Json names = Json::array();
    for (const ListingField& field : LISTING_FIELDS) names.push_back(field.control);
    return names;
}

}  // namespace

namespace steps {

Json enter_texts(RunContext& run, const QString& code, const Json& texts, int seconds) {
    const auto enter = [&] {
        return run.browser().execute_idempotent_script(page_script(FIELD_SCRIPTS, u"enterTexts"_s),
                                                       {code, field_names(), texts});
    };
    const Json fields = enter();
    if (!fields.empty()) return fields;
    open_section(run, code, seconds);
    return enter();
}

QStringList shown_titles(RunContext& run) {
    QStringList titles;
    for (const Json& title : run.browser().execute_idempotent_script(
             u"return [...document.querySelectorAll('[formcontrolname=title]')].map(field => field.value);"_s))
        if (const QString text = json::to_text(title).trimmed(); !text.isEmpty()) titles.append(text);
    return titles;
}

void show_title(RunContext& run) {
    for (const QString& code : language_sections(run)) {
        if (!shown_titles(run).isEmpty()) return;
        open_section(run, code);
    }
}

QStringList card_titles(const RunContext& run) {
    QStringList titles;
    for (int language = 0; language < LANGUAGE_COUNT; ++language) {
        const QString title = run.job.listings_data.text(language, Field::Title).trimmed();
        if (!title.isEmpty()) titles += {title, text_rules::truncated(Field::Title, title)};
    }
    return titles;
}

void keep_texts_until_click(RunContext& run, const EnteredTexts& texts) {
    Json listing = Json::object();
    for (const auto& [code, entered] : texts) listing[code.toStdString()] = entered;
    run.browser().execute_idempotent_script(page_script(FIELD_SCRIPTS, u"keepTextsUntilClick"_s),
                                            {field_names(), listing});
}

Json read_texts(RunContext& run, const QString& code, int seconds) {
    return enter_texts(run, code, Json::object(), seconds);
}

Json texts_of(const Json& fields) {
    Json texts = Json::object();
    for (const auto& [name, field] : fields.items()) texts[name] = field.at("text");
    return texts;
}

}  // namespace steps
