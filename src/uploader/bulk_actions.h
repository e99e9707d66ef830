#pragma once

#include "store/records/card_value.h"

#include <QObject>

class Card;
class CardDeck;
class CardHistory;

/// What the user does to all selected cards at once. Those that a filter hides take part.
class CardTools : public QObject {
    Q_OBJECT

public:
    CardTools(CardDeck& deck, CardHistory& history, QWidget* page);

    void copy_listing_to_selected_cards(int source, int destination);
    void reset_edit_mode_for_selected_cards();
    void handle_apply_to_selected(Card* source, const CardValue& value);

private:
    CardDeck& deck_;
    CardHistory& history_;
    QWidget* const page_;
};
