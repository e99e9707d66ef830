#include "automation/steps/page_messages.h"

#include "automation/run/page_script.h"
#include "automation/run/run_context.h"
#include "foundation/text.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// Returns the messages that a function from page_messages.js finds, or an empty list if it fails.
QStringList read_messages(RunContext& run, const QString& function) {
    QStringList messages;
    run.attempt_quietly(u"Could not read the page's messages"_s, [&] {
        for (const Json& message :
             run.browser().execute_idempotent_script(page_script(u"steps/page_messages.js"_s, function)))
            messages.append(json::to_text(message));
    });
    return messages;
}

}  // namespace

QStringList steps::page_messages(RunContext& run) { return read_messages(run, u"readMessages"_s); }

QStringList steps::NewMessages::all() const { return page_messages(run_) + read_messages(run_, u"readDialogs"_s); }

QString steps::NewMessages::text() const {
    constexpr int MAX_LENGTH = 200;
    QStringList messages = all();
    messages.removeIf([this](const QString& message) { return earlier_.contains(message); });
    messages.removeDuplicates();
    // Angular Material repeats a message for screen readers, without the text of its button.
    const QStringList distinct = messages;
    messages.removeIf([&distinct](const QString& message) {
        return std::ranges::any_of(
            distinct, [&message](const QString& other) { return other != message && other.contains(message); });
    });
    return text::first(messages.join(u' '), MAX_LENGTH);
}
