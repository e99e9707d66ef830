#pragma once

#include "automation/design/design_check.h"

class DesignPlan;
class RunContext;

namespace steps {

struct Submission;

/// Opens a saved design's edit page and compares it with what was entered. While it
/// differs, it is loaded again, for some seconds: marketplaces take their time. It changes nothing there and throws
/// only when the run is cancelled. `plan` is that of the run that has saved it, and hears what is there.
DesignLook look_at_saved_design(RunContext& run, const Submission& submission, const EnteredListing& entered,
                                DesignPlan& plan);

}  // namespace steps
