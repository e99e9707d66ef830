#pragma once

#include "automation/design/design_check.h"

class DesignPlan;
class RunContext;

namespace steps {

struct Submission;

/// Opens a saved design's edit page and compares it with the entered listing. If they differ, keeps reloading the page
/// for a while, since marketplaces may show changes late. Changes nothing on the page. Throws if the run is cancelled
/// or the browser is gone. Records the design's actual content in `plan`, the plan of the run that saved it.
DesignCheck check_saved_design(RunContext& run, const Submission& submission, const EnteredListing& entered,
                               DesignPlan& plan);

}  // namespace steps
