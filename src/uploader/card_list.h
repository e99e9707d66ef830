#pragma once

#include "store/list/artwork_cache.h"
#include "store/list/card_history.h"
#include "uploader/card_column.h"
#include "uploader/card_filter.h"

#include <QMap>
#include <QPointer>
#include <QScrollArea>
#include <QSettings>
#include <QTimer>

#include <optional>

class CardWidget;
class QLabel;
class TextServices;

/// Scrollable list of the deck's cards, which can be filtered and searched.
class CardList : public QScrollArea {
    Q_OBJECT

public:
    CardList(CardDeck& deck, CardHistory& history, ArtworkCache& artworks, QSettings& settings, TextServices& texts,
             QWidget* parent = nullptr);

    /// filter_by_status() and search() filter the existing cards. Cards added or changed later are only filtered the
    /// next time one of the filters is set.
    void filter_by_status(CardFilter::Status status);
    void search(const QString& text);
    bool is_filtered_out(const Card& card) const;
    qsizetype count_filtered_out(const QList<Card*>& cards) const;
    /// Returns the number of cards not filtered out, or std::nullopt if no filter or search is active.
    std::optional<qsizetype> count_shown() const;
    QList<Card*> get_visible_cards() const;  ///< cards not filtered out; empty while the list is hidden
    CardWidget* widget_of(const Card& card) const;

    void start_new_card();       ///< adds a card at the top and focuses its Brand field
    void open_card(Card* card);  ///< expands the card and scrolls to it, even if it was filtered out
    void focus_brand_or_title(const Card& card) const;  ///< focuses Brand, or Title if Brand is filled in

    enum class Edge { Start, End };
    void enter(Edge edge);  ///< focuses the first control of the first card, or the last control of the last card

    void select_all_cards(bool selected);  ///< selects all cards that aren't filtered out, or deselects all cards
    void expand_all_cards(bool expanded);
    void set_screenshot_mode(bool enabled);
    void refresh_thumbnail_default_color();

signals:
    void filtered();  ///< emitted after a filter was applied, and by open_card()
    void apply_to_selected_requested(Card* card, const CardValueKind& value);
    void run_single_requested(Card* card);
    void cancel_single_requested(Card* card);
    void pause_toggled(Card* card);

protected:
    void focusInEvent(QFocusEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    CardWidget* make_widget();
    void duplicate_card(const Card& source);
    void open_next_card();
    void show_only(const CardFilter& filter);
    void track_last_edited(Card& card, Card::Changes changes);
    std::optional<CardColumn::ScrollAnchor> take_last_edited_position();
    void arrange();
    void go_to(const CardColumn::ScrollAnchor& anchor);
    void scroll_to(const Card& card) { go_to({.card = &card}); }
    void on_scroll_settled();

    CardDeck& deck_;
    CardHistory& history_;
    ArtworkCache& artworks_;
    QSettings& settings_;
    TextServices& texts_;
    bool is_screenshot_mode_active_ = false;
    bool is_arranging_ = false;
    CardColumn* column_ = nullptr;
    QLabel* const no_match_;
    CardFilter filter_;
    /// Scroll position per status filter, restored when a search ends or all cards are shown again.
    QMap<CardFilter::Status, CardColumn::ScrollAnchor> saved_positions_;
    QPointer<Card> last_edited_card_;  ///< set by track_last_edited() while a filter is active
    QPointer<QWidget> entered_at_;     ///< control focused by enter(); brought into view again after scrolling stops
    QTimer visibility_update_timer_;   ///< delays on_scroll_settled() until scrolling has stopped
    QTimer arrange_timer_;
    QList<QPointer<Card>> opening_;  ///< cards still to be expanded, one per event loop iteration
    QTimer opening_timer_;
};
