#pragma once

#include <QList>
#include <QWidget>

class CardWidget;

/// The cards under each other. Only those near the visible part are shown and laid out. A card that has not been there
/// yet has no style either and costs nothing but its place, whose height is guessed. The column draws the cards'
/// shadows itself; an effect on each card would paint it twice at every scroll step.
class CardColumn : public QWidget {
    Q_OBJECT

public:
    explicit CardColumn(QWidget* parent = nullptr);
    ~CardColumn() override;

    const QList<CardWidget*>& cards() const { return cards_; }
    void insert_card(qsizetype position, CardWidget* card);
    void remove_card(CardWidget* card);

    /// Lays the cards out for the width and shows those in or near the part that starts at `top`. Gives where that part
    /// starts now: the cards above may have changed, and the reader's place shall stay.
    int arrange(int width, int top, int height);

    int top_of(const CardWidget& card) const { return places_.value(cards_.indexOf(&card)).top; }
    QList<CardWidget*> cards_near(int top, int height) const;

signals:
    void needs_arranging();  ///< a card has changed its height

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void paintEvent(QPaintEvent* event) override;

private:
    struct Place {
        int top = 0;
        int height = 0;
        bool is_outdated = false;  ///< the card has changed since it was measured
    };
    struct Spot {
        const CardWidget* card = nullptr;
        int offset = 0;  ///< from the card's top
    };

    bool has_been_near(const CardWidget& card) const;
    void measure(CardWidget& card);
    void stack_cards();
    QList<CardWidget*> cards_between(int top, int bottom) const;
    Spot spot_at(int y) const;
    int y_of(const Spot& spot, int height_in_view) const;

    QList<CardWidget*> cards_;
    QList<Place> places_;  ///< one for each card, as they were last laid out
};
