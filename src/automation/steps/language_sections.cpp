#include "automation/steps/language_sections.h"

#include "automation/run/run_context.h"
#include "foundation/console.h"

#include <optional>

using namespace Qt::StringLiterals;
using webdriver::Element;
using webdriver::Locator;

namespace {

const QString HEADER_BUTTONS = u"div[id$='-header'] button[aria-controls]"_s;
const Locator MOVING_SECTION = Locator::css(u"div[id$='-header'] ~ .collapsing"_s);

QString name_of_section(const QString& code) { return u"The section for "_s + code.toUpper(); }

}  // namespace

namespace steps {

QString primary_section(RunContext& run) {
    return run.wait_present(Locator::css(HEADER_BUTTONS), u"The listing form"_s)
        .attribute(u"aria-controls"_s)
        .value_or(QString());
}

QStringList language_sections(RunContext& run) {
    const Json codes = run.browser().execute_idempotent_script(
        u"return [...document.querySelectorAll(arguments[0])].map(button => button.getAttribute('aria-controls'));"_s,
        {HEADER_BUTTONS});
    QStringList sections;
    for (const Json& code : codes) sections.append(json::to_text(code));
    return sections;
}

bool lacks_section(RunContext& run, const QString& code, std::chrono::steady_clock::duration timeout) {
    QStringList sections;
    const auto has_section = [&] {
        sections = language_sections(run);
        return sections.contains(code);
    };
    return !run.poll(has_section, run.now() + timeout) && !sections.isEmpty();
}

bool open_section(RunContext& run, const QString& code, int seconds) {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::seconds REACTION_TIMEOUT{2};  ///< a page that has just appeared may ignore the first click
    std::optional<Clock::time_point> clicked;
    const auto is_open = [&] {
        const std::optional<Element> button =
            run.find_visible(Locator::css(u"button[aria-controls=\"%1\"]"_s.arg(code)));
        if (!button || !button->is_enabled()) return false;
        run.scroll_to(*button);
        if (button->attribute(u"aria-expanded"_s) == u"false"_s) {
            if (clicked && Clock::now() - *clicked < REACTION_TIMEOUT) return false;
            console::print(u"       - Expanding %1 section..."_s.arg(code.toUpper()));
            run.script_click(*button);
            clicked = Clock::now();
            return false;
        }
        // Sections move everything below them while they open or close, so clicks could miss their target.
        const Locator section = Locator::css(clicked ? u"div#%1.collapse.show"_s.arg(code) : u"#"_s + code);
        return visible(run.browser(), section) && run.browser().find_elements(MOVING_SECTION).isEmpty();
    };
    run.wait_for(name_of_section(code), is_open, seconds);
    return clicked.has_value();
}

}  // namespace steps
