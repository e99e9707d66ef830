#pragma once

#include <QList>
#include <QString>

class Card;

/// "#2, #4 to #93": how every message names listings. All of them, in their order.
QString numbers_of(QList<int> numbers);
QString numbers_of(const QList<Card*>& cards);
