#pragma once

#include "foundation/ordered_map.h"

/// Listing texts written by Gemini from an artwork.
namespace listing_generation {

const QString& prompt();

/// The English texts by field name. Throws a TaskFailure that tells the user why there are none.
OrderedMap<QString> write_texts(const QString& key, const QString& model, const QString& image_path);

/// What a generated text says. A field that it does not name, or leaves empty, is missing.
OrderedMap<QString> read_fields(const QString& generated_text);

}  // namespace listing_generation
