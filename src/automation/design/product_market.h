#pragma once

#include "store/records/template_record.h"

#include <QList>
#include <QSet>
#include <QString>

/// Checkbox of the marketplace's product dialog, for one product in one country. Its key on the page consists of the
/// product ID, "-" and the market code, with "GB" for the UK.
struct ProductMarket {
    QString product;  ///< product ID; null if from_key() was called with an empty key
    QString market;   ///< market code as the program writes it: "UK" instead of the page's "GB"

    static ProductMarket from_key(const QString& key);
    static QString key(const QString& product, const QString& market);

    QString text() const;  ///< "Tumbler: UK", for messages
};

/// Returns one key for each market of each enabled product in a template.
QStringList template_market_keys(const TemplateRecord& template_data);

/// Returns the markets by product ID. Each of the `keys` stands for one product in one market, see
/// ProductMarket::key().
OrderedMap<QStringList> markets_by_product(const QStringList& keys);

/// Groups the markets in `keys` by product, like markets_by_product(). Returns one line for each product: `prefix`,
/// followed by text such as "Tumbler: DE, UK".
QStringList grouped_lines(const QStringList& keys, const QString& prefix);
