#include "uploader/card_column.h"

#include "cards/card_widget.h"
#include "widgets/effects.h"

#include <QEvent>
#include <QPaintEvent>
#include <QPainter>

#include <algorithm>
#include <utility>

namespace {

constexpr int BLUR = 20;
constexpr int OFFSET_Y = 5;
constexpr int SPACING = 15;
// Empty space below the last card, which can thus be scrolled clear of the undo line.
constexpr int END_SPACE = 45;
constexpr int VISIBILITY_MARGIN = 400;         // distance from the view, in pixels, within which cards have widgets
constexpr int MAX_NEW_WIDGETS_PER_LAYOUT = 2;  // keeps scrolling smooth: creating a widget takes about 5 ms
constexpr int LEFT_MARGIN = 15;
constexpr int RIGHT_MARGIN = 10;  // looks as wide as LEFT_MARGIN, because the page adds 5 pixels on the right

QRect shadow_area(const QRect& card) { return card.translated(0, OFFSET_Y).adjusted(-BLUR, -BLUR, BLUR, BLUR); }

}  // namespace

CardColumn::CardColumn(const CardDeck& deck, MakeWidget make_widget, QWidget* parent)
    : QWidget(parent), deck_(deck), make_widget_(std::move(make_widget)) {
    on_cards_added(0, deck.cards().size());
    connect(&deck, &CardDeck::cards_added, this, &CardColumn::on_cards_added);
    connect(&deck, &CardDeck::cards_removed, this, &CardColumn::on_cards_removed);
    connect(&deck, &CardDeck::card_changed, this, [this](const Card*, Card::Changes changes) {
        if (changes & Card::OpenState) emit layout_invalidated();
    });
}

// --- Adding, removing and filtering cards ----------------------------------------------------------------------------

void CardColumn::on_cards_added(qsizetype position, qsizetype count) {
    const int top = position < places_.size() ? places_[position].top : height();
    places_.insert(position, count, Place{.top = top});
    for (qsizetype i = position; i < position + count; ++i) places_[i].card = deck_.cards()[i];
    emit layout_invalidated();
}

void CardColumn::on_cards_removed(const QList<Card*>& cards) {
    const QSet<const Card*> removed(cards.begin(), cards.end());
    for (const CardWidget* const widget : std::as_const(widgets_))
        if (widget->card() && removed.contains(widget->card()) && widget->has_focus())
            removed_focus_index_ = place_of(widget->card()) - places_.cbegin();
    places_.removeIf([&removed](const Place& place) { return removed.contains(place.card); });
    filtered_out_.subtract(removed);
    for (CardWidget* const widget : std::as_const(widgets_)) {
        if (!widget->card() || !removed.contains(widget->card())) continue;
        // Takes the focus from a card before hiding it. Otherwise, Qt would focus another card, and the list would
        // scroll there.
        if (widget->has_focus()) setFocus();
        widget->clear_card();
    }
    emit layout_invalidated();
}

void CardColumn::set_filtered_out(const QSet<const Card*>& cards) {
    filtered_out_ = cards;
    // Removes the focus from a card that the filter hides, because arrange() never hides a focused card. A click on a
    // filter button isn't enough: on some systems, it doesn't move the focus.
    for (const CardWidget* const widget : std::as_const(widgets_))
        if (widget->card() && cards.contains(widget->card()) && widget->has_focus())
            window()->focusWidget()->clearFocus();
    emit layout_invalidated();
}

void CardColumn::exempt_from_filter(const Card& card) {
    if (filtered_out_.remove(&card)) emit layout_invalidated();
}

CardWidget* CardColumn::widget_of(const Card& card) const {
    const auto widget = std::ranges::find(widgets_, &card, &CardWidget::card);
    return widget == widgets_.end() ? nullptr : *widget;
}

