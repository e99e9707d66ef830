#include "templates/change_summaries.h"

#include <QSet>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

QString with_unit(qsizetype count, const QString& unit) {
    return u"%1 %2"_s.arg(count).arg(count == 1 ? unit : unit + u's');
}

using Markets = QSet<QString>;

Markets new_markets(const EditableProduct& before, const EditableProduct& now) {
    const QStringList earlier = before.markets.chosen();
    const QStringList chosen = now.markets.chosen();
    return Markets(chosen.begin(), chosen.end()) - Markets(earlier.begin(), earlier.end());
}

QString describe_markets(const QString& subject, const Markets& added, const Markets& removed) {
    if (!removed.isEmpty()) return subject + u" removed from "_s + with_unit(removed.size(), u"market"_s) + u'.';
    return added.isEmpty() ? QString() : subject + u" added to "_s + with_unit(added.size(), u"market"_s) + u'.';
}

qsizetype count_missing(const QStringList& items, const QStringList& others) {
    return std::ranges::count_if(items, [&others](const QString& item) { return !others.contains(item); });
}

}  // namespace

QString change_summaries::all_markets(const std::vector<EditableProduct>& before,
                                      const std::vector<EditableProduct>& now) {
    qsizetype products = 0;
    Markets added;  // sets, so that a market counts once even if it was added to several products
    Markets removed;
    for (std::size_t i = 0; i < now.size(); ++i) {
        const Markets added_here = new_markets(before[i], now[i]);
        const Markets removed_here = new_markets(now[i], before[i]);
        products += !added_here.isEmpty() || !removed_here.isEmpty();
        added += added_here;
        removed += removed_here;
    }
    const bool are_all = products == std::ssize(now);
    return describe_markets((are_all ? u"All "_s : QString()) + with_unit(products, u"product"_s), added, removed);
}

QString change_summaries::markets(const EditableProduct& before, const EditableProduct& now) {
    return describe_markets(now.product().title, new_markets(before, now), new_markets(now, before));
}

QString change_summaries::colors(const EditableProduct& before, const EditableProduct& now) {
    const qsizetype added = count_missing(now.colors.chosen(), before.colors.chosen());
    const qsizetype removed = count_missing(before.colors.chosen(), now.colors.chosen());
    const QString& title = now.product().title;
    const QString removed_part = removed > 0 ? u", %1 removed"_s.arg(removed) : QString();
    if (added > 0) return with_unit(added, u"color"_s) + u" added to "_s + title + removed_part + u'.';
    return removed > 0 ? with_unit(removed, u"color"_s) + u" removed from "_s + title + u'.' : QString();
}

QString change_summaries::prices(const EditableProduct& before, const EditableProduct& now, const QString& change) {
    const qsizetype changed = std::ranges::count_if(
        now.prices, [&before](const auto& price) { return before.prices.value(price.first) != price.second; });
    if (changed == 0) return {};
    return u"Prices of %1 %2 in %3."_s.arg(now.product().title, change, with_unit(changed, u"market"_s));
}
