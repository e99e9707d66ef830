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

constexpr int SCROLL_SETTLE_DELAY_MS = 60;

}  // namespace

CardList::CardList(CardDeck& deck, CardHistory& history, ArtworkCache& artworks, QSettings& settings,
                   TextServices& texts, QWidget* parent)
    : QScrollArea(parent),
      deck_(deck),
      history_(history),
      artworks_(artworks),
      settings_(settings),
      texts_(texts),
      no_match_(new QLabel(u"No matching listings."_s, viewport())) {
    setFrameShape(QFrame::NoFrame);
    column_ = new CardColumn(deck, [this] { return make_widget(); });
    column_->setStyleSheet(card_style());
    ThumbnailColorCombo::refresh_default(settings_);
    setWidget(column_);
    no_match_->setObjectName(u"PlaceholderText"_s);
    no_match_->setAlignment(Qt::AlignCenter);
    connect(&deck, &CardDeck::card_changed, this, [this](Card* card, Card::Changes changes) {
        if (filter_.is_on()) track_last_edited(*card, changes);
    });

    visibility_update_timer_.setSingleShot(true);
    visibility_update_timer_.setInterval(SCROLL_SETTLE_DELAY_MS);
    connect(&visibility_update_timer_, &QTimer::timeout, this, &CardList::on_scroll_settled);
    connect(verticalScrollBar(), &QScrollBar::valueChanged, this, [this] {
        // Arranges the cards immediately instead of starting `arrange_timer_`. Otherwise, cards that have just come
        // into view would be missing for a frame.
        if (!is_arranging_) arrange();
    });
    opening_timer_.setSingleShot(true);
    connect(&opening_timer_, &QTimer::timeout, this, &CardList::open_next_card);
    arrange_timer_.setSingleShot(true);
    connect(&arrange_timer_, &QTimer::timeout, this, &CardList::arrange);
    connect(column_, &CardColumn::layout_invalidated, this, [this] {
        if (!arrange_timer_.isActive()) arrange_timer_.start(0);
    });
}

CardWidget* CardList::make_widget() {
    auto* const widget = new CardWidget(settings_, texts_, artworks_);
    if (is_screenshot_mode_active_) widget->set_screenshot_mode(true);
    connect(widget, &CardWidget::delete_requested, this, [this](Card* card) { history_.remove({card}); });
    connect(
        widget, &CardWidget::bulk_edit_requested, this,
        [this](Card* card, const auto& description, const auto& edit) { history_.apply({card}, description, edit); });
    connect(widget, &CardWidget::duplicate_requested, this, [this](Card* card) { duplicate_card(*card); });
    connect(widget, &CardWidget::apply_to_selected_requested, this, &CardList::apply_to_selected_requested);
    connect(widget, &CardWidget::run_single_requested, this, &CardList::run_single_requested);
    connect(widget, &CardWidget::cancel_single_requested, this, &CardList::cancel_single_requested);
    connect(widget, &CardWidget::pause_toggled, this, &CardList::pause_toggled);
    return widget;
}

// --- Finding and opening cards ---------------------------------------------------------------------------------------

QList<Card*> CardList::get_visible_cards() const {
    if (!isVisible()) return {};
    QList<Card*> cards = deck_.cards();
    cards.removeIf([this](const Card* card) { return column_->is_filtered_out(*card); });
    return cards;
}

bool CardList::is_filtered_out(const Card& card) const { return column_->is_filtered_out(card); }

qsizetype CardList::count_filtered_out(const QList<Card*>& cards) const {
    return std::ranges::count_if(cards, [this](const Card* card) { return is_filtered_out(*card); });
}

std::optional<qsizetype> CardList::count_shown() const {
    return filter_.is_on() ? std::optional(column_->count_shown()) : std::nullopt;
}

CardWidget* CardList::widget_of(const Card& card) const { return column_->widget_of(card); }

void CardList::start_new_card() {
    Card& card = *deck_.add_new_cards(0, {CardRecord()}).first();
    history_.record_manual_edit();
    card.set_open(true);
    scroll_to(card);
    focus_brand_or_title(card);
}

void CardList::focus_brand_or_title(const Card& card) const {
    if (CardWidget* const widget = widget_of(card)) widget->focus_brand_or_title();
}

void CardList::duplicate_card(const Card& source) {
    Card& copy = *deck_.duplicate(source);
    history_.record_manual_edit();
    copy.set_open(true);
    scroll_to(copy);
}

void CardList::open_card(Card* card) {
    column_->exempt_from_filter(*card);
    emit filtered();
    scroll_to(*card);
    card->set_open(true);
}

