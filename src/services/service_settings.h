#pragma once

#include "foundation/settings.h"

#include <QStringList>

/// Selected Gemini model for generating and translating listings, such as "models/gemini-2.0-flash".
inline const Setting<QString> GEMINI_MODEL{"GEMINI_MODEL", {}};

/// Gemini models that the API key could use when it was last checked.
inline const Setting<QStringList> AVAILABLE_MODELS{"AVAILABLE_MODELS", {}};

/// ID of the search engine that is used with the search API key.
inline const Setting<QString> SEARCH_CX_ID{"SEARCH_CX_ID", {}};

/// Model that is selected, if available, until the user chooses another. If the settings contain an API key but no
/// model, this one also generates listings, whereas translation asks the user to select a model.
inline constexpr QLatin1StringView DEFAULT_GEMINI_MODEL{"models/gemini-2.0-flash"};
