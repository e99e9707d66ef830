#include "templates/change_summaries.h"

#include <QSet>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

QString counted(qsizetype count, const QString& thing) {
    return u"%1 %2"_s.arg(count).arg(count == 1 ? thing : thing + u's');
}

using Markets = QSet<QString>;

Markets new_markets(const ProductEditing& before, const ProductEditing& now) {
    const QStringList earlier = before.markets.chosen();
    const QStringList chosen = now.markets.chosen();
    return Markets(chosen.begin(), chosen.end()) - Markets(earlier.begin(), earlier.end());
}

QString moved(const QString& what, const Markets& added, const Markets& removed) {
    if (!removed.isEmpty()) return what + u" taken out of "_s + counted(removed.size(), u"market"_s) + u'.';
    return added.isEmpty() ? QString() : what + u" put into "_s + counted(added.size(), u"market"_s) + u'.';
}

qsizetype count_missing(const QStringList& items, const QStringList& in) {
    return std::ranges::count_if(items, [&in](const QString& item) { return !in.contains(item); });
}

}  // namespace

QString change_texts::all_markets(const std::vector<ProductEditing>& before, const std::vector<ProductEditing>& now) {
    qsizetype products = 0;
    Markets added;  // most products are sold in the same ones
    Markets removed;
    for (std::size_t i = 0; i < now.size(); ++i) {
        const Markets added_here = new_markets(before[i], now[i]);
        const Markets removed_here = new_markets(now[i], before[i]);
        products += !added_here.isEmpty() || !removed_here.isEmpty();
        added += added_here;
        removed += removed_here;
    }
    const bool are_all = products == std::ssize(now);
    return moved((are_all ? u"All "_s : QString()) + counted(products, u"product"_s), added, removed);
}

QString change_texts::markets(const ProductEditing& before, const ProductEditing& now) {
    return moved(now.product().title, new_markets(before, now), new_markets(now, before));
}

QString change_texts::colors(const ProductEditing& before, const ProductEditing& now) {
    const qsizetype added = count_missing(now.colors.chosen(), before.colors.chosen());
    const qsizetype removed = count_missing(before.colors.chosen(), now.colors.chosen());
    const QString& title = now.product().title;
    const QString also = removed > 0 ? u", %1 taken out"_s.arg(removed) : QString();
    if (added > 0) return counted(added, u"color"_s) + u" added to "_s + title + also + u'.';
    return removed > 0 ? counted(removed, u"color"_s) + u" taken out of "_s + title + u'.' : QString();
}

QString change_texts::prices(const ProductEditing& before, const ProductEditing& now, const QString& how) {
    const qsizetype changed = std::ranges::count_if(
        now.prices, [&before](const auto& price) { return before.prices.value(price.first) != price.second; });
    if (changed == 0) return {};
    return u"Prices of %1 %2 in %3."_s.arg(now.product().title, how, counted(changed, u"market"_s));
}
