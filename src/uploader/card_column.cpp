#include "uploader/card_column.h"

#include "cards/card_widget.h"
#include "foundation/app_config.h"

#include <qdrawutil.h>
#include <QEvent>
#include <QPaintEvent>
#include <QPainter>

#include <algorithm>
#include <cmath>

namespace {

constexpr int BLUR = 20;
constexpr int OFFSET_Y = 5;
constexpr int SPACING = 15;
constexpr int LEFT_MARGIN = 15;
constexpr int RIGHT_MARGIN = 10;  // the page adds the rest

/// The soft edge of a shadow, once, as a picture whose middle can be stretched to any card.
QPixmap draw_shadow() {
    constexpr int SIDE = 4 * BLUR + 1;
    QImage image(SIDE, SIDE, QImage::Format_ARGB32_Premultiplied);
    const auto coverage = [](int position) {
        // A step blurred by a bell curve: half at the card's edge, nothing one blur radius outside.
        const double distance = std::min(position, SIDE - 1 - position) - BLUR;
        return 0.5 * (1 + std::erf(distance / (BLUR / 2.0)));
    };
    const int full = qAlpha(AppConfig::SHADOW_COLOR);
    for (int y = 0; y < SIDE; ++y)
        for (int x = 0; x < SIDE; ++x)
            image.setPixel(x, y, qRgba(0, 0, 0, static_cast<int>(full * coverage(x) * coverage(y))));
    return QPixmap::fromImage(image);
}

}  // namespace

CardColumn::CardColumn(QWidget* parent) : QWidget(parent), shadow_(draw_shadow()) {}

CardColumn::~CardColumn() {
    for (CardWidget* const card : cards_)
        if (!card->parentWidget()) delete card;
}

void CardColumn::insert_card(qsizetype position, CardWidget* card) {
    card->setParent(nullptr);  // here the style sheet would reach it, which for a card is most of its time and memory
    card->installEventFilter(this);
    cards_.insert(position, card);
}

void CardColumn::remove_card(CardWidget* card) {
    card->removeEventFilter(this);
    cards_.removeOne(card);
}

int CardColumn::height_of(const CardWidget& card, int width) {
    if (card.isHidden()) return usual_height_;
    const int height = card.hasHeightForWidth() ? card.heightForWidth(width) : card.sizeHint().height();
    if (!card.is_expanded()) usual_height_ = height;
    return height;
}

void CardColumn::place_cards(int width) {
    places_.resize(cards_.size());
    int top = 0;
    for (qsizetype i = 0; i < cards_.size(); ++i) {
        places_[i] = {top, height_of(*cards_[i], width - LEFT_MARGIN - RIGHT_MARGIN)};
        top += places_[i].height + SPACING;
    }
    resize(width, top);
}

int CardColumn::arrange(int width, int top, int bottom) {
    place_cards(width);
    const QList<CardWidget*> near_cards = cards_between(top, bottom);
    const qsizetype first = near_cards.isEmpty() ? -1 : cards_.indexOf(near_cards.first());
    const int before = first < 0 ? 0 : places_[first].top;
    for (CardWidget* const card : near_cards) {
        if (card->parentWidget() != this) card->setParent(this);
        card->setVisible(true);
    }
    place_cards(width);
    for (qsizetype i = 0; i < cards_.size(); ++i)
        if (!cards_[i]->isHidden())
            cards_[i]->setGeometry(LEFT_MARGIN, places_[i].top, width - LEFT_MARGIN - RIGHT_MARGIN, places_[i].height);
    update();
    return first < 0 ? 0 : places_[first].top - before;
}

QList<CardWidget*> CardColumn::cards_between(int top, int bottom) const {
    QList<CardWidget*> found;
    for (qsizetype i = 0; i < places_.size() && i < cards_.size(); ++i)
        if (places_[i].top < bottom && places_[i].top + places_[i].height > top) found.append(cards_[i]);
    return found;
}

bool CardColumn::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::LayoutRequest) emit needs_arranging();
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
    constexpr QMargins EDGE(2 * BLUR, 2 * BLUR, 2 * BLUR, 2 * BLUR);
    for (const CardWidget* const card : cards_between(event->rect().top() - BLUR, event->rect().bottom() + BLUR))
        qDrawBorderPixmap(&painter, card->geometry().translated(0, OFFSET_Y).adjusted(-BLUR, -BLUR, BLUR, BLUR), EDGE,
                          shadow_);
}
