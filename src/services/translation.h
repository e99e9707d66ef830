#pragma once

#include "foundation/ordered_map.h"
#include "foundation/task_result.h"

#include <optional>

/// Texts by language code, then by field name.
using Translations = OrderedMap<OrderedMap<QString>>;

/// Translation of a listing's texts into all other listing languages.
namespace translation {

/// Returns the names of all listing languages except the source, by language code, in the order of the language tabs on
/// a card.
OrderedMap<QString> targets(QStringView source_code);

/// Result of translating with Gemini. After a failure, contains the translations that were read before it.
struct GeminiResult {
    Translations translations;
    std::optional<TaskError> failure;
};

/// Translates the texts into all other languages with one request.
GeminiResult translate_with_gemini(const QString& key, const QString& model, const QString& source_code,
                                   const OrderedMap<QString>& texts);
QString prompt(const QString& source_language, const OrderedMap<QString>& texts, const OrderedMap<QString>& targets);

/// Returns the names of the languages in which the translation of at least one text is missing.
QStringList missing_languages(const OrderedMap<QString>& targets, const OrderedMap<QString>& sent,
                              const Translations& received);

/// Translates the texts into all other languages with one request for each. Throws a TaskFailure with a message for the
/// user if a request fails.
Translations translate_with_deepl(const QString& key, const QString& source_code, const OrderedMap<QString>& texts);

}  // namespace translation
