#include "uploader/card_list.h"

#include "cards/card_style.h"
#include "cards/card_widget.h"
#include "cards/thumbnail_color_combo.h"

#include <QFocusEvent>
#include <QLabel>
#include <QScopedValueRollback>
#include <QScrollBar>

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

constexpr int SCROLL_SETTLES_MS = 60;

}  // namespace

CardList::CardList(CardDeck& deck, CardHistory& history, ArtworkShelf& shelf, QSettings& settings, TextServices& texts,
                   QWidget* parent)
    : QScrollArea(parent),
      deck_(deck),
      history_(history),
      shelf_(shelf),
      settings_(settings),
      texts_(texts),
      no_match_(new QLabel(u"No listing matches."_s, viewport())) {
    setFrameShape(QFrame::NoFrame);
    column_ = new CardColumn(deck, [this] { return make_widget(); });
    column_->setStyleSheet(card_style());
    ThumbnailColorCombo::refresh_default(settings_);
    setWidget(column_);
    no_match_->setObjectName(u"PlaceholderText"_s);
    no_match_->setAlignment(Qt::AlignCenter);
    connect(&deck, &CardDeck::card_changed, this, [this](Card* card, Card::Changes what) {
        if (filter_.is_on()) note_work(*card, what);
    });

    visibility_update_timer_.setSingleShot(true);
    visibility_update_timer_.setInterval(SCROLL_SETTLES_MS);
    connect(&visibility_update_timer_, &QTimer::timeout, this, &CardList::come_into_view);
    connect(verticalScrollBar(), &QScrollBar::valueChanged, this, [this] {
        if (!is_arranging_) arrange();  // at once, or the new cards would be missing for a frame
    });
    opening_timer_.setSingleShot(true);
    connect(&opening_timer_, &QTimer::timeout, this, &CardList::open_next_card);
    arrange_timer_.setSingleShot(true);
    connect(&arrange_timer_, &QTimer::timeout, this, &CardList::arrange);
    connect(column_, &CardColumn::needs_arranging, this, [this] {
        if (!arrange_timer_.isActive()) arrange_timer_.start(0);
    });
}

CardWidget* CardList::make_widget() {
    auto* const widget = new CardWidget(settings_, texts_, shelf_);
    if (is_screenshot_mode_active_) widget->set_screenshot_mode(true);
    connect(widget, &CardWidget::delete_requested, this, [this](Card* card) { history_.remove({card}); });
    connect(widget, &CardWidget::tool_used, this,
            [this](Card* card, const auto& what, const auto& tool) { history_.change({card}, what, tool); });
    connect(widget, &CardWidget::duplicate_requested, this, [this](Card* card) { duplicate_card(*card); });
    connect(widget, &CardWidget::apply_to_selected_requested, this, &CardList::apply_to_selected_requested);
    connect(widget, &CardWidget::run_single_requested, this, &CardList::run_single_requested);
    connect(widget, &CardWidget::cancel_single_requested, this, &CardList::cancel_single_requested);
    connect(widget, &CardWidget::pause_toggled, this, &CardList::pause_toggled);
    return widget;
}

// --- Which cards -----------------------------------------------------------------------------------------------------

QList<Card*> CardList::get_visible_cards() const {
    if (!isVisible()) return {};
    QList<Card*> cards = deck_.cards();
    cards.removeIf([this](const Card* card) { return column_->is_filtered_out(*card); });
    return cards;
}

bool CardList::is_filtered_out(const Card& card) const { return column_->is_filtered_out(card); }

std::optional<qsizetype> CardList::count_shown() const {
    return filter_.is_on() ? std::optional(column_->count_shown()) : std::nullopt;
}

CardWidget* CardList::widget_of(const Card& card) const { return column_->widget_of(card); }

void CardList::start_new_card() {
    Card& card = *deck_.add_new_cards(0, {CardRecord()}).first();
    history_.note_by_hand();
    card.set_open(true);
    scroll_to(card);
    start_typing(card);
}

void CardList::start_typing(const Card& card) const {
    if (CardWidget* const widget = widget_of(card)) widget->start_typing();
}

void CardList::duplicate_card(const Card& source) {
    Card& copy = *deck_.duplicate(source);
    history_.note_by_hand();
    copy.set_open(true);
    scroll_to(copy);
}

void CardList::open_card(Card* card) {
    column_->take_back(*card);
    emit filtered();
    scroll_to(*card);
    card->set_open(true);
}

