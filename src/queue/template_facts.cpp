#include "queue/template_facts.h"

#include "catalog/product_data.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

QList<TemplateFacts::Need> collect_required_languages(const TemplateRecord& record) {
    QList<TemplateFacts::Need> needs;
    const QStringList markets = record.enabled_markets();
    for (const QString& market : markets) {
        const auto known = ProductData::ALL_MARKETS().find(market);
        if (!known) continue;
        const auto need = std::find_if(needs.begin(), needs.end(),
                                       [&](const auto& entry) { return entry.language == known->language; });
        if (need == needs.end())
            needs.append({known->language, {market}});
        else
            need->markets.append(market);
    }
    if (needs.isEmpty()) needs.append({u"en"_s, {}});
    return needs;
}

/// Lists the template's markets in the order of ProductData::ALL_MARKETS(), with unknown codes at the end.
QString format_markets(const TemplateRecord& record) {
    QStringList markets;
    for (const ProductSettings& product : record.products()) markets += product.markets;
    markets.removeDuplicates();
    markets.removeAll(QString());
    if (markets.isEmpty()) return u"—"_s;

    const QStringList order = ProductData::ALL_MARKETS().keys();
    const auto rank = [&order](const QString& market) {
        const qsizetype position = order.indexOf(market);
        return std::pair(position < 0 ? order.size() : position, market);
    };
    std::sort(markets.begin(), markets.end(),
              [&rank](const QString& left, const QString& right) { return rank(left) < rank(right); });
    return markets.join(u", "_s);
}

}  // namespace

QList<TemplateFacts::Need> TemplateFacts::required_languages(bool marketplace_translates) const {
    if (!marketplace_translates || needs.size() == 1) return needs;
    return {{u"en"_s, {}}};
}

TemplateFacts::TemplateFacts(const TemplateRecord& record)
    : needs(collect_required_languages(record)), markets_text(format_markets(record)) {
    for (const ProductSettings& product : record.products())
        if (product.is_offered()) offers.set(product.product_id, product.markets);
}
