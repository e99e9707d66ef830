#pragma once

#include "foundation/json.h"
#include "practice_design.h"
#include "practice_files.h"

namespace practice_catalog {

/// Returns the marketplace's catalog: all markets, languages, and products with their default settings.
Json to_json(PracticeFiles& files);

PracticeDesign new_design();  ///< returns the initial design of the create page

}  // namespace practice_catalog
