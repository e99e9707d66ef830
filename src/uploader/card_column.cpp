#include "uploader/card_column.h"

#include "cards/card_widget.h"
#include "widgets/effects.h"

#include <QEvent>
#include <QPaintEvent>
#include <QPainter>

#include <algorithm>

namespace {

constexpr int BLUR = 20;
constexpr int OFFSET_Y = 5;
constexpr int SPACING = 15;
constexpr int USUAL_HEIGHT = 275;
constexpr int VISIBILITY_MARGIN = 400;  // what the next turn of the wheel may show
constexpr int LEFT_MARGIN = 15;
constexpr int RIGHT_MARGIN = 10;  // the page adds the rest

}  // namespace

CardColumn::CardColumn(QWidget* parent) : QWidget(parent) {}

CardColumn::~CardColumn() {
    for (CardWidget* const card : cards_)
        if (!card->parentWidget()) delete card;
}

void CardColumn::insert_card(qsizetype position, CardWidget* card) {
    card->setParent(nullptr);  // here the style sheet would reach it, which for a card is most of its time and memory
    card->installEventFilter(this);
    cards_.insert(position, card);
    places_.insert(position, {.top = places_.value(position, {height(), 0}).top});
}

void CardColumn::remove_card(CardWidget* card) {
    card->removeEventFilter(this);
    const qsizetype position = cards_.indexOf(card);
    cards_.removeAt(position);
    places_.removeAt(position);
}

bool CardColumn::has_been_near(const CardWidget& card) const { return card.parentWidget() == this; }

void CardColumn::measure(CardWidget& card) {
    const int width = this->width() - LEFT_MARGIN - RIGHT_MARGIN;
    const int height = card.hasHeightForWidth() ? card.heightForWidth(width) : card.sizeHint().height();
    Place& place = places_[cards_.indexOf(&card)];
    place.height = height;
    place.is_outdated = false;
}

void CardColumn::stack_cards() {
    int top = 0;
    for (qsizetype i = 0; i < cards_.size(); ++i) {
        if (!has_been_near(*cards_[i])) places_[i].height = USUAL_HEIGHT;
        places_[i].top = top;
        top += places_[i].height + SPACING;
    }
    resize(width(), top);
}

int CardColumn::arrange(int width, int top, int height) {
    const Spot spot = spot_at(top);
    resize(width, this->height());
    for (qsizetype i = 0; i < cards_.size(); ++i)
        if (places_[i].is_outdated && has_been_near(*cards_[i])) measure(*cards_[i]);
    stack_cards();

    QList<CardWidget*> near_cards;
    for (qsizetype known = -1; known < near_cards.size();) {  // their true heights can bring others near
        known = near_cards.size();
        for (CardWidget* const card : cards_near(y_of(spot, height), height)) {
            if (near_cards.contains(card)) continue;
            if (!has_been_near(*card)) card->setParent(this);
            card->show();
            measure(*card);
            near_cards.append(card);
        }
        stack_cards();
    }
    for (qsizetype i = 0; i < cards_.size(); ++i) {
        CardWidget& card = *cards_[i];
        if (card.isHidden()) continue;
        // What the user types goes on arriving in a card that is scrolled away.
        if (!near_cards.contains(&card) && !card.isAncestorOf(window()->focusWidget()))
            card.hide();
        else
            card.setGeometry(LEFT_MARGIN, places_[i].top, width - LEFT_MARGIN - RIGHT_MARGIN, places_[i].height);
    }
    update();
    return y_of(spot, height);
}

/// After a card that has just been removed comes the next one. The pointer may still stand on the place of its bin, and
/// must not find the card before there.
CardColumn::Spot CardColumn::spot_at(int y) const {
    for (qsizetype i = 0; i < cards_.size(); ++i)
        if (places_[i].top + places_[i].height + SPACING > y) return {cards_[i], std::max(y - places_[i].top, 0)};
    return {};
}

/// A card that has got shorter ends where the spot was, so that the next one comes into view and no later one.
int CardColumn::y_of(const Spot& spot, int height_in_view) const {
    const int last = std::max(height() - height_in_view, 0);
    if (!spot.card) return last;
    const Place place = places_[cards_.indexOf(spot.card)];
    return std::clamp(place.top + std::min(spot.offset, place.height + SPACING), 0, last);
}

QList<CardWidget*> CardColumn::cards_near(int top, int height) const {
    return cards_between(top - VISIBILITY_MARGIN, top + height + VISIBILITY_MARGIN);
}

QList<CardWidget*> CardColumn::cards_between(int top, int bottom) const {
    QList<CardWidget*> found;
    for (qsizetype i = 0; i < cards_.size(); ++i)
        if (places_[i].top < bottom && places_[i].top + places_[i].height > top) found.append(cards_[i]);
    return found;
}

bool CardColumn::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::LayoutRequest) {
        places_[cards_.indexOf(watched)].is_outdated = true;
        emit needs_arranging();
    }
    return QWidget::eventFilter(watched, event);
}

/// Tab goes down the cards as they stand. On its own it would follow the order in which their parts were built, from
/// the title past the opened texts to the next card.
bool CardColumn::focusNextPrevChild(bool next) {
    const auto has_focus = [focused = window()->focusWidget()](const CardWidget* card) {
        return card->isAncestorOf(focused);
    };
    const qsizetype current = std::ranges::find_if(cards_, has_focus) - cards_.begin();
    QWidget* before = nullptr;
    for (const CardWidget* const card : cards_.mid(std::max<qsizetype>(current - 1, 0), 3))
        for (QWidget* const stop : card->findChildren<QWidget*>()) {
            if (stop->window() != window() || !(stop->focusPolicy() & Qt::TabFocus) || stop->focusProxy()) continue;
            if (before) setTabOrder(before, stop);
            before = stop;
        }
    return QWidget::focusNextPrevChild(next);
}

void CardColumn::paintEvent(QPaintEvent* event) {
    QPainter painter(this);
    for (const CardWidget* const card : cards_between(event->rect().top() - BLUR, event->rect().bottom() + BLUR))
        paint_shadow(painter, card->geometry().translated(0, OFFSET_Y), BLUR);
}
