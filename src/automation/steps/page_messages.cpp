#include "automation/steps/page_messages.h"

#include "automation/run/run_context.h"
#include "foundation/text.h"

using namespace Qt::StringLiterals;

namespace {

/// Pages mark such messages for screen readers, which read them out.
constexpr auto READ_MESSAGES = R"(
    const parts = document.querySelectorAll('[role="alert"], [role="status"], [aria-live="polite"], [aria-live="assertive"]');
    const isShown = part => part.getClientRects().length > 0;
    const texts = [...parts].filter(isShown).map(part => part.innerText);
    // Some leave it to the browser, which leads people to the field and tells them there.
    const field = document.activeElement;
    const name = field?.labels?.[0]?.innerText || field?.getAttribute('aria-label') || field?.placeholder;
    if (field?.willValidate && !field.validity.valid) texts.push(`${name ? `${name}: ` : ''}${field.validationMessage}`);
    return texts.map(text => text.replace(/\s+/g, ' ').trim()).filter(Boolean);
)";

}  // namespace

QStringList steps::page_messages(RunContext& run) {
    QStringList messages;
    run.attempt_quietly(u"Could not read the page's messages"_s, [&] {
        for (const Json& message : run.browser().read_with_script(QString::fromLatin1(READ_MESSAGES)))
            messages.append(json::to_text(message));
    });
    return messages;
}

QString steps::NewMessages::text() const {
    constexpr int LONGEST_TEXT = 200;
    QStringList messages = page_messages(run_);
    messages.removeIf([this](const QString& message) { return earlier_.contains(message); });
    messages.removeDuplicates();
    return text::first(messages.join(u' '), LONGEST_TEXT);
}
