#pragma once

#include "foundation/app_config.h"

#include <QString>

class CardWidget;

/// What became of a card. Its text on the card is the state itself: the store keeps it, filters and counts read it.
struct CardStatus {
    QString text;
    QString color;

    /// The card stays as it is until the user runs it again.
    bool is_final() const;

    /// A status as it was stored.
    static CardStatus restored(const QString& text);

    static const CardStatus QUEUED;
    static const CardStatus SUCCESS;
    static const CardStatus FAILED;
    static const CardStatus UNPROVEN;  ///< the run ended before it saw what became of the design
    static const CardStatus CANCELLED;
    static const CardStatus SKIPPED;
    static const CardStatus NONE;
};

/// Shows the status with its icon on the card. A final one is saved with the card.
void set_card_status(CardWidget& card, const CardStatus& status, const QString& tooltip = {});

/// The same for a card that comes from the store: nothing is saved.
void restore_card_status(CardWidget& card, const QString& text);

bool is_successful(const QString& status_text);
