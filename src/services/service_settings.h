#pragma once

#include "foundation/settings.h"

#include <QStringList>

/// The model that writes and translates listings, as the service names it: "models/..."
inline const Setting<QString> GEMINI_MODEL{"GEMINI_MODEL", {}};

/// What the key for that service can use.
inline const Setting<QStringList> AVAILABLE_MODELS{"AVAILABLE_MODELS", {}};

/// The search engine that the key for searches belongs to.
inline const Setting<QString> SEARCH_CX_ID{"SEARCH_CX_ID", {}};

/// Writes the listings when none was chosen. Translations ask for a choice instead.
inline constexpr QLatin1StringView DEFAULT_GEMINI_MODEL{"models/gemini-2.0-flash"};
