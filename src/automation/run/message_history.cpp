#include "automation/run/message_history.h"

#include <algorithm>
#include <utility>

namespace {

void remove_all(QStringList& messages, const QStringList& others) {
    messages.removeIf([&others](const QString& message) { return others.contains(message); });
}

}  // namespace

void MessageHistory::update(const QStringList& shown) {
    QStringList newest = shown;
    remove_all(newest, std::exchange(shown_, shown));
    if (!newest.isEmpty()) latest_ = newest;
    QStringList appeared = shown;
    remove_all(appeared, shown_before_entry_);
    // Many pages mark both each message and the area that contains all of them. Keep only the single messages.
    appeared.removeIf([&shown](const QString& area) {
        QString rest = area;
        for (const QString& message : shown)
            if (message != area) rest.remove(message);
        return rest.trimmed().isEmpty();
    });
    // An older message that stays doesn't replace a later one that has disappeared.
    const auto is_latest = [this](const QString& message) { return latest_.contains(message); };
    if (std::ranges::any_of(appeared, is_latest)) responses_.append({entry_, previous_entry_, appeared});
}

void MessageHistory::begin_entry(const PageEntry& entry) {
    previous_entry_ = std::exchange(entry_, entry);
    shown_before_entry_ = shown_;
}

QStringList MessageHistory::explain(const PageEntry& entry) const {
    return find([&entry](const Response& response) { return response.entry == entry; });
}

QStringList MessageHistory::explain(PageEntry::Kind kind) const {
    const auto is_meant = [&](const PageEntry& entry) { return entry.kind == kind && is_refused(entry); };
    const QStringList messages = find([&](const Response& response) { return is_meant(response.entry); });
    if (!messages.isEmpty()) return messages;
    return find([&](const Response& response) { return is_meant(response.previous_entry); });
}

QStringList MessageHistory::explain_once(PageEntry::Kind kind) {
    QStringList messages = explain(kind);
    remove_all(messages, returned_);
    returned_ += messages;
    return messages;
}

/// Returns the latest messages after each entry for whose responses `is_meant` returns true. Leaves out messages that
/// have also followed accepted entries.
QStringList MessageHistory::find(const std::function<bool(const Response&)>& is_meant) const {
    QStringList usual;
    for (const Response& response : responses_)
        if (!is_meant(response) && !is_refused(response.entry)) usual += response.messages;

    QList<Response> latest;
    for (Response response : responses_) {
        if (!is_meant(response)) continue;
        remove_all(response.messages, usual);
        if (response.messages.isEmpty()) continue;
        if (!latest.isEmpty() && latest.last().entry == response.entry) latest.removeLast();
        latest.append(response);
    }
    QStringList found;
    for (const Response& response : std::as_const(latest)) found += response.messages;
    found.removeDuplicates();
    return found;
}
