#include "automation/run/message_history.h"

#include <algorithm>

namespace {

void remove_all(QStringList& messages, const QStringList& others) {
    messages.removeIf([&others](const QString& message) { return others.contains(message); });
}

}  // namespace

void MessageHistory::update(const QStringList& shown) {
    shown_ = shown;
    QStringList appeared = shown;
    remove_all(appeared, shown_before_entry_);
    if (!appeared.isEmpty()) responses_.append({entry_, appeared});
}

void MessageHistory::begin_entry(const PageEntry& entry) {
    entry_ = entry;
    shown_before_entry_ = shown_;
}

QStringList MessageHistory::explain(const PageEntry& entry) const {
    return find([&entry](const PageEntry& other) { return other == entry; });
}

QStringList MessageHistory::explain(PageEntry::Kind kind) const {
    const auto is_of_kind = [kind](const PageEntry& entry) { return entry.kind == kind; };
    if (std::ranges::none_of(refused_, is_of_kind)) return {};
    const QStringList messages =
        find([&](const PageEntry& entry) { return is_of_kind(entry) && refused_.contains(entry); });
    // A slow page may show the message only after the next entry, which is usually of the same kind.
    return messages.isEmpty() ? find(is_of_kind) : messages;
}

QStringList MessageHistory::explain_once(PageEntry::Kind kind) {
    QStringList messages = explain(kind);
    remove_all(messages, returned_);
    returned_ += messages;
    return messages;
}

/// Returns the latest messages after each of the entries for which `is_meant` returns true. Leaves out messages that
/// have also followed other, accepted entries.
QStringList MessageHistory::find(const std::function<bool(const PageEntry&)>& is_meant) const {
    QStringList usual;
    for (const auto& [entry, messages] : responses_)
        if (!is_meant(entry) && !refused_.contains(entry)) usual += messages;

    QList<Response> latest;
    for (const auto& [entry, messages] : responses_) {
        if (!is_meant(entry)) continue;
        QStringList unusual = messages;
        remove_all(unusual, usual);
        if (unusual.isEmpty()) continue;
        if (!latest.isEmpty() && latest.last().entry == entry) latest.removeLast();
        latest.append({entry, unusual});
    }
    QStringList found;
    for (const Response& response : std::as_const(latest)) found += response.messages;
    found.removeDuplicates();
    return found;
}
