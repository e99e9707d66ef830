#pragma once

class CardWidget;

/// What a card asks of the page that holds it. An interface, so that a card can live and be tested without the page.
class CardHost {
public:
    virtual ~CardHost() = default;

    virtual bool is_queued_or_running(const CardWidget& card) const = 0;
    virtual void toggle_pause_from_card(CardWidget& card) = 0;
};
