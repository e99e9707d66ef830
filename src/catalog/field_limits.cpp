#include "catalog/field_limits.h"

using namespace Qt::StringLiterals;

const OrderedMap<FieldLimits>& FIELD_LIMITS() {
    static const OrderedMap<FieldLimits> limits{
        {u"Brand"_s, {.max = 50, .min = 3}},         {u"Title"_s, {.max = 60, .min = 3}},
        {u"Bullet 1"_s, {.max = 256, .min = 0}},     {u"Bullet 2"_s, {.max = 256, .min = 0}},
        {u"Description"_s, {.max = 2000, .min = 0}},
    };
    return limits;
}
