#pragma once

#include <QList>
#include <QPointer>
#include <QString>

class Card;

/// "#2, #4 to #93": how every message names listings. All of them, in their order.
QString numbers_of(QList<int> numbers);
QString numbers_of(const QList<Card*>& cards);

/// Names a single listing by the number that it has by now. A deleted one keeps its last.
struct ListingMessage {
    QString pattern = {};            ///< "%1" stands for the listings
    qsizetype count = 0;             ///< of them; 0: there is no "%1"
    QPointer<const Card> only = {};  ///< when it is one

    QString text() const;
};
ListingMessage message_about(const QString& pattern, const QList<Card*>& cards);
