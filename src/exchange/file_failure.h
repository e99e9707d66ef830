#pragma once

#include "foundation/task_result.h"

/// Throws a TaskFailure because a file or folder could not be read or changed.
[[noreturn]] inline void throw_file_failure(const QString& reason) { throw TaskFailure(TaskError::File, reason); }
