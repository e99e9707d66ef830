#pragma once

#include <QString>

class RunContext;

namespace steps {

/// Returns the edit URL of a draft that the marketplace autosaved during a failed run; null if none was found. Checks
/// in a background tab that the draft has the card's title and some artwork.
QString find_autosaved_draft(RunContext& run);

}  // namespace steps
