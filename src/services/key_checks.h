#pragma once

#include "services/deepl_client.h"

/// Functions that check an API key by sending a request to its service. They throw a TaskFailure with a message for the
/// user if the check fails.
namespace key_checks {

QStringList check_gemini_key(const QString& key);                  ///< names of models that can write texts
UsageData check_deepl_key(const QString& key);                     ///< usage of the key's account
void check_search_key(const QString& key, const QString& engine);  ///< BadRequest probably means a wrong `engine`

}  // namespace key_checks
