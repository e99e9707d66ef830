#pragma once

#include "store/templates/editable_product.h"

#include <vector>

/// Functions that describe a bulk change to a template for the user, given the products before and after the change.
/// They return an empty string if nothing has changed.
namespace change_summaries {

QString all_markets(const std::vector<EditableProduct>& before, const std::vector<EditableProduct>& now);
QString markets(const EditableProduct& before, const EditableProduct& now);
QString colors(const EditableProduct& before, const EditableProduct& now);
QString prices(const EditableProduct& before, const EditableProduct& now,
               const QString& change);  ///< `change` is a phrase such as "set to the default"

}  // namespace change_summaries
