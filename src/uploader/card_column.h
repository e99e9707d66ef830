#pragma once

#include "store/list/card_deck.h"

#include <QList>
#include <QRect>
#include <QSet>
#include <QWidget>

#include <functional>

class CardWidget;

/// Vertical list of cards that only creates widgets for those in or near the view, and reuses them while scrolling.
/// Until a card has had a widget, its height is estimated. The column paints the shadows itself: with graphics effects,
/// each card would be painted twice at every scroll step.
class CardColumn : public QWidget {
    Q_OBJECT

public:
    using MakeWidget = std::function<CardWidget*()>;

    CardColumn(const CardDeck& deck, MakeWidget make_widget, QWidget* parent = nullptr);

    /// Lays out the cards and assigns widgets to those in or near the view, which starts at `top`. Returns the scroll
    /// position that keeps the same card at the top if possible, even if the heights of the cards above have changed.
    int arrange(int width, int top, int height);

    /// Point in the list that arrange() keeps at the top of the view, even if the cards above change their height.
    struct ScrollAnchor {
        const Card* card = nullptr;  ///< card that contains the point; null for the end of the list
        int offset = 0;              ///< distance in pixels from the card's top to the point at the top of the view
        qsizetype position = 0;      ///< index of the card, used if the card has been deleted
    };
    ScrollAnchor anchor_at(int y) const;
    int scroll_position_for(const ScrollAnchor& anchor, int view_height) const;

    /// Returns null if the card has no widget, which is normal for cards far outside the visible area.
    CardWidget* widget_of(const Card& card) const;
    const QList<CardWidget*>& widgets() const { return widgets_; }

    /// Returns the card's controls that accept the focus from the Tab key, in tab order. Includes hidden and disabled
    /// ones. Returns an empty list if the card has no widget.
    QList<QWidget*> tab_stops(const Card& card) const;

    /// Hides the given cards and shows all others.
    void set_filtered_out(const QSet<const Card*>& cards);
    void exempt_from_filter(const Card& card);  ///< shows the card even if it doesn't match the current filter
    bool is_filtered_out(const Card& card) const { return filtered_out_.contains(&card); }
    qsizetype count_shown() const { return places_.size() - filtered_out_.size(); }

signals:
    void layout_invalidated();  ///< emitted when the layout is outdated, for example after a card was resized

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void paintEvent(QPaintEvent* event) override;

private:
    struct Place {
        const Card* card = nullptr;
        int top = 0;
        int height = 0;  ///< may be an estimate unless a widget shows the card; 0 if filtered out
        bool was_open = false;
    };

    void on_cards_added(qsizetype position, qsizetype count);
    void on_cards_removed(const QList<Card*>& cards);
    QList<Place>::const_iterator place_of(const Card* card) const;
    bool focus_card_after_removed();
    void update_positions();
    void measure(CardWidget& widget);
    CardWidget* assign_widget(const Card& card, const QList<const Card*>& near_cards, int& new_widgets);
    QList<const Card*> cards_near(int top, int height) const;
    void repaint_shadows();

    const CardDeck& deck_;
    const MakeWidget make_widget_;
    QList<Place> places_;  ///< positions and heights of all cards in the latest layout, in the deck's order
    QList<CardWidget*> widgets_;
    QSet<QRect> shadowed_;  ///< areas of the cards whose shadows are painted
    QSet<const Card*> filtered_out_;
    /// Index that the focused card had when it was removed. Pressing Tab then focuses the card that took its place.
    qsizetype removed_focus_index_ = 0;
    int estimated_height_ = 275;
    int estimated_open_height_ = 900;
};
