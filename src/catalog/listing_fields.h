#pragma once

#include "foundation/ordered_map.h"

#include <QString>

#include <algorithm>
#include <array>
#include <iterator>

/// Text fields that a listing has in each language, in the order in which they are stored. Add new ones at the end.
enum class Field { Bullet1, Bullet2, Description, Brand, Title };
inline constexpr std::array FIELDS{Field::Bullet1, Field::Bullet2, Field::Description, Field::Brand, Field::Title};

/// Length limits of a listing text, in characters. The minimum length of descriptions is in text_rules.cpp.
struct FieldLimits {
    int max = 0;
    int min = 0;
};

/// Properties of a text field.
struct ListingField {
    Field field;
    const char* name;  ///< shown to users; also the key in stored listings, so it must stay the same
    FieldLimits limits;
    const char* control;  ///< `formcontrolname` of the field on the marketplace's page
    const char* column;   ///< name of the spreadsheet column without its language, such as "Title" in "Title_DE"
};

/// The same fields in the order in which cards, the marketplace's page and exported spreadsheets contain them. When you
/// add a field, also raise store_tables::FORMAT, because older versions of the program would delete its texts.
inline constexpr ListingField LISTING_FIELDS[]{
    {Field::Brand, "Brand", {.max = 50, .min = 3}, "brandName", "Brand"},
    {Field::Title, "Title", {.max = 60, .min = 3}, "title", "Title"},
    {Field::Bullet1, "Bullet 1", {.max = 256}, "featureBullet1", "Bullet1"},
    {Field::Bullet2, "Bullet 2", {.max = 256}, "featureBullet2", "Bullet2"},
    {Field::Description, "Description", {.max = 2000}, "description", "Description"},
};
static_assert(std::size(LISTING_FIELDS) == FIELDS.size(), "Both lists must contain all fields.");

constexpr const ListingField& details_of(Field field) {
    return *std::ranges::find(LISTING_FIELDS, field, &ListingField::field);
}

QString field_name(Field field);  ///< such as "Bullet 1"

/// Returns the length limits by field name, such as "Title" or "Bullet 1".
const OrderedMap<FieldLimits>& FIELD_LIMITS();
