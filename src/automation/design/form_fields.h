#pragma once

#include "store/records/listing_texts.h"

#include <QLatin1StringView>

#include <array>

/// Assignment of one of the card's texts to its field in the page's listing form.
struct FormField {
    Field field;
    QLatin1StringView control;
};

inline constexpr std::array FORM_FIELDS{
    FormField{Field::Brand, QLatin1StringView("brandName")},
    FormField{Field::Title, QLatin1StringView("title")},
    FormField{Field::Bullet1, QLatin1StringView("featureBullet1")},
    FormField{Field::Bullet2, QLatin1StringView("featureBullet2")},
    FormField{Field::Description, QLatin1StringView("description")},
};

constexpr QLatin1StringView control_name(Field field) {
    for (const FormField& each : FORM_FIELDS)
        if (each.field == field) return each.control;
    return {};
}
