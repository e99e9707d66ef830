#include "automation/steps/listing_fields.h"

#include "automation/run_context.h"

namespace {

/// Whole values at once: typed keys would lose emoji. The form takes them over on the event. What the page doesn't have
/// is left out, what it locks left alone. Of several equal fields the one counts that people see once the section is
/// open.
constexpr auto ENTER_TEXTS = R"(
    const [code, names, texts] = arguments;
    const isHidden = part => getComputedStyle(part).display === 'none' || getComputedStyle(part).visibility === 'hidden';
    const isSeen = field => {
        for (let part = field; part && part.id !== code; part = part.parentElement) if (isHidden(part)) return false;
        return true;
    };
    return Object.fromEntries(names.flatMap(name => {
        const fields = [...document.querySelectorAll(`div#${code} [formcontrolname="${name}"]`)];
        const field = fields.find(isSeen) ?? fields[0];
        if (!field) return [];
        const locked = field.disabled || field.readOnly;
        if (name in texts && !locked) {
            field.value = texts[name];
            field.dispatchEvent(new Event('input', { bubbles: true }));
        }
        return [[name, { text: field.value, locked }]];
    }));
)";

}  // namespace

namespace steps {

Json enter_texts(RunContext& run, const QString& code, const Json& texts) {
    Json names = Json::array();
    for (const FormField& field : FORM_FIELDS) names.push_back(field.control.data());
    return run.browser().read_with_script(QString::fromLatin1(ENTER_TEXTS), {code, names, texts});
}

Json read_texts(RunContext& run, const QString& code) { return enter_texts(run, code, Json::object()); }

Json texts_of(const Json& fields) {
    Json texts = Json::object();
    for (const auto& [name, field] : fields.items()) texts[name] = field.at("text");
    return texts;
}

}  // namespace steps
