#pragma once

#include <QLatin1StringView>

/// Why a card cannot be started now, as its own button and the queue say it.
inline constexpr QLatin1StringView ALREADY_IN_QUEUE{"This listing is already in the queue or running."};
