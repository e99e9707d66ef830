#pragma once

#include "foundation/json.h"
#include "practice_design.h"
#include "practice_files.h"

/// Converts designs and products to and from the JSON that the pages and the data folder use. The JSON contains only
/// the ID and name of each image. The image's bytes are in PracticeFiles.
namespace practice_json {

Json from_list(const QStringList& texts);
Json from_product(const PracticeProduct& product, PracticeFiles& files);
Json from_design(const PracticeDesign& design, PracticeFiles& files);

/// Throws Json::exception if the structure is invalid.
PracticeDesign to_design(const Json& json, PracticeFiles& files);

}  // namespace practice_json
