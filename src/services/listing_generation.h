#pragma once

#include "foundation/http_client.h"
#include "foundation/ordered_map.h"

/// Listing texts written by Gemini from an artwork: what is asked, and what is made of the answer.
namespace listing_generation {

const QString& prompt();

struct Outcome {
    bool success = false;
    QString text;  ///< one "label:text" on each line, or why there is none
};
Outcome read_reply(const http::Response& response);

/// The English texts by field name. A field that the text does not name, or leaves empty, is missing.
OrderedMap<QString> read_fields(const QString& generated_text);

/// Why the card cannot take the fields over; empty when it can. The images are the card's front ones, then and now.
QString problem(const OrderedMap<QString>& fields, const QString& sent_image, const QString& current_image);

}  // namespace listing_generation
