#include "automation/design/country_names.h"

#include "automation/design/product_market.h"
#include "catalog/product_data.h"

using namespace Qt::StringLiterals;

namespace {

QString country(const QString& market) {
    const QString name = ProductData::ALL_MARKETS().value(market).country;
    if (name.isEmpty()) return market;
    return name.startsWith(u"United ") ? u"the "_s + name : name;
}

}  // namespace

QString joined(const QStringList& texts) {
    if (texts.size() < 2) return texts.value(0);
    return texts.first(texts.size() - 1).join(u", "_s) + u" and "_s + texts.last();
}

QString country_names(const QStringList& markets) {
    QStringList names;
    for (const QString& market : markets) names.append(country(market));
    return joined(names);
}

/// Lists products with their countries and prices. Products with the same countries and prices are grouped, so that the
/// text names the countries only once.
QString offer_text(const OrderedMap<QStringList>& markets, const OrderedMap<QString>& prices) {
    OrderedMap<QStringList> titles;  // product titles by the text that lists their countries
    for (const auto& [product, codes] : markets) {
        QStringList names;
        for (const QString& market : codes) {
            const QString price = prices.value(ProductMarket::key(product, market));
            names.append(price.isEmpty() ? country(market) : u"%1 (%2)"_s.arg(country(market), price));
        }
        const QString countries = joined(names);
        titles.set(countries, titles.value(countries) + QStringList{ProductData::title(product)});
    }
    QStringList offers;
    for (const auto& [countries, products] : titles) offers.append(joined(products) + u" in "_s + countries);
    return offers.join(u"; "_s);
}
