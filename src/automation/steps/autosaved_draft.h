#pragma once

#include <QString>

class RunContext;

namespace steps {

/// Some sites save a new design before anybody asks them to, and show its address. Gives that address after a run that
/// failed, when a tab behind the page shows the card's title and artwork there; null otherwise.
QString find_early_draft(RunContext& run);

}  // namespace steps
