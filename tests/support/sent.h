#pragma once

#include "store/list/card.h"

/// Returns the content that the card's design will have after a complete upload.
inline SentListing content_to_send(const Card& card) {
    SentListing listing = card.is_edit_mode() ? card.design().sent : SentListing();
    listing.card_when_sent = card.record().fingerprints();
    listing.template_id = fingerprint_of_name(card.template_choice());
    listing.template_fingerprints = card.templates()->fingerprints(card.template_choice());
    return listing;
}

/// Puts a card into the state after a successful run: its design contains the listing's current texts and settings.
inline void mark_sent(Card& card, const QString& action = QStringLiteral("Publish"), const QString& design_id = {}) {
    const QString address = KnownDesign::entered_by_user(design_id).edit_url;
    card.set_design(card.design().saved(content_to_send(card), action, address));
    card.set_status(CardStatus::Success);
}
