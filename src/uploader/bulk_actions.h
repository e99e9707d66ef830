#pragma once

#include "store/records/card_value_kind.h"

#include <QObject>

class Card;
class CardDeck;
class CardHistory;

/// Actions on the selected cards, including those that a filter hides.
class BulkActions : public QObject {
    Q_OBJECT

public:
    BulkActions(CardDeck& deck, CardHistory& history, QWidget* page);

    void copy_listing_to_selected_cards(int source, int destination);
    void reset_edit_mode_for_selected_cards();
    void handle_apply_to_selected(Card* source, const CardValueKind& value);

private:
    CardDeck& deck_;
    CardHistory& history_;
    QWidget* const page_;
};
