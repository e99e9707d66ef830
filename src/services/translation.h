#pragma once

#include "foundation/ordered_map.h"
#include "foundation/task_result.h"

#include <optional>

/// Texts by field name, by language code.
using Translations = OrderedMap<OrderedMap<QString>>;

/// The texts of a listing in all its other languages. Languages are given by their codes.
namespace translation {

/// All listing languages but the source, code to name, in the order of the card's tabs.
OrderedMap<QString> targets(QStringView source_code);

/// With one request. What came before a failure counts.
struct ByGemini {
    Translations translations;
    std::optional<TaskError> failure;
};
ByGemini by_gemini(const QString& key, const QString& model, const QString& source_code,
                   const OrderedMap<QString>& texts);
QString prompt(const QString& source_language, const OrderedMap<QString>& texts, const OrderedMap<QString>& targets);

/// The names of the languages in which a text that was sent did not come back under its name.
QStringList missing(const OrderedMap<QString>& targets, const OrderedMap<QString>& sent, const Translations& delivered);

/// With one request for each language: all of them or none. Throws a TaskFailure that tells the user why.
Translations by_deepl(const QString& key, const QString& source_code, const OrderedMap<QString>& texts);

}  // namespace translation
