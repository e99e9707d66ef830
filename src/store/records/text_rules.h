#pragma once

#include "store/records/listing_texts.h"

/// What the marketplace accepts of a listing's texts, as plain functions of the texts.
namespace text_rules {

/// Longer than the maximum, or there but shorter than the minimum. An empty text is never an error.
/// A description is empty or at least 75 characters long, though its counter shows no minimum.
bool is_error(Field field, const QString& text);

QString error_text(Field field, const QString& text);    ///< what the text would have to be; empty without an error
QString counter_text(Field field, const QString& text);  ///< "48 characters remaining (minimum 3)"
QString truncated(Field field, const QString& text);     ///< cut to the field's maximum

/// Without tabs, and without line breaks where the marketplace's form has one line: it drops them, and the words beside
/// them would grow together.
QString cleaned(Field field, QString text);

/// Forms treat blanks, line ends and quotation marks in their own ways, and a letter with an accent can be written in
/// two: texts that differ only by that are the same here.
QString comparable(const QString& text);

enum class LanguageStatus { Neutral, Ok, Error };
LanguageStatus language_status(const ListingTexts& texts, int language);

bool has_error(const ListingTexts& texts);  ///< in any field of any language

/// "Title (EN) is too long", for each such field. The two together name whatever has_error() finds.
QStringList too_long(const ListingTexts& texts);
QStringList too_short(const ListingTexts& texts);

}  // namespace text_rules
