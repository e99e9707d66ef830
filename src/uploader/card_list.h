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

/// Shows the cards of the deck, of any number, and takes the reader to one of them. It asks nothing and shows no
/// dialog.
class CardList : public QScrollArea {
    Q_OBJECT

public:
    CardList(CardDeck& deck, CardHistory& history, ArtworkShelf& shelf, QSettings& settings, TextServices& texts,
             QWidget* parent = nullptr);

    /// Cards that come or change later stay as they are until one of the two is chosen anew.
    void filter_by_status(CardFilter::Status status);
    void search(const QString& text);
    bool is_filtered_out(const Card& card) const;
    std::optional<qsizetype> count_shown() const;  ///< only while a filter or a search is on
    QList<Card*> get_visible_cards() const;        ///< those that are not filtered out, none while the list is hidden
    CardWidget* widget_of(const Card& card) const;

    void start_new_card();                      ///< at the top, with the cursor in its first text
    void open_card(Card* card);                 ///< and brings it into view, also one that is filtered out
    void start_typing(const Card& card) const;  ///< into Brand, or into Title if Brand is filled in

    /// Brings the focus to the first control of the first card, or to the last one of the last.
    enum class Edge { Start, End };
    void enter(Edge edge);

    void select_all_cards(bool selected);  ///< the visible ones; none of all, also where they are filtered out
    void expand_all_cards(bool expanded);
    void set_screenshot_mode(bool enabled);
    void refresh_thumbnail_default_color();

signals:
    void filtered();  ///< other cards are shown than before
    void apply_to_selected_requested(Card* card, const CardValue& value);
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
    void note_work(Card& card, Card::Changes what);
    std::optional<CardColumn::Spot> spot_of_work();
    void arrange();
    void go_to(const CardColumn::Spot& spot);
    void scroll_to(const Card& card) { go_to({.card = &card}); }
    void come_into_view();

    CardDeck& deck_;
    CardHistory& history_;
    ArtworkShelf& shelf_;
    QSettings& settings_;
    TextServices& texts_;
    bool is_screenshot_mode_active_ = false;
    bool is_arranging_ = false;
    CardColumn* column_ = nullptr;
    QLabel* const no_match_;
    CardFilter filter_;
    /// Where the reader left the list, or what a status filter showed of it, for the hits of a search or another
    /// filter.
    QMap<CardFilter::Status, CardColumn::Spot> left_at_;
    QPointer<Card> worked_on_;        ///< since then
    QPointer<QWidget> entered_at_;    ///< to be shown once more when the cards there have found their heights
    QTimer visibility_update_timer_;  ///< lets a scroll gesture settle
    QTimer arrange_timer_;
    QList<QPointer<Card>> opening_;  ///< one in each turn of the event loop
    QTimer opening_timer_;
};
