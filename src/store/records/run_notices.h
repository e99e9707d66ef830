#pragma once

#include <QLatin1StringView>

/// Reason why a run can't be started now.
inline constexpr QLatin1StringView ALREADY_IN_QUEUE{"This listing is already in the queue or running."};

/// Short form of MAYBE_SUBMITTED for cards, which have little room and already show the status.
inline constexpr QLatin1StringView CHECK_MARKETPLACE{"Check the marketplace."};

/// Shown if a listing without a Design ID may already have been submitted.
inline constexpr QLatin1StringView ENTER_DESIGN_ID{
    "If the design is on the marketplace, enter its Design ID on the card. If it is still missing the next day, run "
    "the listing again."};

/// Shown if a card has a back picture that its template doesn't print.
inline constexpr QLatin1StringView BACK_NOT_PRINTED{"The template doesn't use the back image."};

/// Shown if the front picture online is known to differ from the card's and edits won't replace it on all products.
/// Most edits keep the picture that is online.
inline constexpr QLatin1StringView FRONT_NOT_REPLACED{
    "The front image online won't be replaced. You can change it on the marketplace."};

/// Reason why the chosen template offers no product.
inline constexpr QLatin1StringView NO_COUNTRY{"No market is selected in the template."};
