#pragma once

#include <QString>

/// A marketplace as the user knows it.
struct Market {
    QString symbol;  ///< of its currency
    QString country;
    QString domain;    ///< such as ".co.uk"
    QString language;  ///< code of the listing language that its customers read
};