/// Focuses a control of the first or last card. Scrolls there first, because a card out of view may have no controls.
void CardList::enter(Edge edge) {
    const QList<Card*> cards = get_visible_cards();
    if (cards.isEmpty()) return;
    const Card& card = edge == Edge::Start ? *cards.first() : *cards.last();
    scroll_to(card);
    QList<QWidget*> stops = column_->tab_stops(card);
    stops.removeIf([](const QWidget* stop) { return !stop->isVisible() || !stop->isEnabled(); });
    if (stops.isEmpty()) return;
    QWidget* const stop = edge == Edge::Start ? stops.first() : stops.last();
    stop->setFocus(edge == Edge::Start ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    ensureWidgetVisible(stop);
    entered_at_ = stop;
}

/// Passes the keyboard focus on, since the list itself doesn't need it: Tab enters the first card, Shift+Tab leaves the
/// list.
void CardList::focusInEvent(QFocusEvent* event) {
    QScrollArea::focusInEvent(event);
    if (event->reason() == Qt::TabFocusReason) enter(Edge::Start);
    if (event->reason() == Qt::BacktabFocusReason) focusNextPrevChild(false);
}

// --- Actions on all cards --------------------------------------------------------------------------------------------

void CardList::select_all_cards(bool selected) {
    for (Card* const card : selected ? get_visible_cards() : deck_.cards()) card->set_selected(selected);
}

/// Expands or collapses all cards that aren't filtered out. Creating text editors is slow, so cards whose widgets have
/// none yet are expanded one after another, starting with those in view.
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

/// Applies a filter and, if it is new, scrolls to the first match. When a search ends or all cards are shown again, the
/// list returns to its previous scroll position, or to the card last edited.
void CardList::show_only(const CardFilter& filter) {
    const CardFilter previous = std::exchange(filter_, filter);
    const CardColumn::ScrollAnchor start = column_->anchor_at(0);
    if (const auto anchor = take_last_edited_position()) std::ranges::fill(saved_positions_, *anchor);
    if (previous.needle.isEmpty()) saved_positions_[previous.status] = column_->anchor_at(verticalScrollBar()->value());
    QSet<const Card*> hidden_cards;
    for (const Card* const card : deck_.cards())
        if (!filter.matches(*card)) hidden_cards.insert(card);
    column_->set_filtered_out(hidden_cards);
    const bool restores_position = filter.needle.isEmpty() && (filter.status == previous.status || !filter.is_on());
    if (filter != previous) go_to(restores_position ? saved_positions_.value(filter.status, start) : start);
    if (!filter.is_on()) saved_positions_.clear();
    emit filtered();
}

/// Remembers the card if it was changed while focused or under the mouse pointer, so that the list can return to it
/// when the filter changes. Ignores changes of its status.
void CardList::track_last_edited(Card& card, Card::Changes changes) {
    const CardWidget* const widget = changes & Card::ManualEdits ? widget_of(card) : nullptr;
    if (widget && (widget->has_focus() || widget->underMouse())) last_edited_card_ = &card;
}

/// Returns the position of the card remembered by track_last_edited(), if any, and forgets the card.
std::optional<CardColumn::ScrollAnchor> CardList::take_last_edited_position() {
    const QPointer<Card> card = std::exchange(last_edited_card_, nullptr);
    if (!card || !deck_.has_card(card->id)) return {};
    const CardWidget* const widget = widget_of(*card);
    const bool is_in_view = widget && !widget->visibleRegion().isEmpty();
    return CardColumn::ScrollAnchor{card, is_in_view ? verticalScrollBar()->value() - widget->y() : 0};
}

// --- Layout and scrolling --------------------------------------------------------------------------------------------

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

/// Scrolls to the anchor. Lays out the cards before that to find its position, and afterwards to show the cards there.
void CardList::go_to(const CardColumn::ScrollAnchor& anchor) {
    arrange();
    verticalScrollBar()->setValue(column_->scroll_position_for(anchor, viewport()->height()));
    arrange();
}

/// Lets the cards read their artwork once scrolling has stopped, so that cards scrolled past don't read theirs.
void CardList::on_scroll_settled() {
    if (!isVisible()) return;
    if (QWidget* const stop = std::exchange(entered_at_, nullptr); stop && stop->hasFocus()) ensureWidgetVisible(stop);
    for (CardWidget* const widget : column_->widgets())
        if (widget->card() && !widget->isHidden()) widget->on_scroll_settled();
}
