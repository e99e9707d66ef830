#pragma once

#include "automation/design/entered_listing.h"
#include "foundation/json.h"

#include <QString>
#include <QStringList>

class RunContext;

namespace steps {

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

}  // namespace steps
