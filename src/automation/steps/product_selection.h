#pragma once

#include <QSet>
#include <QString>

class RunContext;

namespace steps {

/// Ticks the template's products and markets in the marketplace's product dialog. A new design gets exactly those; an
/// existing one keeps what it has and gains what is missing. Gives the products that the dialog offers.
QSet<QString> select_products(RunContext& run);

}  // namespace steps
