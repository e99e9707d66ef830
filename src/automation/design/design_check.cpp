#include "automation/design/design_check.h"

#include "foundation/json.h"
#include "store/records/text_rules.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

const ListingValue NOTHING{u"nothing"_s, {}};

bool is_anything(const EnteredListing& entered) {
    return !entered.products.products.isEmpty() || !entered.texts.empty();
}

QList<ListingValue> values_of(const QList<ListingDifference>& differences) {
    QList<ListingValue> values;
    for (const ListingDifference& difference : differences) values += difference.values;
    return values;
}

bool have_common(const QList<ListingValue>& left, const QList<ListingValue>& right) {
    return std::ranges::any_of(left, [&right](const ListingValue& value) { return right.contains(value); });
}

/// A saved design has a title. Without one, the form was not filled yet when somebody looked.
bool is_filled(const EnteredTexts& texts) {
    return std::ranges::any_of(texts, [](const auto& section) { return section.second.value("title", "") != ""; });
}

/// Of the entered texts, those whose places still hold what they held before.
EnteredTexts old_texts(const EnteredTexts& entered, const EnteredTexts& before, const EnteredTexts& shown) {
    EnteredTexts old;
    for (const auto& [code, texts] : entered) {
        Json fields = Json::object();
        for (const auto& [name, text] : texts.items()) {
            const auto text_in = [&code, &name](const EnteredTexts& page) {
                return text_rules::comparable(json::to_text(page.value(code, Json::object()).value(name, Json(""))));
            };
            const QString now = text_in(shown);
            if (!now.isEmpty() && now == text_in(before) && now != text_rules::comparable(json::to_text(text)))
                fields[name] = text;
        }
        if (!fields.empty()) old.set(code, fields);
    }
    return old;
}

/// One that shows nothing of what was changed has told nothing.
void judge_edit(DesignLook& look, const QList<ListingDifference>& changes) {
    const QList<ListingValue> changed = values_of(changes);
    if (changed.isEmpty()) return;
    look.shows_save = have_common(changed, look.as_sent);
    if (look.shows_save) return;
    const QList<ListingValue> otherwise = values_of(look.differences);
    if (!have_common(changed, otherwise)) {
        look.finding = DesignLook::NotOpened;
        look.reason = u"The page shows nothing of what was changed."_s;
        return;
    }
    const bool is_old = std::ranges::all_of(changes, [&](const ListingDifference& change) {
        return look.differences.contains(change) || !have_common(change.values, otherwise);
    });
    if (!is_old) return;
    look.finding = DesignLook::OldState;
    look.differences.clear();
    look.old_texts = {};  // it shows nothing of the save yet, so it tells nothing of a single text
}

void judge_new(DesignLook& look, const EnteredListing& entered) {
    if (is_anything(entered) && look.differences.isEmpty() && !look.can_teach()) {
        look.finding = DesignLook::NotOpened;
        look.reason = u"The page shows nothing of what was entered."_s;
        return;
    }
    // A page that names an older design may have led here.
    look.shows_save = std::ranges::none_of(
        look.differences, [](const ListingDifference& each) { return each.what == ListingDifference::Title; });
}

}  // namespace

QList<ListingDifference> changes(const EnteredListing& entered, ShownListing before) {
    if (!is_filled(before.texts)) before.texts = {};
    return compare(entered, before, true).differences;
}

QList<ListingDifference> stray_prices(const EnteredListing& entered, const ShownListing& before,
                                      const ShownListing& shown) {
    EnteredListing left_alone;
    for (const EnteredProduct& product : entered.products.products) {
        const QString& id = product.settings.product_id;
        EnteredProduct other;
        other.settings.product_id = id;
        for (const auto& [market, price] : before.editors.value(id).prices)
            if (!product.lacks_prices && before.markets.value(id).contains(market) &&
                !product.settings.prices.contains(market))
                other.settings.prices.set(market, price);
        left_alone.products.products.append(other);
    }
    return compare(left_alone, {.editors = shown.editors}, true).differences;
}

QString SaveKind::name() const {
    return (edits ? u"edited "_s : u"new "_s) + (publishes ? u"publication"_s : u"draft"_s);
}

bool DesignLook::shows_title() const {
    return std::ranges::any_of(as_sent, [](const ListingValue& value) { return value.name.startsWith(u"title "); });
}

bool DesignLook::is_grave() const {
    return shows_nothing() || std::ranges::any_of(differences, &ListingDifference::is_grave);
}

QString DesignLook::text() const {
    if (shows_nothing())
        return u"The marketplace has accepted the %1, but does not show %2."_s.arg(save.edits       ? u"changes"_s
                                                                                   : save.publishes ? u"design"_s
                                                                                                    : u"draft"_s,
                                                                                   save.edits ? u"them"_s : u"it"_s);
    const QList<ListingDifference> all = differences + stray_prices;
    if (all.isEmpty()) return {};
    return (save.publishes ? u"Online, but "_s : u"Saved, but "_s) + describe(all) + u'.';
}

QList<ListingValue> DesignLook::ways() const {
    QList<ListingValue> ways;
    if (shows_nothing()) ways = {NOTHING};
    for (const ListingDifference& difference : differences)
        if (difference.is_grave() || !is_grave()) ways += difference.values;
    for (ListingValue& way : ways) way.name.prepend(save.name() + u": "_s);
    return ways;
}

QList<ListingValue> DesignLook::refuted_ways() const {
    QList<ListingValue> ways = as_sent;
    if (shows_save) ways.append(NOTHING);
    for (ListingValue& way : ways) way.name.prepend(save.name() + u": "_s);
    return ways;
}

bool DesignLook::is_explained_by(const QStringList& known_ways) const {
    return may_be_way() && std::ranges::all_of(ways(), [&known_ways](const ListingValue& way) {
               return known_ways.contains(way.name);
           });
}

bool DesignLook::can_teach() const {
    if (shows_nothing()) return may_be_way();
    return std::ranges::any_of(as_sent, [](const ListingValue& value) { return !value.entered.isEmpty(); });
}

DesignLook judge(const SaveKind& save, const EnteredListing& entered, const ShownListing& before,
                 const ShownListing& shown) {
    const ListingComparison comparison = compare(entered, shown, save.edits);
    DesignLook look{.save = save,
                    .finding = comparison.differences.isEmpty() ? DesignLook::AsSent : DesignLook::Otherwise,
                    .differences = comparison.differences,
                    .as_sent = comparison.as_sent,
                    .old_texts = old_texts(entered.texts, before.texts, shown.texts)};
    if (save.edits)
        judge_edit(look, changes(entered, before));
    else
        judge_new(look, entered);
    if (look.finding == DesignLook::AsSent || look.finding == DesignLook::Otherwise)
        look.stray_prices = stray_prices(entered, before, shown);
    return look;
}
