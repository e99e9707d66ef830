#pragma once

#include <QString>

/// Country in which the marketplace sells products.
struct Market {
    QString symbol;  ///< currency symbol, such as "$"
    QString country;
    QString domain;    ///< end of the marketplace's domain, such as ".co.uk"
    QString language;  ///< code of the language in which customers see the listings, such as "en"
};
