#pragma once

#include "foundation/ordered_map.h"

/// How long a listing text may be, in characters.
struct FieldLimits {
    int max = 0;
    int min = 0;
};

/// By field name: "Brand", "Title", "Bullet 1", "Bullet 2", "Description". Any other field has no limits.
const OrderedMap<FieldLimits>& FIELD_LIMITS();
