#include "automation/steps/page_messages.h"

#include "automation/run/page_script.h"
#include "automation/run/run_context.h"
#include "foundation/text.h"

using namespace Qt::StringLiterals;

QStringList steps::page_messages(RunContext& run) {
    QStringList messages;
    run.attempt_quietly(u"Could not read the page's messages"_s, [&] {
        for (const Json& message :
             run.browser().execute_idempotent_script(page_script(u"steps/page_messages.js"_s, u"readMessages"_s)))
            messages.append(json::to_text(message));
    });
    return messages;
}

QString steps::NewMessages::text() const {
    constexpr int MAX_LENGTH = 200;
    QStringList messages = page_messages(run_);
    messages.removeIf([this](const QString& message) { return earlier_.contains(message); });
    messages.removeDuplicates();
    return text::first(messages.join(u' '), MAX_LENGTH);
}
