#pragma once

#include "store/list/card.h"

/// Puts a card into the state after a successful run: its design contains the listing's current texts and settings.
inline void mark_sent(Card& card, const QString& action = QStringLiteral("Publish"), const QString& design_id = {}) {
    const QString address = KnownDesign::entered_by_user(design_id).edit_url;
    card.set_design(card.design().saved(card.content_to_send(), action, address));
    card.set_status(CardStatus::Success);
}
