#pragma once

#include <QStringList>

class RunContext;

namespace steps {

/// Returns the messages that the page shows now, such as the reason why it refuses an entry. Of the texts in dialogs,
/// returns only those that are marked as messages. Returns an empty list if the messages can't be read.
QStringList page_messages(RunContext& run);

/// Messages that have appeared on the page or in dialogs since this object was constructed.
class NewMessages {
public:
    explicit NewMessages(RunContext& run) : run_(run), earlier_(all()) {}

    QString text() const;  ///< returns the new messages in one line, shortened if necessary

private:
    QStringList all() const;

    RunContext& run_;
    const QStringList earlier_;
};

}  // namespace steps
