#pragma once

#include "services/deepl_client.h"

/// Functions that check an API key by sending a request to its service. They throw a TaskFailure with a message for the
/// user if the check fails.
namespace key_checks {

QStringList gemini(const QString& key);                  ///< names of the models that the key can use
UsageData deepl(const QString& key);                     ///< usage of the key's account
void search(const QString& key, const QString& engine);  ///< fails with BadRequest if the search engine ID is wrong

}  // namespace key_checks
