#pragma once

#include "store/earlier_listing.h"

#include <QDeadlineTimer>
#include <QList>
#include <QMultiHash>
#include <QObject>
#include <QTimer>

#include <functional>

class Card;
class CardDeck;
class CardSaver;

/// Finds new listings that were sent before, from others: a seller who imports a workbook again would have its designs
/// online twice. Those others may have left the list long ago, so the store is asked, and its answer kept. GUI thread
/// only.
class EarlierListings : public QObject {
    Q_OBJECT

public:
    EarlierListings(CardSaver& saver, const CardDeck& deck);

    /// What the store knows; `done` hears of its answer. While another program holds it, it is asked again by itself.
    void read(const std::function<void()>& done = {});

    /// Calls `done` as soon as the store has answered once, but waits no longer than some seconds.
    void when_known(const std::function<void()>& done);
    bool are_known() const { return are_known_; }

    struct Repeated {
        QList<Card*> cards = {};
        QDate last_day = {};     ///< on which one of them was sent; invalid where nobody knows
        bool is_one_day = true;  ///< as were all others
        bool is_certain = true;  ///< all of them arrived

        QString verb() const;  ///< "was", "were" or "may have been": uploaded, sent
    };
    enum class Template { Any, Same };
    Repeated find_repeated(const QList<Card*>& cards, Template wanted) const;

private:
    void wait_until(const QDeadlineTimer& deadline, const std::function<void()>& done);
    QMultiHash<Mark, EarlierListing> by_look() const;

    CardSaver& saver_;
    const CardDeck& deck_;
    QList<EarlierListing> stored_;
    bool are_known_ = false;
    QTimer again_;
};
