#pragma once

#include "automation/run/message_history.h"

#include <QStringList>

class RunContext;

namespace steps {

/// Returns a line that quotes the page's message, to be added to a text for the user. Returns an empty text if there is
/// no message.
QString quote(const QString& message);

/// Returns the messages that the page shows now, such as the reason why it refuses an entry. Of the texts in dialogs,
/// returns only those that are marked as messages. Returns an empty list if the messages can't be read.
QStringList page_messages(RunContext& run);

/// Messages that have appeared on the page or in dialogs since this object was constructed.
class NewMessages {
public:
    explicit NewMessages(RunContext& run) : run_(run), earlier_(all()) {}

    QString text() const;  ///< returns the new messages in one line, each only once, shortened if necessary

private:
    QStringList all() const;

    RunContext& run_;
    const QStringList earlier_;
};

/// Call this before each entry that the page may refuse. From then on, new messages count as caused by this entry. They
/// are also read while the run waits, since many pages remove them after a few seconds.
void begin_entry(RunContext& run, const PageEntry& entry);
void end_entries(RunContext& run);  ///< new messages no longer count as caused by an entry

/// Returns the latest messages that may explain why the page has refused this entry, in one line, even if they have
/// disappeared. Leaves out cookie notices and messages that also follow accepted entries.
QString message_about(RunContext& run, const PageEntry& entry);

/// Returns the page's explanation for the refused entries of this kind, to be added to the text of a failure. Returns
/// an empty text if there is none.
QString quote_in_failure(RunContext& run, PageEntry::Kind kind);
/// Likewise for a warning. Leaves out what an earlier warning has quoted.
QString quote_in_warning(RunContext& run, PageEntry::Kind kind);

}  // namespace steps
