#include "automation/steps/settings_check.h"

#include "automation/design/country_names.h"
#include "automation/design/price_text.h"
#include "automation/run/run_context.h"
#include "automation/steps/product_details.h"
#include "automation/steps/product_editor.h"
#include "catalog/product_data.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using steps::EditorBox;
using steps::EditorContent;

namespace {

/// Leaves nothing when exactly the wanted boxes are ticked, otherwise those of them that the page has.
void keep_lost(std::optional<QStringList>& wanted, const OrderedMap<EditorBox>& boxes) {
    if (!wanted) return;
    QStringList possible;
    bool is_lost = false;
    for (const auto& [name, box] : boxes) {
        const bool is_wanted = wanted->contains(name);
        if (is_wanted) possible.append(name);
        is_lost |= box.ticked != is_wanted;
    }
    if (is_lost && !possible.isEmpty())
        wanted = possible;
    else
        wanted.reset();
}

ProductSettings lost_in(const EditorContent& content, const ProductSettings& made) {
    ProductSettings lost = made;
    keep_lost(lost.fit_types, content.fit_types);
    keep_lost(lost.colors, content.colors);
    lost.prices = {};
    for (const auto& [market, price] : made.prices)
        if (!shows_price(content.prices.value(market), price)) lost.prices.set(market, price);
    return lost;
}

/// What stays of the wanted boxes when the page lacks some.
void keep_offered(std::optional<QStringList>& wanted, const OrderedMap<EditorBox>& boxes) {
    if (!wanted) return;
    wanted->removeIf([&boxes](const QString& name) { return !boxes.contains(name); });
    if (wanted->isEmpty()) wanted.reset();
}

void report_lost(const RunContext& run, const ProductSettings& lost) {
    const auto report = [&run, &lost](const QString& what) {
        run.log.warn(u"The marketplace did not keep the %1 of %2."_s.arg(what, ProductData::title(lost.product_id)));
    };
    if (lost.fit_types) report(u"fit types"_s);
    if (lost.colors) report(u"colors"_s);
    if (!lost.prices.empty()) report(u"prices for "_s + lost.prices.keys().join(u", "_s));
}

/// A price that is online already and that nobody can change stays as it is, and the rest is sent. Gives those markets.
QStringList stuck_prices(const RunContext& run, const ProductSettings& lost, const EditorContent& shown) {
    const OrderedMap<QString> old_prices = run.plan.before.editors.value(lost.product_id).prices;
    QStringList stuck = lost.prices.keys();
    stuck.removeIf([&](const QString& market) {
        const std::optional<QString> old_price = old_prices.find(market);
        const bool has_changed = old_price && !shows_price(shown.prices.value(market), *old_price);
        return !shown.locked_prices.contains(market) || !run.plan.had(lost.product_id, market) || has_changed;
    });
    for (const QString& market : std::as_const(stuck))
        run.log.warn(u"The marketplace lets nobody change the price of %1 in %2: it stays at %3 instead of %4."_s.arg(
            ProductData::title(lost.product_id), country_names({market}), shown.prices.value(market),
            lost.prices.value(market)));
    return stuck;
}

/// A price field that has not come by now is not waited for again, and none can be typed into that is locked.
ProductSettings without_closed_prices(ProductSettings settings, const EditorContent& shown) {
    for (const QString& market : settings.prices.keys())
        if (!shown.prices.contains(market) || shown.locked_prices.contains(market)) settings.prices.remove(market);
    return settings;
}

/// Sets what is lost. Other prices may follow one that is typed, so they have their turn then; but two of them may
/// never hold together.
void set_again(RunContext& run, const ProductSettings& wanted, EditorContent& shown, ProductSettings& lost) {
    constexpr int SECONDS_TO_CHANGE = 1;
    constexpr int MOST_TURNS = 3;
    ProductSettings again = without_closed_prices(lost, shown);
    for (int turn = 1; turn <= MOST_TURNS && steps::is_anything(again); ++turn) {
        const QStringList typed = again.prices.keys();
        steps::make_boxes(run, again);
        steps::handle_prices(run, again);
        // What the page has changed once it may change again, a moment later.
        run.attempt_quietly(u"Nothing is lost again"_s, [&] {
            const ProductSettings possible = without_closed_prices(wanted, shown);
            run.wait_for(
                u"Another change by the page"_s,
                [&] { return steps::is_anything(steps::lost_settings(run, possible)); }, SECONDS_TO_CHANGE);
        });
        shown = steps::read_editor(run, wanted.product_id);
        lost = lost_in(shown, wanted);
        again.fit_types.reset();
        again.colors.reset();
        again.prices = without_closed_prices(lost, shown).prices;
        if (again.prices.keys() == typed) return;
    }
}

/// A template without colours leaves them to the marketplace.
bool lacks_colors(const ProductSettings& wanted, const EditorContent& shown) {
    const QStringList colors = wanted.colors.value_or(QStringList());
    return !colors.isEmpty() && std::ranges::none_of(colors, [&shown](const QString& color) {
        const std::optional<EditorBox> box = shown.colors.find(color);
        return box && box->ticked;
    });
}

}  // namespace

namespace steps {

bool is_anything(const ProductSettings& settings) {
    return settings.fit_types || settings.colors || !settings.prices.empty();
}

ProductSettings lost_settings(RunContext& run, const ProductSettings& made) {
    return lost_in(read_editor(run, made.product_id), made);
}

void make_boxes(RunContext& run, const ProductSettings& settings) {
    if (settings.fit_types) handle_fit_types(run, settings);
    if (settings.colors) handle_colors(run, settings);
}

ProductSettings without_right_prices(const ProductSettings& settings, const EditorContent& shown) {
    ProductSettings wrong = settings;
    wrong.prices = lost_in(shown, settings).prices;
    return wrong;
}

void ensure_settings(RunContext& run, const ProductSettings& wanted, EditorContent shown, EnteredProduct& entered) {
    constexpr int SECONDS_TO_UNLOCK = 5;
    ProductSettings lost = lost_in(shown, wanted);
    const auto is_any_locked = [&] {
        return std::ranges::any_of(lost.prices,
                                   [&](const auto& price) { return shown.locked_prices.contains(price.first); });
    };
    if (is_any_locked())  // perhaps only while the page works something out
        run.attempt_quietly(u"Prices stay locked"_s, [&] {
            const auto is_free = [&] {
                shown = read_editor(run, wanted.product_id);
                lost = lost_in(shown, wanted);
                return !is_any_locked();
            };
            run.wait_for(u"A price that can be changed"_s, is_free, SECONDS_TO_UNLOCK);
        });
    set_again(run, wanted, shown, lost);
    ProductSettings& kept = entered.settings;
    kept = wanted;
    for (const QString& market : stuck_prices(run, lost, shown)) {
        lost.prices.remove(market);
        kept.prices.remove(market);
    }
    report_lost(run, lost);
    keep_offered(kept.fit_types, shown.fit_types);
    keep_offered(kept.colors, shown.colors);
    if (lost.fit_types) kept.fit_types.reset();
    if (lost.colors) kept.colors.reset();
    for (const auto& [market, price] : lost.prices) kept.prices.remove(market);
    entered.lacks_prices = !lost.prices.empty();
    if (wanted.colors) entered.lacks_colors = lacks_colors(wanted, shown);
}

}  // namespace steps
