#pragma once

#include "automation/design/entered_listing.h"
#include "foundation/ordered_map.h"
#include "store/records/template_record.h"

#include <QString>

class RunContext;

namespace steps {

/// Generates and uploads the artwork of a tumbler or mug if the template repeats the front artwork on it or combines it
/// with the back artwork. The marketplace can't do that itself. `before_upload` is the same as for
/// handle_print_options().
EnteredArtwork apply_drinkware_design(RunContext& run, const ProductSettings& product,
                                      const OrderedMap<QString>& selectors,
                                      const std::optional<SideBeforeUpload>& before_upload);

}  // namespace steps
