#pragma once

#include "foundation/json.h"
#include "practice_design.h"
#include "practice_files.h"

/// Designs and products as the practice marketplace's pages and its folder have them. A picture stands there as its id
/// and name; its bytes are in the files.
namespace practice_json {

Json from_list(const QStringList& texts);
Json from_product(const PracticeProduct& product, PracticeFiles& files);
Json from_design(const PracticeDesign& design, PracticeFiles& files);
PracticeDesign to_design(const Json& json, PracticeFiles& files);  ///< throws Json::exception for a wrong shape

}  // namespace practice_json
