#pragma once

#include "foundation/json.h"
#include "practice_design.h"
#include "practice_files.h"

namespace practice_catalogue {

/// What the marketplace offers: products with the settings that each has when it is ticked for the first time, markets
/// and languages.
Json to_json(PracticeFiles& files);

PracticeDesign new_design();  ///< as the create page opens it

}  // namespace practice_catalogue
