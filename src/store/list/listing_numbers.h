#pragma once

#include <QList>
#include <QPointer>
#include <QString>

class Card;

/// Returns sorted listing numbers for messages, with ranges of three or more joined: "#2, #4 to #93".
QString numbers_of(QList<int> numbers);
QString numbers_of(const QList<Card*>& cards);

/// Message such as "3 listings imported." A single listing is named by its current number: "Listing #4 imported."
struct ListingMessage {
    QString pattern = {};            ///< message; text() replaces "%1" with, for example, "3 listings"
    qsizetype count = 0;             ///< number of listings that the message is about; 0 if `pattern` contains no "%1"
    QPointer<const Card> only = {};  ///< the listing, if there is only one

    QString text() const;
};
ListingMessage message_about(const QString& pattern, const QList<Card*>& cards);
