#pragma once

#include "store/records/listing_texts.h"

#include <QLatin1StringView>

#include <array>

/// A text of the card and the name of its field in the page's listing form.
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

constexpr QLatin1StringView control_of(Field wanted) {
    for (const FormField& each : FORM_FIELDS)
        if (each.field == wanted) return each.control;
    return {};
}
