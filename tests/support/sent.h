#pragma once

#include "store/list/card.h"

/// As a run leaves a listing whose design holds all that it says.
inline void mark_sent(Card& card, const QString& action = QStringLiteral("Publish"), const QString& design_id = {}) {
    const QString address = KnownDesign::named(design_id).edit_url;
    card.set_design(card.design().saved(card.listing_to_send(), action, address));
    card.set_status(CardStatus::Success);
}
