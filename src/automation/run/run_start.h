#pragma once

#include "foundation/json.h"

class RunContext;

/// Writes a summary of the run's input to the automation log and the console. `image_path` is the artwork's path,
/// shortened for the log.
void report_start(const RunContext& run, const Json& image_path);
