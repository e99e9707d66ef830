#pragma once

#include "foundation/ordered_map.h"

/// Length limits of a listing text, in characters.
struct FieldLimits {
    int max = 0;
    int min = 0;
};

/// Returns the length limits by field name, such as "Title" or "Bullet 1".
const OrderedMap<FieldLimits>& FIELD_LIMITS();