/// Returns the card's widget. If the card has none, reuses one that no card near the view needs or creates a new one.
/// Returns null if MAX_NEW_WIDGETS_PER_LAYOUT is reached: the card then gets a widget in a later layout.
CardWidget* CardColumn::assign_widget(const Card& card, const QList<const Card*>& near_cards, int& new_widgets) {
    if (CardWidget* const widget = widget_of(card)) return widget;
    CardWidget* chosen = nullptr;
    for (CardWidget* const widget : widgets_) {
        if ((widget->card() && near_cards.contains(widget->card())) || widget->has_focus()) continue;
        if (!chosen || widget->has_body() == card.is_open()) chosen = widget;
    }
    if (!chosen) {
        if (new_widgets == MAX_NEW_WIDGETS_PER_LAYOUT) return nullptr;
        ++new_widgets;
        chosen = make_widget_();
        chosen->setParent(this);
        chosen->installEventFilter(this);
        widgets_.append(chosen);
    }
    chosen->show_card(const_cast<Card&>(card));
    return chosen;
}

// --- Layout ----------------------------------------------------------------------------------------------------------

QList<CardColumn::Place>::const_iterator CardColumn::place_of(const Card* card) const {
    return std::ranges::find(places_, card, &Place::card);
}

void CardColumn::measure(CardWidget& widget) {
    const int width = this->width() - LEFT_MARGIN - RIGHT_MARGIN;
    const int height = widget.hasHeightForWidth() ? widget.heightForWidth(width) : widget.sizeHint().height();
    Place& place = places_[place_of(widget.card()) - places_.cbegin()];
    place.height = height;
    place.was_open = widget.card()->is_open();
    (place.was_open ? estimated_open_height_ : estimated_height_) = height;
}

void CardColumn::update_positions() {
    int top = 0;
    for (Place& place : places_) {
        place.top = top;
        if (filtered_out_.contains(place.card)) {
            place.height = 0;
            continue;
        }
        const bool is_open = place.card->is_open();
        if (place.height == 0 || (place.was_open != is_open && !widget_of(*place.card))) {
            place.height = is_open ? estimated_open_height_ : estimated_height_;
            place.was_open = is_open;
        }
        top += place.height + SPACING;
    }
    resize(width(), top + END_SPACE);
}

int CardColumn::arrange(int width, int top, int height) {
    const ScrollAnchor anchor = anchor_at(top);
    resize(width, this->height());
    for (CardWidget* const widget : widgets_)
        if (widget->card() && !widget->isHidden()) measure(*widget);
    update_positions();

    QList<const Card*> near_cards;
    int new_widgets = 0;
    bool is_complete = true;
    // Repeats until no more cards come near the view. When a card gets a widget, its real height replaces the estimated
    // one, which can move other cards closer.
    for (qsizetype known = -1; known < near_cards.size();) {
        known = near_cards.size();
        const QList<const Card*> found = cards_near(scroll_position_for(anchor, height), height);
        for (const Card* const card : found) {
            if (near_cards.contains(card)) continue;
            near_cards.append(card);
            CardWidget* const widget = assign_widget(*card, near_cards + found, new_widgets);
            is_complete = is_complete && widget;
            if (!widget) continue;
            widget->show();
            measure(*widget);
        }
        update_positions();
    }
    for (CardWidget* const widget : widgets_) {
        if (!widget->card() || widget->isHidden()) continue;
        const auto place = place_of(widget->card());
        // Keeps the focused card's widget even when it is out of view, since the user may scroll away and go on typing.
        if (!near_cards.contains(widget->card()) && !widget->has_focus())
            widget->hide();
        else
            widget->setGeometry(LEFT_MARGIN, place->top, width - LEFT_MARGIN - RIGHT_MARGIN, place->height);
    }
    repaint_shadows();
    if (!is_complete) emit layout_invalidated();
    return scroll_position_for(anchor, height);
}

/// Repaints shadows only where a card's widget has appeared, disappeared, moved within the column or been resized.
void CardColumn::repaint_shadows() {
    QSet<QRect> cards;
    for (const CardWidget* const widget : std::as_const(widgets_))
        if (!widget->isHidden()) cards.insert(widget->geometry());
    const QSet<QRect> before = std::exchange(shadowed_, cards);
    for (const QRect& card : (before - cards) + (cards - before)) update(shadow_area(card));
}

