#pragma once

#include "foundation/ordered_map.h"

#include <QStringList>

class RunContext;

namespace steps {

class DesignPage;

/// Ticks the template's products and markets in the marketplace's product dialog. A new design gets exactly those; an
/// existing one keeps what it has and gains what is missing. Fails when none of the template's products is ticked then.
/// Gives the ticked markets by product: where it will go online.
OrderedMap<QStringList> select_products(RunContext& run, DesignPage& page);

}  // namespace steps
