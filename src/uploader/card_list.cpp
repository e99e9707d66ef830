#include "uploader/card_list.h"

#include "cards/card_style.h"
#include "cards/thumbnail_color_combo.h"
#include "foundation/clock.h"
#include "uploader/card_column.h"
#include "uploader/card_status.h"

#include <QScopedValueRollback>
#include <QScrollBar>

#include <utility>

using namespace Qt::StringLiterals;

namespace {

constexpr int SCROLL_SETTLES_MS = 60;

}  // namespace

CardList::CardList(CardHost& host, QSettings& settings, CardSaver& saver, QWidget* parent)
    : QScrollArea(parent),
      host_(host),
      settings_(settings),
      saver_(saver),
      templates_(std::make_shared<const Templates>()) {
    setFrameShape(QFrame::NoFrame);
    verticalScrollBar()->setCursor(Qt::ArrowCursor);  // no resize cursor, though the window's edge is near
    column_ = new CardColumn;
    column_->setStyleSheet(card_style());
    ThumbnailColorCombo::refresh_default(settings_);
    setWidget(column_);

    visibility_update_timer_.setSingleShot(true);
    visibility_update_timer_.setInterval(SCROLL_SETTLES_MS);
    connect(&visibility_update_timer_, &QTimer::timeout, this, &CardList::update_visible_cards);
    connect(verticalScrollBar(), &QScrollBar::valueChanged, this, [this] {
        visibility_update_timer_.start();
        if (!is_arranging_) arrange();  // at once, or the new cards would be missing for a frame
    });
    arrange_timer_.setSingleShot(true);
    connect(&arrange_timer_, &QTimer::timeout, this, &CardList::arrange);
    connect(column_, &CardColumn::needs_arranging, this, [this] { arrange_timer_.start(0); });
    change_timer_.setSingleShot(true);
    connect(&change_timer_, &QTimer::timeout, this, &CardList::changed);
}

// --- Which cards -----------------------------------------------------------------------------------------------------

const QList<CardWidget*>& CardList::get_all_cards() const { return column_->cards(); }

QList<CardWidget*> CardList::get_selected_cards() const {
    QList<CardWidget*> cards = get_all_cards();
    cards.removeIf([](const CardWidget* card) { return !card->is_selected(); });
    return cards;
}

QList<CardWidget*> CardList::get_visible_cards() const { return isVisible() ? get_all_cards() : QList<CardWidget*>(); }

// --- Coming and going ------------------------------------------------------------------------------------------------

QString CardList::unused_id() const {
    qint64 time = clock_time::milliseconds();
    while (has_card(u"card_"_s + QString::number(time))) ++time;
    return u"card_"_s + QString::number(time);
}

CardWidget* CardList::create_card_widget(const QString& card_id, const CardRecord& record) {
    auto* const card = new CardWidget(0, host_, settings_);
    card->card_id = card_id;
    ids_.insert(card_id);
    card->handle_viewport_visibility(false);  // the cards that the reader passes quickly shall not load their pictures
    card->populate_templates(templates_);
    card->set_data(record);
    restore_card_status(*card, record.automation_status);
    connect(card, &CardWidget::data_changed, &saver_, &CardSaver::announce);
    connect(card, &CardWidget::delete_requested, this, [this](CardWidget* leaving) { remove_cards({leaving}); });
    connect(card, &CardWidget::duplicate_requested, this, [this](CardWidget* source) { duplicate_card(*source); });
    const auto announce_change = [this] { change_timer_.start(0); };
    connect(card, &CardWidget::selection_changed, this, announce_change);
    connect(card, &CardWidget::toggle_state_changed, this, announce_change);
    if (is_screenshot_mode_active_) card->set_screenshot_mode(true);
    emit card_added(card);
    return card;
}

CardWidget* CardList::add_new_card(int position, const CardRecord& record) {
    CardWidget* const card = create_card_widget(unused_id(), record);
    saver_.announce(card->card_id, 0, card->get_data());
    saver_.flush();
    const qsizetype count = get_all_cards().size();
    column_->insert_card(position >= 0 && position <= count ? position : count, card);
    renumber_cards();
    card->expand_when_seen();
    return card;
}

void CardList::start_new_card() {
    CardWidget* const card = add_new_card(0);
    scroll_to(*card);
    card->start_typing();
}

