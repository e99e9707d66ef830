#pragma once

#include <QLatin1StringView>

/// Why a card cannot be started now, as its own button and the queue say it.
inline constexpr QLatin1StringView ALREADY_IN_QUEUE{"This listing is already in the queue or running."};

/// What a card and its finished run say of a picture that went nowhere.
inline constexpr QLatin1StringView BACK_NOT_PRINTED{"The template doesn't print the back."};

/// What a card says of a new front picture that no edit sends.
inline constexpr QLatin1StringView FRONT_STAYS{
    "The design online keeps its front picture. You can change it on the marketplace."};

/// Beside the template, and of a run that has sold nothing.
inline constexpr QLatin1StringView NO_COUNTRY{"The template chooses no country."};
