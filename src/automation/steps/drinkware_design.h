#pragma once

#include "automation/design/entered_listing.h"
#include "foundation/ordered_map.h"
#include "store/records/template_record.h"

#include <QString>

class RunContext;

namespace steps {

/// The marketplace can't repeat a design around a tumbler or a mug. Where the template asks for it, the artwork is
/// made here and put in the place of the one that the product shows.
EnteredArtwork apply_drinkware_design(RunContext& run, const ProductSettings& product,
                                      const OrderedMap<QString>& selectors);

}  // namespace steps
