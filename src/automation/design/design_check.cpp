#include "automation/design/design_check.h"

#include "foundation/json.h"
#include "store/records/text_rules.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

const ListingValue NOTHING{u"nothing"_s, {}};

bool has_entered_values(const EnteredListing& entered) {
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

/// Returns whether the page had already loaded the design's texts when the run read them. A saved design always has a
/// title.
bool is_filled(const EnteredTexts& texts) {
    return std::ranges::any_of(texts, [](const auto& section) { return section.second.value("title", "") != ""; });
}

/// Returns the entered texts whose fields still show their previous text.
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

/// Removes markets that earlier runs submitted. If the page didn't show them before the edit, it may only have been
/// slow, so their appearance doesn't prove that the edit was saved.
EnteredListing without_earlier_markets(EnteredListing entered, const SentListing& earlier) {
    for (EnteredProduct& product : entered.products.products) {
        const QStringList markets = earlier.offered_markets(product.settings.product_id);
        product.settings.markets.removeIf([&markets](const QString& market) { return markets.contains(market); });
    }
    return entered;
}

/// Completes the check of an edited design. If the page shows none of the fields that the edit changed, the check can't
/// tell whether the edit was saved.
void evaluate_edit(DesignCheck& check, const QList<ListingDifference>& changes) {
    const QList<ListingValue> changed = values_of(changes);
    if (changed.isEmpty()) return;
    check.confirms_save = have_common(changed, check.as_sent);
    if (check.confirms_save) return;
    const QList<ListingValue> different_values = values_of(check.differences);
    if (!have_common(changed, different_values)) {
        check.finding = DesignCheck::Inconclusive;
        check.reason = u"The page shows none of the changes."_s;
        return;
    }
    const bool is_unchanged = std::ranges::all_of(changes, [&](const ListingDifference& change) {
        return check.differences.contains(change) || !have_common(change.values, different_values);
    });
    if (!is_unchanged) return;
    check.finding = DesignCheck::Unchanged;
    check.differences.clear();
    // Don't count the texts as refused: the page shows none of the edit's changes, so it may just be outdated.
    check.old_texts = {};
}

void evaluate_new(DesignCheck& check, const EnteredListing& entered) {
    if (has_entered_values(entered) && check.differences.isEmpty() && !check.can_add_quirks()) {
        check.finding = DesignCheck::Inconclusive;
        check.reason = u"The page shows none of the entered values."_s;
        return;
    }
    // If the title differs, the page may belong to another design.
    check.confirms_save = std::ranges::none_of(
        check.differences, [](const ListingDifference& each) { return each.kind == ListingDifference::Title; });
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

bool DesignCheck::shows_title() const {
    return std::ranges::any_of(as_sent, [](const ListingValue& value) { return value.name.startsWith(u"title "); });
}

bool DesignCheck::is_critical() const {
    return is_submission_missing() || std::ranges::any_of(differences, &ListingDifference::is_critical);
}

QString DesignCheck::text() const {
    if (is_submission_missing()) {
        if (save.edits) return u"The marketplace accepted the changes but does not show them."_s;
        return u"The marketplace accepted the %1 but does not show it."_s.arg(save.publishes ? u"design"_s
                                                                                             : u"draft"_s);
    }
    const QList<ListingDifference> all = differences + stray_prices;
    if (all.isEmpty()) return {};
    return (save.publishes ? u"Online, but "_s : u"Saved, but "_s) + describe(all) + u'.';
}

QList<ListingValue> DesignCheck::quirks() const {
    QList<ListingValue> found;
    if (is_submission_missing()) found = {NOTHING};
    for (const ListingDifference& difference : differences)
        if (difference.is_critical() || !is_critical()) found += difference.values;
    for (ListingValue& quirk : found) quirk.name.prepend(save.name() + u": "_s);
    return found;
}

QList<ListingValue> DesignCheck::disproved_quirks() const {
    QList<ListingValue> found = as_sent;
    if (confirms_save) found.append(NOTHING);
    for (ListingValue& quirk : found) quirk.name.prepend(save.name() + u": "_s);
    return found;
}

bool DesignCheck::is_explained_by(const QStringList& known_quirks) const {
    return may_be_quirk() && std::ranges::all_of(quirks(), [&known_quirks](const ListingValue& quirk) {
               return known_quirks.contains(quirk.name);
           });
}

bool DesignCheck::can_add_quirks() const {
    if (is_submission_missing()) return may_be_quirk();
    return std::ranges::any_of(as_sent, [](const ListingValue& value) { return !value.entered.isEmpty(); });
}

DesignCheck compare_with_entered(const SaveKind& save, const EnteredListing& entered, const ShownListing& before,
                                 const ShownListing& shown, const SentListing& earlier) {
    const ListingComparison comparison = compare(entered, shown, save.edits);
    DesignCheck check{.save = save,
                      .finding = comparison.differences.isEmpty() ? DesignCheck::AsSent : DesignCheck::Differs,
                      .differences = comparison.differences,
                      .as_sent = comparison.as_sent,
                      .old_texts = old_texts(entered.texts, before.texts, shown.texts)};
    if (save.edits)
        evaluate_edit(check, changes(without_earlier_markets(entered, earlier), before));
    else
        evaluate_new(check, entered);
    if (check.finding == DesignCheck::AsSent || check.finding == DesignCheck::Differs)
        check.stray_prices = stray_prices(entered, before, shown);
    return check;
}
