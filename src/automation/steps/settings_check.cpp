#include "automation/steps/settings_check.h"

#include "automation/design/country_names.h"
#include "automation/design/price_text.h"
#include "automation/run/run_context.h"
#include "automation/steps/page_messages.h"
#include "automation/steps/product_details.h"
#include "automation/steps/product_editor.h"
#include "catalog/product_data.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using steps::EditorBox;
using steps::EditorContent;

namespace {

/// Returns the names of the boxes that are ticked but shouldn't be, or the other way round.
QStringList wrong_boxes(const QStringList& expected, const OrderedMap<EditorBox>& boxes) {
    QStringList wrong;
    for (const auto& [name, box] : boxes)
        if (box.is_ticked != expected.contains(name)) wrong.append(name);
    return wrong;
}

/// Removes the names of boxes that the page doesn't have from `expected`, which lists the boxes that should be ticked.
/// Sets `expected` to nullopt if there is nothing to correct: all boxes have the right state, or the page has none of
/// the expected ones.
void limit_to_lost_boxes(std::optional<QStringList>& expected, const OrderedMap<EditorBox>& boxes) {
    if (!expected) return;
    QStringList possible = boxes.keys();
    possible.removeIf([&expected](const QString& name) { return !expected->contains(name); });
    if (!possible.isEmpty() && !wrong_boxes(possible, boxes).isEmpty())
        expected = possible;
    else
        expected.reset();
}

ProductSettings lost_in(const EditorContent& content, const ProductSettings& applied) {
    ProductSettings lost = applied;
    limit_to_lost_boxes(lost.fit_types, content.fit_types);
    limit_to_lost_boxes(lost.colors, content.colors);
    lost.prices = {};
    for (const auto& [market, price] : applied.prices)
        if (!shows_price(content.prices.value(market), price)) lost.prices.set(market, price);
    return lost;
}

/// Removes the names of boxes that the page doesn't have. If no name is left, sets `expected` to nullopt, since an
/// empty list would mean that no box should be ticked.
void remove_missing_boxes(std::optional<QStringList>& expected, const OrderedMap<EditorBox>& boxes) {
    if (!expected) return;
    expected->removeIf([&boxes](const QString& name) { return !boxes.contains(name); });
    if (expected->isEmpty()) expected.reset();
}

void report_lost(RunContext& run, const ProductSettings& lost, const EditorContent& shown) {
    const QString title = ProductData::title(lost.product_id);
    const auto report = [&](const QString& what, PageEntry::Kind kind, const QStringList& refused) {
        for (const QString& value : refused) run.messages.record_refusal({kind, lost.product_id, value});
        run.log.warn(u"The marketplace did not keep the %1."_s.arg(what) + steps::quote_in_warning(run, kind));
    };
    if (lost.fit_types)
        report(u"fit types of "_s + title, PageEntry::FitType, wrong_boxes(*lost.fit_types, shown.fit_types));
    if (lost.colors) report(u"colors of "_s + title, PageEntry::Color, wrong_boxes(*lost.colors, shown.colors));
    if (const QStringList markets = lost.prices.keys(); !markets.isEmpty())
        report(u"price of %1 in %2"_s.arg(title, country_names(markets)), PageEntry::Price, markets);
}

/// Returns the markets in which the marketplace has locked the design's previous price, so that it can't be changed.
/// Logs a warning for each.
QStringList unchangeable_prices(const RunContext& run, const ProductSettings& lost, const EditorContent& shown) {
    const OrderedMap<QString> old_prices = run.plan.before.editors.value(lost.product_id).prices;
    QStringList unchangeable = lost.prices.keys();
    unchangeable.removeIf([&](const QString& market) {
        const std::optional<QString> old_price = old_prices.find(market);
        const bool has_changed = old_price && !shows_price(shown.prices.value(market), *old_price);
        return !shown.locked_prices.contains(market) || !run.plan.was_present(lost.product_id, market) || has_changed;
    });
    for (const QString& market : std::as_const(unchangeable))
        run.log.warn(u"The marketplace has locked the price of %1 in %2. It stays at %3 instead of %4."_s.arg(
            ProductData::title(lost.product_id), country_names({market}), shown.prices.value(market),
            lost.prices.value(market)));
    return unchangeable;
}

/// Removes prices whose fields are missing or locked, since they can't be entered.
ProductSettings without_closed_prices(ProductSettings settings, const EditorContent& shown) {
    for (const QString& market : settings.prices.keys())
        if (!shown.prices.contains(market) || shown.locked_prices.contains(market)) settings.prices.remove(market);
    return settings;
}

/// Sets lost settings again. When a price is entered, the page may recalculate others, which are corrected in the next
/// round. The number of rounds is limited, since two prices may keep changing each other.
void reapply_settings(RunContext& run, const ProductSettings& expected, EditorContent& shown, ProductSettings& lost) {
    constexpr int CHANGE_TIMEOUT = 1;
    constexpr int MAX_ROUNDS = 3;
    ProductSettings again = without_closed_prices(lost, shown);
    for (int round = 1; round <= MAX_ROUNDS && steps::has_any_settings(again); ++round) {
        const QStringList typed = again.prices.keys();
        steps::apply_checkboxes(run, again);
        steps::handle_prices(run, again);
        // Wait a moment, since a page that has changed a value once may do so again.
        run.attempt_quietly(u"The page has kept the settings"_s, [&] {
            const ProductSettings possible = without_closed_prices(expected, shown);
            run.wait_for(
                u"Another change by the page"_s,
                [&] { return steps::has_any_settings(steps::lost_settings(run, possible)); }, CHANGE_TIMEOUT);
        });
        shown = steps::read_editor(run, expected.product_id);
        lost = lost_in(shown, expected);
        again.fit_types.reset();
        again.colors.reset();
        again.prices = without_closed_prices(lost, shown).prices;
        if (again.prices.keys() == typed) return;  // the page has refused them
    }
}

/// Returns whether colors are expected but none of them is ticked. Without expected colors, the page's own selection is
/// fine.
bool lacks_colors(const ProductSettings& expected, const EditorContent& shown) {
    const QStringList colors = expected.colors.value_or(QStringList());
    return !colors.isEmpty() && std::ranges::none_of(colors, [&shown](const QString& color) {
        const std::optional<EditorBox> box = shown.colors.find(color);
        return box && box->is_ticked;
    });
}

/// Returns whether colors are ticked that weren't expected. Ignores those that an edited design had before: they are
/// already online, and the marketplace may not allow removing them.
bool has_other_colors(const RunContext& run, const ProductSettings& expected, const EditorContent& shown) {
    const std::optional<QStringList> before = run.plan.before.editors.value(expected.product_id).colors;
    const QStringList allowed = expected.colors.value_or(QStringList()) + before.value_or(QStringList());
    return std::ranges::any_of(
        shown.colors, [&allowed](const auto& box) { return box.second.is_ticked && !allowed.contains(box.first); });
}

}  // namespace