/// Only cards near the view have controls, so the list goes there first.
void CardList::enter(Edge edge) {
    const QList<Card*> cards = get_visible_cards();
    if (cards.isEmpty()) return;
    const Card& card = edge == Edge::Start ? *cards.first() : *cards.last();
    scroll_to(card);
    QList<QWidget*> stops = column_->stops_in(card);
    stops.removeIf([](const QWidget* stop) { return !stop->isVisible() || !stop->isEnabled(); });
    if (stops.isEmpty()) return;
    QWidget* const stop = edge == Edge::Start ? stops.first() : stops.last();
    stop->setFocus(edge == Edge::Start ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    ensureWidgetVisible(stop);
    entered_at_ = stop;
}

/// The list itself has nothing to show to who comes by Tab.
void CardList::focusInEvent(QFocusEvent* event) {
    QScrollArea::focusInEvent(event);
    if (event->reason() == Qt::TabFocusReason) enter(Edge::Start);
    if (event->reason() == Qt::BacktabFocusReason) focusNextPrevChild(false);
}

// --- All at once -----------------------------------------------------------------------------------------------------

void CardList::select_all_cards(bool selected) {
    for (Card* const card : selected ? get_visible_cards() : deck_.cards()) card->set_selected(selected);
}

/// A card's editors take a while to make. The cards that lack them open one after another, those in view first.
void CardList::expand_all_cards(bool expanded) {
    opening_.clear();
    for (Card* const card : get_visible_cards()) {
        const CardWidget* const widget = column_->widget_of(*card);
        if (expanded && widget && !widget->has_body())
            opening_.append(card);
        else
            card->set_open(expanded);
    }
    std::ranges::stable_partition(
        opening_, [this](const Card* card) { return !column_->widget_of(*card)->visibleRegion().isEmpty(); });
    open_next_card();
}

void CardList::open_next_card() {
    opening_.removeAll(nullptr);
    if (opening_.isEmpty()) return;
    opening_.takeFirst()->set_open(true);
    opening_timer_.start(0);
}

void CardList::set_screenshot_mode(bool enabled) {
    is_screenshot_mode_active_ = enabled;
    for (CardWidget* const widget : column_->widgets()) widget->set_screenshot_mode(enabled);
}

void CardList::refresh_thumbnail_default_color() {
    ThumbnailColorCombo::refresh_default(settings_);
    for (CardWidget* const widget : column_->widgets()) widget->refresh_thumbnail_default_option();
}

// --- Filter and search -----------------------------------------------------------------------------------------------

void CardList::filter_by_status(CardFilter::Status status) { show_only({status, filter_.needle}); }

void CardList::search(const QString& text) {
    const QString needle = text.toLower().trimmed();
    if (needle != filter_.needle) show_only({filter_.status, needle});
}

/// Hits begin at the first. When a search ends, or all cards are wanted again, the reader goes on where they were.
void CardList::show_only(const CardFilter& filter) {
    const CardFilter before = std::exchange(filter_, filter);
    const CardColumn::Spot start = column_->spot_at(0);
    if (const auto spot = spot_of_work()) std::ranges::fill(left_at_, *spot);
    if (before.needle.isEmpty()) left_at_[before.status] = column_->spot_at(verticalScrollBar()->value());
    QSet<const Card*> others;
    for (const Card* const card : deck_.cards())
        if (!filter.lets_through(*card)) others.insert(card);
    column_->set_filtered_out(others);
    const bool is_back = filter.needle.isEmpty() && (filter.status == before.status || !filter.is_on());
    if (filter != before) go_to(is_back ? left_at_.value(filter.status, start) : start);
    if (!filter.is_on()) left_at_.clear();
    emit filtered();
}

/// What the automation does to a card, or a tool to many, takes nobody there.
void CardList::note_work(Card& card, Card::Changes what) {
    const CardWidget* const widget = what & Card::ByHand ? widget_of(card) : nullptr;
    if (widget && (widget->has_focus() || widget->underMouse())) worked_on_ = &card;
}

/// The card that was worked on last, where it is in the view.
std::optional<CardColumn::Spot> CardList::spot_of_work() {
    const QPointer<Card> card = std::exchange(worked_on_, nullptr);
    if (!card || !deck_.has_card(card->id)) return {};
    const CardWidget* const widget = widget_of(*card);
    const bool is_in_view = widget && !widget->visibleRegion().isEmpty();
    return CardColumn::Spot{card, is_in_view ? verticalScrollBar()->value() - widget->y() : 0};
}

// --- In view ---------------------------------------------------------------------------------------------------------

void CardList::resizeEvent(QResizeEvent* event) {
    QScrollArea::resizeEvent(event);
    arrange_timer_.start(0);
}

void CardList::arrange() {
    const QScopedValueRollback arranging(is_arranging_, true);
    arrange_timer_.stop();
    const int top = verticalScrollBar()->value();
    verticalScrollBar()->setValue(column_->arrange(viewport()->width(), top, viewport()->height()));
    no_match_->setGeometry(viewport()->rect());
    no_match_->setVisible(count_shown() == 0);
    visibility_update_timer_.start();
}

/// A new card out of view would look as if the click had done nothing, and the user would make another.
void CardList::go_to(const CardColumn::Spot& spot) {
    arrange();
    verticalScrollBar()->setValue(column_->y_of(spot, viewport()->height()));
    arrange();
}

/// The artworks of cards that the reader only passes are left alone.
void CardList::come_into_view() {
    if (!isVisible()) return;
    if (QWidget* const stop = std::exchange(entered_at_, nullptr); stop && stop->hasFocus()) ensureWidgetVisible(stop);
    for (CardWidget* const widget : column_->widgets())
        if (widget->card() && !widget->isHidden()) widget->come_into_view();
}
