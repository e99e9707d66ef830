#pragma once

#include "store/records/listing_texts.h"

/// The marketplace's rules for the texts of a listing.
namespace text_rules {

/// Returns whether a text is too long or too short. An empty text is never an error. A description must have at least
/// 75 characters, although its counter shows no minimum.
bool is_error(Field field, const QString& text);

QString error_text(Field field, const QString& text);    ///< such as "Too long: at most 50 characters."; empty if valid
QString counter_text(Field field, const QString& text);  ///< such as "48 characters remaining (minimum 3)"
QString truncated(Field field, const QString& text);     ///< text shortened to the maximum length of the field

/// Replaces tabs with spaces. In single-line fields, also removes line breaks at the end and replaces all others with
/// spaces. The marketplace's form would remove them, which would join the words around them.
QString cleaned(Field field, QString text);

/// Returns a form of the text for comparisons with the marketplace's page. It ignores white space, whether quotation
/// marks are curly, and the Unicode form of accented letters, all of which the page may change.
QString comparable(const QString& text);

enum class LanguageStatus { Neutral, Ok, Error };
LanguageStatus language_status(const ListingTexts& texts, int language);

/// Returns a line such as "Title (EN) is too long: at most 60 characters." for each field with an error.
QStringList error_messages(const ListingTexts& texts);

/// Returns a line such as "Title (EN) is too long" for each affected field. too_long_messages() and
/// too_short_messages() together cover every error.
QStringList too_long_messages(const ListingTexts& texts);
QStringList too_short_messages(const ListingTexts& texts);

}  // namespace text_rules
