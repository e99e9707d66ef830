#pragma once

#include <QStringList>

class RunContext;

namespace steps {

/// What the page tells people at the moment, such as why it does not take an entry. Empty when it can't be read.
QStringList page_messages(RunContext& run);

}  // namespace steps
