#pragma once

#include "store/templates/editable_product.h"

#include <vector>

/// What a tool did to many values of a template at once, in a sentence with numbers. Empty: nothing.
namespace change_texts {

QString all_markets(const std::vector<ProductEditing>& before, const std::vector<ProductEditing>& now);
QString markets(const ProductEditing& before, const ProductEditing& now);
QString colors(const ProductEditing& before, const ProductEditing& now);
QString prices(const ProductEditing& before, const ProductEditing& now, const QString& how);  ///< "set to the default"

}  // namespace change_texts
