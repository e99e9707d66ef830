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

/// Joins messages in one line, shortened if necessary.
QString in_one_line(const QStringList& messages) {
    constexpr int MAX_LENGTH = 200;
    return text::first(messages.join(u' '), MAX_LENGTH);
}

}  // namespace

namespace steps {

QStringList page_messages(RunContext& run) { return read_messages(run, u"readMessages"_s); }

QStringList NewMessages::all() const { return page_messages(run_) + read_messages(run_, u"readDialogs"_s); }

QStringList NewMessages::list() const {
    QStringList messages = all();
    messages.removeIf([this](const QString& message) { return earlier_.contains(message); });
    messages.removeDuplicates();
    // A page may mark both a message and an element that contains it, or repeat the message for screen readers.
    const QStringList distinct = messages;
    messages.removeIf([&distinct](const QString& message) {
        return std::ranges::any_of(
            distinct, [&message](const QString& other) { return other != message && other.contains(message); });
    });
    return messages;
}

QString NewMessages::text() const { return in_one_line(list()); }

EntryMessages::EntryMessages(RunContext& run) : run_(run), messages_(run), outer_(run.on_wait) {
    run_.on_wait = [this] {
        if (outer_) outer_();
        read();
    };
}

EntryMessages::~EntryMessages() { run_.on_wait = outer_; }

void EntryMessages::read() {
    static const QRegularExpression cookies(u"cookie|クッキー"_s, QRegularExpression::CaseInsensitiveOption);
    QStringList now = messages_.list();
    now.removeIf([](const QString& message) { return message.contains(cookies); });
    now.removeIf([this](const QString& message) { return run_.usual_messages.contains(message); });
    if (!now.isEmpty()) latest_ = now;
}

QString EntryMessages::latest() {
    read();
    return in_one_line(latest_);
}

void EntryMessages::accept_entry() {
    run_.usual_messages += messages_.list();
    run_.usual_messages.removeDuplicates();
}

}  // namespace steps
