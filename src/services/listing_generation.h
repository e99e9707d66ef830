#pragma once

#include "foundation/ordered_map.h"

/// Generation of listing texts from an artwork with Gemini.
namespace listing_generation {

const QString& prompt();

/// Returns generated English texts by field name; empty if the model's output contains none. Throws a TaskFailure with
/// a message for the user if the request fails or the model returns no output.
OrderedMap<QString> generate_texts(const QString& key, const QString& model, const QString& image_path);

/// Parses the model's output and returns the texts by field name. Omits missing and empty fields.
OrderedMap<QString> read_fields(const QString& generated_text);

}  // namespace listing_generation
