#pragma once

#include <QList>
#include <QObject>
#include <QPointer>
#include <QTimer>

#include <deque>
#include <functional>
#include <memory>

class CardWidget;

/// Changes many cards without holding up the window: some at once, the rest in the next turns of the event loop, in
/// order. Cards that die meanwhile are passed over.
class CardUpdates : public QObject {
    Q_OBJECT

public:
    using Change = std::function<void(CardWidget&)>;

    CardUpdates();

    void for_each(const QList<CardWidget*>& cards, Change change);
    void finish(const CardWidget& card);  ///< makes the card's changes that still wait

private:
    struct Step {
        QPointer<CardWidget> card;
        std::shared_ptr<const Change> change;
    };

    void work();

    std::deque<Step> steps_;
    QTimer next_turn_;
};
