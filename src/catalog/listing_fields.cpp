#include "catalog/listing_fields.h"

QString field_name(Field field) { return QString::fromLatin1(details_of(field).name); }

const OrderedMap<FieldLimits>& FIELD_LIMITS() {
    static const OrderedMap<FieldLimits> limits = [] {
        OrderedMap<FieldLimits> by_name;
        for (const ListingField& field : LISTING_FIELDS) by_name.set(field_name(field.field), field.limits);
        return by_name;
    }();
    return limits;
}
