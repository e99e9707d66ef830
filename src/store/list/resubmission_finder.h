#pragma once

#include "store/database/known_submissions.h"

#include <QDeadlineTimer>
#include <QList>
#include <QMultiHash>
#include <QObject>
#include <QTimer>

#include <chrono>
#include <functional>

class Card;
class CardDeck;
class CardSaver;
struct StoreReport;

/// Finds new listings that were sent before, from others: a seller who imports a workbook again would have its designs
/// online twice. Those others may have left the list long ago, so the store is asked, and its answer kept. GUI thread
/// only.
class EarlierListings : public QObject {
    Q_OBJECT

public:
    EarlierListings(CardSaver& saver, const CardDeck& deck);

    /// What the store knows; `done` hears of its answer. While another program holds it, it is asked again by itself.
    void read(const std::function<void()>& done = {});

    /// For a start: calls `done` as soon as the store was looked at. Another one, which knows more of the designs, has
    /// come into the list then. A store that is held is waited for as long as `patience` says, one that does not answer
    /// no longer than some seconds.
    void when_known(std::chrono::milliseconds patience, const std::function<void()>& done);
    bool are_known() const { return are_known_; }  ///< as the store has answered last

    /// Another store has taken the place of the one that was read.
    QList<EarlierListing> beside_the_list() const;
    void take_over(const OnlineFacts& store, const QList<EarlierListing>& traces);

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
    void ask(const std::function<void()>& done);
    void wait_until(const QDeadlineTimer& deadline, const std::function<void()>& done);
    void take_in(const StoreReport& answer, const std::function<void()>& done);
    EarlierListing* find(const EarlierListing& listing);
    void add(const EarlierListing& listing);
    void keep_former(const EarlierListing& sent);
    void keep_missing_ones();

    CardSaver& saver_;
    const CardDeck& deck_;
    QMultiHash<QString, EarlierListing> stored_;  ///< by id: each shape of a listing once
    bool were_read_ = false;
    bool are_known_ = false;
    QTimer again_;
};
