#pragma once

#include "automation/entered_listing.h"
#include "foundation/json.h"
#include "store/listing_texts.h"
#include "store/text_rules.h"

#include <QLatin1StringView>
#include <QString>

#include <array>

class RunContext;

namespace steps {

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

/// Sets the given texts of one language, by their fields' names, and gives for each of the page's fields its `text` and
/// whether it is `locked`.
Json enter_texts(RunContext& run, const QString& code, const Json& texts);
Json read_texts(RunContext& run, const QString& code);  ///< the same, and changes nothing

QStringList shown_titles(RunContext& run);  ///< those that the form holds, in whatever language

/// Has the page look at these texts in the moment of the next click, before it acts on it, and put back what has
/// changed by then: a page that fills its form late may do so at any time.
void keep_texts_until_click(RunContext& run, const EnteredTexts& texts);

/// What EnteredTexts holds of such fields.
Json texts_of(const Json& fields);

using text_rules::comparable;

}  // namespace steps
