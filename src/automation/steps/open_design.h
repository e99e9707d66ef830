#pragma once

#include <QString>

class RunContext;

namespace steps {

enum class ShownPage { Design, SignIn };  ///< any other one has failed

/// Opens a design's address and waits for its page or the sign-in's. One that fails is loaded again: a marketplace that
/// is away for a moment costs no listing. Throws RunFailedError when that does not help.
ShownPage open_design(RunContext& run, const QString& address);

/// Tries the same once.
bool opens_design(RunContext& run, const QString& address);

}  // namespace steps
