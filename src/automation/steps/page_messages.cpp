#include "automation/steps/page_messages.h"

#include "automation/run/page_script.h"
#include "automation/run/run_context.h"
#include "foundation/text.h"

#include <QRegularExpression>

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

/// Updates the run's history with the messages that the page shows now, except cookie notices.
void update_history(RunContext& run) {
    static const QRegularExpression cookies(u"cookie|クッキー"_s, QRegularExpression::CaseInsensitiveOption);
    QStringList shown = read_messages(run, u"readMessagesAndDialogs"_s);
    shown.removeIf([](const QString& message) { return message.contains(cookies); });
    run.messages.update(shown);
}

/// Joins messages in one line, each only once, shortened if necessary.
QString in_one_line(QStringList messages) {
    constexpr int MAX_LENGTH = 200;
    messages.removeDuplicates();
    // A page may mark both a message and an element that contains it, or repeat the message for screen readers.
    messages.removeIf([distinct = messages](const QString& message) {
        return std::ranges::any_of(
            distinct, [&message](const QString& other) { return other != message && other.contains(message); });
    });
    return text::first(messages.join(u' '), MAX_LENGTH);
}

}  // namespace

namespace steps {

QString quote(const QString& message) {
    return message.isEmpty() ? QString() : u"\nThe marketplace says: "_s + message;
}

QStringList page_messages(RunContext& run) { return read_messages(run, u"readMessages"_s); }

QStringList NewMessages::all() const { return read_messages(run_, u"readMessagesAndDialogs"_s); }

QString NewMessages::text() const {
    QStringList messages = all();
    messages.removeIf([this](const QString& message) { return earlier_.contains(message); });
    return in_one_line(messages);
}

void begin_entry(RunContext& run, const PageEntry& entry) {
    update_history(run);
    run.messages.begin_entry(entry);
    run.on_wait = [&run] { update_history(run); };
}

void end_entries(RunContext& run) {
    begin_entry(run, {});
    run.on_wait = {};
}

QString message_about(RunContext& run, const PageEntry& entry) {
    update_history(run);
    return in_one_line(run.messages.explain(entry));
}

QString quote_in_failure(RunContext& run, PageEntry::Kind kind) {
    update_history(run);
    return quote(in_one_line(run.messages.explain(kind)));
}

QString quote_in_warning(RunContext& run, PageEntry::Kind kind) {
    update_history(run);
    return quote(in_one_line(run.messages.explain_once(kind)));
}

}  // namespace steps
