#include "automation/design/product_market.h"

#include "catalog/product_data.h"

#include <QMap>

using namespace Qt::StringLiterals;

ProductMarket ProductMarket::from_key(const QString& key) {
    QStringList parts = key.split(u'-', Qt::SkipEmptyParts);
    if (key.isEmpty()) return {};
    if (parts.size() < 2) return {key, {}};
    const QString market = parts.takeLast();
    return {parts.join(u'-'), market == u"GB" ? u"UK"_s : market};
}

QString ProductMarket::key(const QString& product, const QString& market) {
    return product + u'-' + (market == u"UK" ? u"GB"_s : market);
}

QString ProductMarket::text() const {
    return ProductData::title(product) + u": "_s + (market.isEmpty() ? u"Unknown"_s : market);
}

QStringList template_market_keys(const TemplateRecord& template_data) {
    QStringList keys;
    for (const ProductSettings& product : template_data.products())
        if (product.enabled)
            for (const QString& market : product.markets) keys.append(ProductMarket::key(product.product_id, market));
    keys.removeDuplicates();
    return keys;
}

OrderedMap<QStringList> markets_by_product(const QStringList& keys) {
    OrderedMap<QStringList> markets;
    for (const QString& key : keys) {
        const ProductMarket target = ProductMarket::from_key(key);
        markets.set(target.product, markets.value(target.product) + QStringList{target.market});
    }
    return markets;
}

QStringList grouped_lines(const QStringList& keys, const QString& prefix) {
    QMap<QString, QStringList> markets;
    for (const QString& key : keys) {
        const ProductMarket target = ProductMarket::from_key(key);
        if (!target.product.isEmpty() && !target.market.isEmpty()) markets[target.product].append(target.market);
    }
    QStringList lines;
    for (auto [product, codes] : markets.asKeyValueRange()) {
        codes.removeDuplicates();
        codes.sort();
        lines.append(prefix + ProductData::title(product) + u": "_s + codes.join(u", "_s));
    }
    return lines;
}
