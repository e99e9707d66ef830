#pragma once

#include <QStringList>

#include <functional>

class RunContext;

namespace steps {

/// Returns the messages that the page shows now, such as the reason why it refuses an entry. Of the texts in dialogs,
/// returns only those that are marked as messages. Returns an empty list if the messages can't be read.
QStringList page_messages(RunContext& run);

/// Messages that have appeared on the page or in dialogs since this object was constructed.
class NewMessages {
public:
    explicit NewMessages(RunContext& run) : run_(run), earlier_(all()) {}

    QStringList list() const;  ///< returns the new messages, each only once
    QString text() const;      ///< returns the new messages in one line, shortened if necessary

private:
    QStringList all() const;

    RunContext& run_;
    const QStringList earlier_;
};

/// Messages by which the page may explain why it has refused an entry. Create this object before making the entry. It
/// also reads the messages while the run waits, since many pages remove them after a few seconds.
class EntryMessages {
public:
    explicit EntryMessages(RunContext& run);
    ~EntryMessages();
    Q_DISABLE_COPY_MOVE(EntryMessages)

    /// Returns the latest messages in one line, even if they have disappeared. Leaves out cookie notices and messages
    /// that the page also shows after accepted entries.
    QString latest();

    /// Records that the page has accepted the entry, so the messages that it shows now explain no refusal.
    void accept_entry();

private:
    void read();

    RunContext& run_;
    const NewMessages messages_;
    QStringList latest_;
    const std::function<void()> outer_;  ///< reads the messages for an entry that this one is a part of
};

}  // namespace steps
