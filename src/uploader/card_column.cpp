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
constexpr int VISIBILITY_MARGIN = 400;  // cards so near to the view have their widgets before the wheel brings them in
constexpr int NEW_WIDGETS_A_TURN = 2;   // making one takes some 5 ms, and the window must go on answering
constexpr int LEFT_MARGIN = 15;
constexpr int RIGHT_MARGIN = 10;  // the page adds the rest

QRect shadow_area(const QRect& card) { return card.translated(0, OFFSET_Y).adjusted(-BLUR, -BLUR, BLUR, BLUR); }

}  // namespace

CardColumn::CardColumn(const CardDeck& deck, MakeWidget make_widget, QWidget* parent)
    : QWidget(parent), deck_(deck), make_widget_(std::move(make_widget)) {
    on_cards_added(0, deck.cards().size());
    connect(&deck, &CardDeck::cards_added, this, &CardColumn::on_cards_added);
    connect(&deck, &CardDeck::cards_removed, this, &CardColumn::on_cards_removed);
    connect(&deck, &CardDeck::card_changed, this, [this](const Card*, Card::Changes what) {
        if (what & Card::Opening) emit needs_arranging();
    });
}

// --- Coming and going ------------------------------------------------------------------------------------------------

void CardColumn::on_cards_added(qsizetype position, qsizetype count) {
    const int top = position < places_.size() ? places_[position].top : height();
    places_.insert(position, count, Place{.top = top});
    for (qsizetype i = position; i < position + count; ++i) places_[i].card = deck_.cards()[i];
    emit needs_arranging();
}

void CardColumn::on_cards_removed(const QList<Card*>& cards) {
    const QSet<const Card*> leaving(cards.begin(), cards.end());
    for (const CardWidget* const widget : std::as_const(widgets_))
        if (widget->card() && leaving.contains(widget->card()) && widget->has_focus())
            left_place_ = place_of(widget->card()) - places_.cbegin();
    places_.removeIf([&leaving](const Place& place) { return leaving.contains(place.card); });
    filtered_out_.subtract(leaving);
    for (CardWidget* const widget : std::as_const(widgets_)) {
        if (!widget->card() || !leaving.contains(widget->card())) continue;
        // Hidden with the focus inside, the card would hand it to any other one, and the list would scroll there.
        if (widget->has_focus()) setFocus();
        widget->let_go();
    }
    emit needs_arranging();
}

void CardColumn::set_filtered_out(const QSet<const Card*>& cards) {
    filtered_out_ = cards;
    // A card with the focus would stay, and on some systems a click on a button leaves it there.
    for (const CardWidget* const widget : std::as_const(widgets_))
        if (widget->card() && cards.contains(widget->card()) && widget->has_focus())
            window()->focusWidget()->clearFocus();
    emit needs_arranging();
}

void CardColumn::take_back(const Card& card) {
    if (filtered_out_.remove(&card)) emit needs_arranging();
}

CardWidget* CardColumn::widget_of(const Card& card) const {
    const auto widget = std::ranges::find(widgets_, &card, &CardWidget::card);
    return widget == widgets_.end() ? nullptr : *widget;
}

/// Takes the widget of a card that is out of view, and makes a new one when all are needed. null: enough were made in
/// this turn, and the card has to wait for the next.
CardWidget* CardColumn::give_widget(const Card& card, const QList<const Card*>& near_cards, int& new_widgets) {
    if (CardWidget* const widget = widget_of(card)) return widget;
    CardWidget* chosen = nullptr;
    for (CardWidget* const widget : widgets_) {
        if ((widget->card() && near_cards.contains(widget->card())) || widget->has_focus()) continue;
        if (!chosen || widget->has_body() == card.is_open()) chosen = widget;
    }
    if (!chosen) {
        if (new_widgets == NEW_WIDGETS_A_TURN) return nullptr;
        ++new_widgets;
        chosen = make_widget_();
        chosen->setParent(this);
        chosen->installEventFilter(this);
        widgets_.append(chosen);
    }
    chosen->show_card(const_cast<Card&>(card));
    return chosen;
}

// --- Places ----------------------------------------------------------------------------------------------------------

QList<CardColumn::Place>::const_iterator CardColumn::place_of(const Card* card) const {
    return std::ranges::find(places_, card, &Place::card);
}

void CardColumn::measure(CardWidget& widget) {
    const int width = this->width() - LEFT_MARGIN - RIGHT_MARGIN;
    const int height = widget.hasHeightForWidth() ? widget.heightForWidth(width) : widget.sizeHint().height();
    Place& place = places_[place_of(widget.card()) - places_.cbegin()];
    place.height = height;
    place.was_open = widget.card()->is_open();
    (place.was_open ? usual_open_height_ : usual_height_) = height;
}

void CardColumn::stack_cards() {
    int top = 0;
    for (Place& place : places_) {
        place.top = top;
        if (filtered_out_.contains(place.card)) {
            place.height = 0;
            continue;
        }
        const bool is_open = place.card->is_open();
        if (place.height == 0 || (place.was_open != is_open && !widget_of(*place.card))) {
            place.height = is_open ? usual_open_height_ : usual_height_;
            place.was_open = is_open;
        }
        top += place.height + SPACING;
    }
    resize(width(), top);
}

