#pragma once

#include "foundation/json.h"

class RunContext;

/// Tells the log and the console what a run sets out with. `image_path` is what the log shows of it.
void report_start(const RunContext& run, const Json& image_path);
