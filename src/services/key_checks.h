#pragma once

#include "services/deepl_client.h"

/// Try with the services what the user has entered. What fails throws a TaskFailure that tells the user why.
namespace key_checks {

QStringList gemini(const QString& key);                  ///< the models that it may use
UsageData deepl(const QString& key);                     ///< of its account
void search(const QString& key, const QString& engine);  ///< of the kind BadRequest when the engine is to be corrected

}  // namespace key_checks