namespace steps {

bool has_any_settings(const ProductSettings& settings) {
    return settings.fit_types || settings.colors || !settings.prices.empty();
}

ProductSettings lost_settings(RunContext& run, const ProductSettings& applied) {
    return lost_in(read_editor(run, applied.product_id), applied);
}

void apply_checkboxes(RunContext& run, const ProductSettings& settings) {
    if (settings.fit_types) handle_fit_types(run, settings);
    if (settings.colors) handle_colors(run, settings);
}

ProductSettings with_only_wrong_prices(const ProductSettings& settings, const EditorContent& shown) {
    ProductSettings wrong = settings;
    wrong.prices = lost_in(shown, settings).prices;
    return wrong;
}

void ensure_settings(RunContext& run, const ProductSettings& expected, EditorContent shown, EnteredProduct& entered) {
    constexpr int UNLOCK_TIMEOUT = 5;
    constexpr int COLOR_TIMEOUT = 3;
    ProductSettings lost = lost_in(shown, expected);
    const auto is_any_locked = [&] {
        return std::ranges::any_of(lost.prices,
                                   [&](const auto& price) { return shown.locked_prices.contains(price.first); });
    };
    if (is_any_locked())  // wait, since a page may lock prices briefly while it recalculates them
        run.attempt_quietly(u"Prices stay locked"_s, [&] {
            const auto is_free = [&] {
                shown = read_editor(run, expected.product_id);
                lost = lost_in(shown, expected);
                return !is_any_locked();
            };
            run.wait_for(u"A price that can be changed"_s, is_free, UNLOCK_TIMEOUT);
        });
    reapply_settings(run, expected, shown, lost);
    if (lost.colors)  // the page may show the last click only after a moment
        run.attempt_quietly(u"The page keeps other colors"_s, [&] {
            const auto are_right = [&] {
                shown = read_editor(run, expected.product_id);
                lost = lost_in(shown, expected);
                return !lost.colors;
            };
            run.wait_for(u"The product's colors"_s, are_right, COLOR_TIMEOUT);
        });
    ProductSettings& kept = entered.settings;
    kept = expected;
    for (const QString& market : unchangeable_prices(run, lost, shown)) {
        lost.prices.remove(market);
        kept.prices.remove(market);
    }
    report_lost(run, lost, shown);
    remove_missing_boxes(kept.fit_types, shown.fit_types);
    remove_missing_boxes(kept.colors, shown.colors);
    if (lost.fit_types) kept.fit_types.reset();
    if (lost.colors) kept.colors.reset();
    for (const auto& [market, price] : lost.prices) kept.prices.remove(market);
    entered.lacks_prices = !lost.prices.empty();
    if (!expected.colors) return;
    entered.lacks_colors = lacks_colors(expected, shown);
    entered.has_other_colors = !expected.colors->isEmpty() && has_other_colors(run, expected, shown);
}

}  // namespace steps
