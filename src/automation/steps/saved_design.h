#pragma once

#include "automation/design/design_check.h"

class DesignPlan;
class RunContext;

namespace steps {

struct Submission;

/// Opens a saved design's edit page and compares it with the entered listing. If they differ, usually reloads the page
/// for a while, since marketplaces may show changes late. Changes no settings on the page. May throw, for example if
/// the run is cancelled. Records markets that have appeared late in `plan`, the plan of the run that saved the design.
DesignCheck check_saved_design(RunContext& run, const Submission& submission, const EnteredListing& entered,
                               DesignPlan& plan);

}  // namespace steps