void CardList::duplicate_card(const CardWidget& source) {
    CardRecord copy = source.get_data();
    copy.automation_status = u""_s;
    copy.edit_url = {};
    copy.design_id = {};
    scroll_to(*add_new_card(static_cast<int>(get_all_cards().indexOf(&source)) + 1, copy));
}

void CardList::open_card(CardWidget* card) {
    scroll_to(*card);
    card->expand_card();
}

void CardList::append_stored_card(const QString& card_id, const CardRecord& record) {
    column_->insert_card(get_all_cards().size(), create_card_widget(card_id, record));
    arrange_timer_.start(0);
}

void CardList::remove_cards(const QList<CardWidget*>& cards) {
    QStringList ids;
    for (CardWidget* const card : cards) {
        emit card_about_to_leave(card);
        ids.append(card->card_id);
    }
    if (!saver_.remove(ids)) return;  // they would be back at the next start
    for (CardWidget* const card : cards) {
        card->drop_pending_save();
        card->disconnect();
        ids_.remove(card->card_id);
        column_->remove_card(card);
        card->hide();
    }
    deletions_.for_each(cards, [](CardWidget& card) { card.deleteLater(); });
    renumber_cards();
}

void CardList::renumber_cards() {
    QStringList ids;
    int number = 0;
    for (CardWidget* const card : get_all_cards()) {
        ids.append(card->card_id);
        card->set_card_number(++number);
    }
    saver_.renumber(ids);
    change_timer_.start(0);
    arrange_timer_.start(0);
}

int CardList::save_all_cards() {
    QList<StoredCard> cards;
    for (CardWidget* const card : get_all_cards()) {
        card->apply_typed_design_id();
        card->drop_pending_save();
        cards.append({card->card_id, static_cast<int>(cards.size()) + 1, card->get_data()});
    }
    return cards.isEmpty() ? 0 : saver_.save_all(cards);
}

void CardList::write_pending_saves() {
    for (CardWidget* const card : get_all_cards()) card->write_pending_save();
}

// --- All at once -----------------------------------------------------------------------------------------------------

void CardList::select_all_cards(bool selected) {
    for (CardWidget* const card : get_visible_cards()) card->select_card(selected);
}

void CardList::expand_all_cards(bool expanded) {
    for (CardWidget* const card : get_visible_cards()) {
        if (!expanded)
            card->collapse_card();
        else if (visible_cards_.contains(card->card_id))
            card->expand_card();
        else
            card->expand_when_seen();
    }
}

void CardList::set_templates(SharedTemplates templates) {
    templates_ = std::move(templates);
    for (CardWidget* const card : get_all_cards()) card->populate_templates(templates_);
}

void CardList::set_screenshot_mode(bool enabled) {
    is_screenshot_mode_active_ = enabled;
    for (CardWidget* const card : get_all_cards()) card->set_screenshot_mode(enabled);
}

void CardList::refresh_thumbnail_default_color() {
    ThumbnailColorCombo::refresh_default(settings_);
    for (CardWidget* const card : get_all_cards()) card->refresh_thumbnail_default_option();
}

// --- In view ---------------------------------------------------------------------------------------------------------

void CardList::resizeEvent(QResizeEvent* event) {
    QScrollArea::resizeEvent(event);
    arrange_timer_.start(0);
}

void CardList::arrange() {
    const QScopedValueRollback arranging(is_arranging_, true);
    const int top = verticalScrollBar()->value();
    verticalScrollBar()->setValue(column_->arrange(viewport()->width(), top, viewport()->height()));
    if (!visibility_update_timer_.isActive()) update_visible_cards();
}

/// A new card out of view would look as if the click had done nothing, and the user would make another.
void CardList::scroll_to(const CardWidget& card) {
    arrange();
    verticalScrollBar()->setValue(column_->top_of(card));
    arrange();
}

void CardList::update_visible_cards() {
    QSet<QString> visible;
    for (const CardWidget* const card : column_->cards_near(verticalScrollBar()->value(), viewport()->height()))
        visible.insert(card->card_id);
    const QSet<QString> before = std::exchange(visible_cards_, visible);
    if (before == visible) return;
    for (CardWidget* const card : get_all_cards())
        if (before.contains(card->card_id) != visible.contains(card->card_id))
            card->handle_viewport_visibility(visible.contains(card->card_id));
}
