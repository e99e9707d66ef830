#pragma once

#include "automation/design/entered_listing.h"
#include "foundation/json.h"

#include <QString>
#include <QStringList>

class RunContext;

namespace steps {

/// Enters texts into the form's fields for one language. `code` is the language code, and `texts` maps field names to
/// texts. Returns the `text` of each field and whether it is `locked`, by field name. If the page contains no fields
/// for this language, opens its section first: a page that renders its sections again may have closed it. Waits for the
/// section at most `seconds` (0: the default timeout).
Json enter_texts(RunContext& run, const QString& code, const Json& texts, int seconds = 0);
/// Returns the same as enter_texts(), but enters nothing.
Json read_texts(RunContext& run, const QString& code, int seconds = 0);

/// Returns the trimmed titles that the form contains, except empty ones. It may lack those of closed sections.
QStringList shown_titles(RunContext& run);
/// Opens sections until the form contains a title. Does nothing if it already does.
void show_title(RunContext& run);
/// Returns the card's titles in all languages, whole and truncated.
QStringList card_titles(const RunContext& run);

/// Makes the page restore these texts right before it handles the next click, since a slow page may overwrite them with
/// the design's old texts at any time.
void keep_texts_until_click(RunContext& run, const EnteredTexts& texts);

/// Converts the result of enter_texts() or read_texts() to an object that maps field names to texts.
Json texts_of(const Json& fields);

}  // namespace steps