int CardColumn::arrange(int width, int top, int height) {
    const Spot spot = spot_at(top);
    resize(width, this->height());
    for (CardWidget* const widget : widgets_)
        if (widget->card() && !widget->isHidden()) measure(*widget);
    stack_cards();

    QList<const Card*> near_cards;
    int new_widgets = 0;
    bool is_complete = true;
    for (qsizetype known = -1; known < near_cards.size();) {  // their true heights can bring others near
        known = near_cards.size();
        const QList<const Card*> found = cards_near(y_of(spot, height), height);
        for (const Card* const card : found) {
            if (near_cards.contains(card)) continue;
            near_cards.append(card);
            CardWidget* const widget = give_widget(*card, near_cards + found, new_widgets);
            is_complete = is_complete && widget;
            if (!widget) continue;
            widget->show();
            measure(*widget);
        }
        stack_cards();
    }
    for (CardWidget* const widget : widgets_) {
        if (!widget->card() || widget->isHidden()) continue;
        const auto place = place_of(widget->card());
        // Hidden, a card would lose the focus. The user may scroll away and go on typing.
        if (!near_cards.contains(widget->card()) && !widget->has_focus())
            widget->hide();
        else
            widget->setGeometry(LEFT_MARGIN, place->top, width - LEFT_MARGIN - RIGHT_MARGIN, place->height);
    }
    repaint_shadows();
    if (!is_complete) emit needs_arranging();
    return y_of(spot, height);
}

/// Only where a card has come, gone or moved: what just scrolls along is not painted again.
void CardColumn::repaint_shadows() {
    QSet<QRect> cards;
    for (const CardWidget* const widget : std::as_const(widgets_))
        if (!widget->isHidden()) cards.insert(widget->geometry());
    const QSet<QRect> before = std::exchange(shadowed_, cards);
    for (const QRect& card : (before - cards) + (cards - before)) update(shadow_area(card));
}

/// What is at the top of the view. When that card has just been removed, the next one moves up into its place: with the
/// card before there, a second click on the same spot would delete a listing that the user wanted to keep.
CardColumn::Spot CardColumn::spot_at(int y) const {
    for (qsizetype i = 0; i < places_.size(); ++i)
        if (const Place& place = places_[i]; place.top + place.height + SPACING > y)
            return {place.card, std::max(y - place.top, 0), i};
    return {};
}

/// Where the view has to start to show the spot again. When the card is shorter now and the spot below its end, the
/// next card starts there, so that the reader misses none.
int CardColumn::y_of(const Spot& spot, int height_in_view) const {
    const int last = std::max(height() - height_in_view, 0);
    if (!spot.card || places_.isEmpty()) return last;
    const auto place = place_of(spot.card);
    if (place == places_.end()) return std::min(places_[std::min(spot.position, places_.size() - 1)].top, last);
    return std::clamp(place->top + std::min(spot.offset, place->height + SPACING), 0, last);
}

/// Those in view come first, from the top down. At the list's top, what is missing above is near below: all widgets are
/// there before the user begins to scroll, who would have to wait for each new one.
QList<const Card*> CardColumn::cards_near(int top, int height) const {
    const int missing_above = std::max(VISIBILITY_MARGIN - top, 0);
    const int margin_below = VISIBILITY_MARGIN + (missing_above > 0 ? missing_above + usual_height_ + SPACING : 0);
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

// --- As a widget -----------------------------------------------------------------------------------------------------

bool CardColumn::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::LayoutRequest) emit needs_arranging();
    return QWidget::eventFilter(watched, event);
}

QList<QWidget*> CardColumn::stops_in(const Card& card) const {
    const CardWidget* const widget = widget_of(card);
    QList<QWidget*> stops = widget ? widget->findChildren<QWidget*>() : QList<QWidget*>();
    stops.removeIf([this](const QWidget* stop) {
        return stop->window() != window() || !(stop->focusPolicy() & Qt::TabFocus) || stop->focusProxy();
    });
    return stops;
}

/// Tab goes down the cards as they stand. Qt's own order is that in which the fields were made: those of a card that
/// was opened later come after all other cards.
bool CardColumn::focusNextPrevChild(bool next) {
    QList<CardWidget*> shown = widgets_;
    shown.removeIf([](const CardWidget* widget) { return widget->isHidden(); });
    std::ranges::sort(shown, {}, [](const CardWidget* widget) { return widget->y(); });
    QWidget* before = nullptr;
    for (const CardWidget* const widget : std::as_const(shown))
        for (QWidget* const stop : stops_in(*widget->card())) {
            if (before) setTabOrder(before, stop);
            before = stop;
        }
    return (hasFocus() && focus_left_place()) || QWidget::focusNextPrevChild(next);
}

/// Who deletes by keyboard goes on with the card that has moved up.
bool CardColumn::focus_left_place() {
    if (places_.isEmpty()) return false;
    const QList<QWidget*> stops = stops_in(*places_[std::min(left_place_, places_.size() - 1)].card);
    if (!stops.isEmpty()) stops.first()->setFocus(Qt::TabFocusReason);
    return !stops.isEmpty();
}

void CardColumn::paintEvent(QPaintEvent* event) {
    QPainter painter(this);
    for (const QRect& card : std::as_const(shadowed_))
        if (shadow_area(card).intersects(event->rect())) paint_shadow(painter, card.translated(0, OFFSET_Y), BLUR);
}
