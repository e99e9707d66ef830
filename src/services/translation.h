#pragma once

#include "foundation/http_client.h"
#include "foundation/ordered_map.h"

/// Translations of a listing by Gemini: what is asked, and what is made of the answer.
namespace translation {

/// All listing languages but the source, code to name, in the order of the card's tabs.
OrderedMap<QString> targets(QStringView source_code);

QString prompt(const QString& source_language, const OrderedMap<QString>& texts, const OrderedMap<QString>& targets);

/// Hands on what became of the sent texts in each target language, in the order of the reply. Throws ServiceError
/// where the reply stops being what was asked for; the languages before that have been handed on then.
void read_reply(const http::Response& response, const OrderedMap<QString>& sent, const OrderedMap<QString>& targets,
                const std::function<void(const QString& language, const OrderedMap<QString>& texts)>& deliver);

/// The names of the languages in which a text that was sent did not come back under its name.
QStringList missing(const OrderedMap<QString>& targets, const OrderedMap<QString>& sent,
                    const OrderedMap<OrderedMap<QString>>& delivered);

}  // namespace translation
