#pragma once

#include "store/list/card_deck.h"

#include <QList>
#include <QRect>
#include <QSet>
#include <QWidget>

#include <functional>

class CardWidget;

/// The cards under each other. Only those near the visible part have a widget, which shows another card when it is no
/// longer needed; all others cost nothing but their place, whose height is guessed until they were seen. The column
/// draws the cards' shadows itself; an effect on each card would paint it twice at every scroll step.
class CardColumn : public QWidget {
    Q_OBJECT

public:
    using MakeWidget = std::function<CardWidget*()>;

    CardColumn(const CardDeck& deck, MakeWidget make_widget, QWidget* parent = nullptr);

    /// Lays the cards out for the width and gives those in or near the part that starts at `top` a widget. Gives where
    /// that part starts now: the cards above may have changed, and the reader's place shall stay.
    int arrange(int width, int top, int height);

    struct Spot {
        const Card* card = nullptr;  ///< null: the end of the list
        int offset = 0;              ///< from the card's top
        qsizetype position = 0;      ///< of the card, for the one that follows when it has gone
    };
    Spot spot_at(int y) const;
    int y_of(const Spot& spot, int height_in_view) const;

    CardWidget* widget_of(const Card& card) const;  ///< null when it is not near
    const QList<CardWidget*>& widgets() const { return widgets_; }

    QList<QWidget*> stops_in(const Card& card) const;  ///< where Tab may halt, in its order; none when it is not near

    /// Such cards have no place and no height.
    void set_filtered_out(const QSet<const Card*>& cards);
    void take_back(const Card& card);  ///< whatever the filter says
    bool is_filtered_out(const Card& card) const { return filtered_out_.contains(&card); }
    qsizetype count_shown() const { return places_.size() - filtered_out_.size(); }

signals:
    void needs_arranging();  ///< a card has come, gone or changed its height

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void paintEvent(QPaintEvent* event) override;

private:
    struct Place {
        const Card* card = nullptr;
        int top = 0;
        int height = 0;  ///< 0: not known yet
        bool was_open = false;
    };

    void on_cards_added(qsizetype position, qsizetype count);
    void on_cards_removed(const QList<Card*>& cards);
    QList<Place>::const_iterator place_of(const Card* card) const;
    bool focus_left_place();
    void stack_cards();
    void measure(CardWidget& widget);
    CardWidget* give_widget(const Card& card, const QList<const Card*>& near_cards, int& new_widgets);
    QList<const Card*> cards_near(int top, int height) const;
    void repaint_shadows();

    const CardDeck& deck_;
    const MakeWidget make_widget_;
    QList<Place> places_;  ///< one for each card, in the deck's order, as they were last laid out
    QList<CardWidget*> widgets_;
    QSet<QRect> shadowed_;  ///< where the cards were when their shadows were last painted
    QSet<const Card*> filtered_out_;
    qsizetype left_place_ = 0;  ///< of the card that was removed with the focus in it
    int usual_height_ = 275;
    int usual_open_height_ = 900;
};
