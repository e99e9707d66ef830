#include "automation/steps/listing_fields.h"

#include "automation/design/form_fields.h"
#include "automation/run/run_context.h"

using namespace Qt::StringLiterals;

namespace {

/// Whole values at once: typed keys would lose emoji. The form takes them over on the event. One made with React puts a
/// `value` of its own on each field and passes over what came through that, so the prototype's sets the text. What the
/// page doesn't have is left out, what it locks left alone. Of several equal fields the one counts that people see once
/// the section is open.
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
            const isSet = Reflect.set(Object.getPrototypeOf(field), 'value', texts[name], field);
            if (!isSet) field.value = texts[name];
            field.dispatchEvent(new Event('input', { bubbles: true }));
        }
        return [[name, { text: field.value, locked }]];
    }));
)";

/// %1 is the script above. What holds its text is left alone: the page would take it for typed.
constexpr auto KEEP_TEXTS_UNTIL_CLICK = R"(
    const [names, listing] = arguments;
    const enter = function () { %1 };
    const putBack = () => {
        for (const [code, texts] of Object.entries(listing)) {
            const shown = enter(code, names, {});
            const lost = Object.entries(texts).filter(([name, text]) => name in shown && shown[name].text !== text);
            if (lost.length > 0) enter(code, names, Object.fromEntries(lost));
        }
    };
    window.addEventListener('click', putBack, { capture: true, once: true });
)";

Json field_names() {
    Json names = Json::array();
    for (const FormField& field : FORM_FIELDS) names.push_back(field.control.data());
    return names;
}

}  // namespace

namespace steps {

Json enter_texts(RunContext& run, const QString& code, const Json& texts) {
    return run.browser().read_with_script(QString::fromLatin1(ENTER_TEXTS), {code, field_names(), texts});
}

QStringList shown_titles(RunContext& run) {
    QStringList titles;
    for (const Json& title : run.browser().read_with_script(
             u"return [...document.querySelectorAll('[formcontrolname=title]')].map(field => field.value);"_s))
        if (const QString text = json::to_text(title).trimmed(); !text.isEmpty()) titles.append(text);
    return titles;
}

void keep_texts_until_click(RunContext& run, const EnteredTexts& texts) {
    Json listing = Json::object();
    for (const auto& [code, entered] : texts) listing[code.toStdString()] = entered;
    run.browser().read_with_script(QString::fromLatin1(KEEP_TEXTS_UNTIL_CLICK).arg(QString::fromLatin1(ENTER_TEXTS)),
                                   {field_names(), listing});
}

Json read_texts(RunContext& run, const QString& code) { return enter_texts(run, code, Json::object()); }

Json texts_of(const Json& fields) {
    Json texts = Json::object();
    for (const auto& [name, field] : fields.items()) texts[name] = field.at("text");
    return texts;
}

}  // namespace steps