/// Returns the card at `y`, its index, and the distance of `y` from its top. The card may be one that is filtered out
/// there; it is null at the end of the list. If the card at `y` was just deleted, returns the top of the next one.
/// Otherwise, the previous card could move under the mouse pointer, and the user's next click could delete it, too.
CardColumn::ScrollAnchor CardColumn::anchor_at(int y) const {
    for (qsizetype i = 0; i < places_.size(); ++i)
        if (const Place& place = places_[i]; place.top + place.height + SPACING > y)
            return {place.card, std::max(y - place.top, 0), i};
    return {};
}

/// Returns the scroll position that puts the anchor at the top of the view, or the last position if the list is too
/// short. If the anchor's card has since been deleted, uses the card that now has its index.
int CardColumn::scroll_position_for(const ScrollAnchor& anchor, int view_height) const {
    const int last = std::max(height() - view_height, 0);
    if (!anchor.card || places_.isEmpty()) return last;
    const auto place = place_of(anchor.card);
    if (place == places_.end()) return std::min(places_[std::min(anchor.position, places_.size() - 1)].top, last);
    return std::clamp(place->top + std::min(anchor.offset, place->height + SPACING), 0, last);
}

/// Returns the cards in view from top to bottom, then those near it. At the start of the list, this includes more cards
/// below the view, so that their widgets exist before the user starts to scroll.
QList<const Card*> CardColumn::cards_near(int top, int height) const {
    const int missing_above = std::max(VISIBILITY_MARGIN - top, 0);
    const int margin_below = VISIBILITY_MARGIN + (missing_above > 0 ? missing_above + estimated_height_ + SPACING : 0);
    QList<const Card*> in_view;
    QList<const Card*> around;
    for (const Place& place : places_) {
        if (place.height == 0) continue;
        const int above = top - (place.top + place.height);
        const int below = place.top - (top + height);
        if (above < 0 && below < 0)
            in_view.append(place.card);
        else if (above < VISIBILITY_MARGIN && below < margin_below)
            around.append(place.card);
    }
    return in_view + around;
}

// --- Events ----------------------------------------------------------------------------------------------------------

bool CardColumn::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::LayoutRequest) emit layout_invalidated();
    return QWidget::eventFilter(watched, event);
}

QList<QWidget*> CardColumn::tab_stops(const Card& card) const {
    const CardWidget* const widget = widget_of(card);
    QList<QWidget*> stops = widget ? widget->findChildren<QWidget*>() : QList<QWidget*>();
    stops.removeIf([this](const QWidget* stop) {
        return stop->window() != window() || !(stop->focusPolicy() & Qt::TabFocus) || stop->focusProxy();
    });
    return stops;
}

/// Before moving the focus, sets the tab order from the first card to the last. By default, Qt uses the order in which
/// the fields were created, which is wrong once a card has been expanded or a widget reused.
bool CardColumn::focusNextPrevChild(bool next) {
    QList<CardWidget*> shown = widgets_;
    shown.removeIf([](const CardWidget* widget) { return widget->isHidden(); });
    std::ranges::sort(shown, {}, [](const CardWidget* widget) { return widget->y(); });
    QWidget* before = nullptr;
    for (const CardWidget* const widget : std::as_const(shown))
        for (QWidget* const stop : tab_stops(*widget->card())) {
            if (before) setTabOrder(before, stop);
            before = stop;
        }
    return (hasFocus() && focus_card_after_removed()) || QWidget::focusNextPrevChild(next);
}

/// Focuses the card that has taken the place of a removed one, or the last card, so that the user can go on deleting
/// with the keyboard. Returns false if there is no such card or it has no widget.
bool CardColumn::focus_card_after_removed() {
    if (places_.isEmpty()) return false;
    const QList<QWidget*> stops = tab_stops(*places_[std::min(removed_focus_index_, places_.size() - 1)].card);
    if (!stops.isEmpty()) stops.first()->setFocus(Qt::TabFocusReason);
    return !stops.isEmpty();
}

void CardColumn::paintEvent(QPaintEvent* event) {
    QPainter painter(this);
    for (const QRect& card : std::as_const(shadowed_))
        if (shadow_area(card).intersects(event->rect())) paint_shadow(painter, card.translated(0, OFFSET_Y), BLUR);
}
