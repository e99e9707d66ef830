#pragma once

#include <QList>
#include <QPixmap>
#include <QWidget>

class CardWidget;

/// The cards under each other. A card is styled, laid out and shown only when it first comes near the visible part:
/// until then it costs nothing but its place, whose height is guessed. The column draws the cards' shadows itself; an
/// effect on each card would paint it twice at every scroll step.
class CardColumn : public QWidget {
    Q_OBJECT

public:
    explicit CardColumn(QWidget* parent = nullptr);
    ~CardColumn() override;

    const QList<CardWidget*>& cards() const { return cards_; }
    void insert_card(qsizetype position, CardWidget* card);
    void remove_card(CardWidget* card);

    /// Lays the cards out for the width and shows those between top and bottom. Gives by how much the first of these
    /// has moved, so that the reader's place can be kept.
    int arrange(int width, int top, int bottom);

    int top_of(const CardWidget& card) const { return places_.value(cards_.indexOf(&card)).top; }
    QList<CardWidget*> cards_between(int top, int bottom) const;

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
    };

    int height_of(const CardWidget& card, int width);
    void place_cards(int width);

    QPixmap shadow_;
    QList<CardWidget*> cards_;
    QList<Place> places_;
    int usual_height_ = 300;
};
