#pragma once

#include <QStringList>

class RunContext;

namespace steps {

/// What the page tells people at the moment, such as why it does not take an entry. Empty when it can't be read.
QStringList page_messages(RunContext& run);

/// What it tells them from now on.
class NewMessages {
public:
    explicit NewMessages(RunContext& run) : run_(run), earlier_(page_messages(run)) {}

    QString text() const;  ///< in one line; empty when it was nothing

private:
    RunContext& run_;
    const QStringList earlier_;
};

}  // namespace steps
