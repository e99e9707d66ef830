#pragma once

#include "store/records/template_record.h"

#include <QList>
#include <QSet>
#include <QString>

/// One checkbox of the marketplace's product dialog: a product on a marketplace. The page writes it as the product
/// id, "-" and the market code, with "GB" for the UK.
struct ProductMarket {
    QString product;  ///< null when the key names none
    QString market;   ///< in the program's own spelling: "UK"

    static ProductMarket from_key(const QString& key);
    static QString key(const QString& product, const QString& market);

    QString text() const;  ///< "Tumbler: UK", for messages
};

/// The keys that a template asks for, in its order.
QStringList wanted_keys(const TemplateRecord& template_data);

/// The markets of each product that the keys name.
OrderedMap<QStringList> markets_by_product(const QStringList& keys);

/// One console line for each product with its markets: prefix + "Tumbler: DE, UK".
QStringList grouped_lines(const QStringList& keys, const QString& prefix);
