#include "automation/steps/product_details.h"

#include "automation/plain_reason.h"
#include "automation/price_text.h"
#include "automation/run_context.h"
#include "automation/steps/product_editor.h"
#include "catalog/product_data.h"
#include "foundation/console.h"

using namespace Qt::StringLiterals;
using steps::EditorBox;
using steps::EditorContent;

namespace {

/// What is to be set: without the markets that were not ticked and what an edit keeps.
ProductSettings settings_to_make(const RunContext& run, const ProductSettings& product,
                                 const QStringList& ticked_markets) {
    const bool edits = run.job.is_edit_mode();
    ProductSettings settings = product;
    settings.markets = ticked_markets;
    if (edits && run.job.settings.skip_colors_on_edit) settings.colors.reset();
    settings.prices = {};
    if (edits && run.job.settings.skip_pricing_on_edit) return settings;
    for (const auto& [market, price] : product.prices)
        if (product.markets.contains(market) && ticked_markets.contains(market)) settings.prices.set(market, price);
    return settings;
}

void tell_what_is_kept(const RunContext& run, const ProductSettings& product) {
    if (!run.job.is_edit_mode()) return;
    if (product.colors && run.job.settings.skip_colors_on_edit)
        console::print(
            u"    - [Skip] Colors syncing skipped for %1 (using saved configuration)."_s.arg(product.product_id));
    if (run.job.settings.skip_pricing_on_edit)
        console::print(u"    - [Skip] Pricing skipped for %1 (using saved configuration)."_s.arg(product.product_id));
}

void make_settings(RunContext& run, const ProductSettings& settings) {
    if (settings.fit_types) steps::handle_fit_types(run, settings);
    if (settings.colors) steps::handle_colors(run, settings);
    steps::handle_prices(run, settings);
}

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

/// Those of the settings that the editor doesn't hold: a page may put its own values in their place, and a key that
/// somebody types may end up in a price.
ProductSettings lost_settings(const EditorContent& content, const ProductSettings& made) {
    ProductSettings lost = made;
    keep_lost(lost.fit_types, content.fit_types);
    keep_lost(lost.colors, content.colors);
    lost.prices = {};
    for (const auto& [market, price] : made.prices)
        if (!shows_price(content.prices.value(market), price)) lost.prices.set(market, price);
    return lost;
}

ProductSettings lost_settings(RunContext& run, const ProductSettings& made) {
    return lost_settings(steps::read_editor(run, made.product_id), made);
}

/// What stays of the wanted boxes when the page lacks some.
void keep_offered(std::optional<QStringList>& wanted, const OrderedMap<EditorBox>& boxes) {
    if (!wanted) return;
    wanted->removeIf([&boxes](const QString& name) { return !boxes.contains(name); });
    if (wanted->isEmpty()) wanted.reset();
}

bool is_anything(const ProductSettings& settings) {
    return settings.fit_types || settings.colors || !settings.prices.empty();
}

void report_lost(const RunContext& run, const ProductSettings& lost) {
    const auto report = [&run, &lost](const QString& what) {
        run.log.warn(u"The marketplace did not keep the %1 of %2."_s.arg(what, lost.product_id));
    };
    if (lost.fit_types) report(u"fit types"_s);
    if (lost.colors) report(u"colors"_s);
    if (!lost.prices.empty()) report(u"prices for "_s + lost.prices.keys().join(u", "_s));
}

/// Looks whether the editor holds what was set, and sets once more what it doesn't. Gives what it holds then.
ProductSettings ensure_settings(RunContext& run, const ProductSettings& settings) {
    constexpr int SECONDS_TO_CHANGE = 1;
    EditorContent shown = steps::read_editor(run, settings.product_id);
    ProductSettings lost = lost_settings(shown, settings);
    if (is_anything(lost)) {
        make_settings(run, lost);
        // What the page has changed once it may change again, a moment later.
        run.attempt_quietly(u"Nothing is lost again"_s, [&] {
            run.wait_for(
                u"Another change by the page"_s, [&] { return is_anything(lost_settings(run, lost)); },
                SECONDS_TO_CHANGE);
        });
        shown = steps::read_editor(run, settings.product_id);
        lost = lost_settings(shown, lost);
    }
    report_lost(run, lost);

    ProductSettings kept = settings;
    keep_offered(kept.fit_types, shown.fit_types);
    keep_offered(kept.colors, shown.colors);
    if (lost.fit_types) kept.fit_types.reset();
    if (lost.colors) kept.colors.reset();
    for (const auto& [market, price] : lost.prices) kept.prices.remove(market);
    return kept;
}

/// The template's products, one after the other in their editors.
class ProductDetails {
public:
    explicit ProductDetails(RunContext& run) : run_(run) {}

    void edit(const ProductSettings& product, const QStringList& ticked_markets);
    void check();
    const EnteredProducts& entered() const { return entered_; }

private:
    void guard(const QString& product_id, const std::function<void()>& action);
    void make(const ProductSettings& product, ProductSettings wanted, EnteredProduct& entered);
    void open_editor(const QString& product_id);
    void ensure(const ProductSettings& wanted, EnteredProduct& entered);

    RunContext& run_;
    EnteredProducts entered_;
};

void ProductDetails::edit(const ProductSettings& product, const QStringList& ticked_markets) {
    const ProductSettings wanted = settings_to_make(run_, product, ticked_markets);
    EnteredProduct entered;
    entered.settings.product_id = product.product_id;
    entered.settings.markets = ticked_markets;
    entered.lacks_prices = !wanted.prices.empty();  // until it is seen to have them
    entered_.products.append(entered);
    guard(product.product_id, [&] { make(product, wanted, entered_.products.last()); });
}

void ProductDetails::make(const ProductSettings& product, ProductSettings wanted, EnteredProduct& entered) {
    if (!ProductData::SELECTORS().contains(product.product_id))
        return run_.log.warn(u"The program does not know the page's fields for %1."_s.arg(product.product_id));
    open_editor(product.product_id);
    if (wanted.background_color && !steps::handle_background_color(run_, wanted)) wanted.background_color.reset();
    tell_what_is_kept(run_, product);
    make_settings(run_, wanted);
    entered.artwork = steps::handle_print_options(run_, product);
    ensure(wanted, entered);
}

void ProductDetails::ensure(const ProductSettings& wanted, EnteredProduct& entered) {
    entered.settings = ensure_settings(run_, wanted);
    entered.lacks_prices = entered.settings.prices.size() < wanted.prices.size();
}

void ProductDetails::open_editor(const QString& product_id) {
    entered_.open_editor.clear();
    steps::open_editor(run_, product_id);
    entered_.open_editor = product_id;
}

/// Two products may look alike, the old editor may have stayed so long that one product got what was meant for the
/// next, and a page may correct a price only later. So all are opened once more, and a slow page has the usual time to
/// show the right one.
void ProductDetails::check() {
    for (EnteredProduct& entered : entered_.products) {
        const ProductSettings settings = entered.settings;
        if (entered.lacks_prices || !is_anything(settings)) continue;
        guard(settings.product_id, [&] {
            if (settings.product_id != entered_.open_editor) open_editor(settings.product_id);
            run_.attempt_quietly(u"The page does not show everything yet"_s, [&] {
                run_.wait_for(u"What was set"_s, [&] { return !is_anything(lost_settings(run_, settings)); });
            });
            ensure(settings, entered);
        });
    }
}

void ProductDetails::guard(const QString& product_id, const std::function<void()>& action) {
    try {
        action();
    } catch (const std::exception& error) {
        run_.notice(error);
        if (run_.is_cancelled()) return;
        const QString reason = plain_reason(error);
        run_.log.warn(u"%1 could not be fully edited: %2"_s.arg(product_id, reason),
                      u"Product could not be fully edited"_s,
                      {{"product", json::from_text(product_id)}, {"error", json::from_text(reason)}});
    }
}

QStringList products_that(const EnteredProducts& entered, bool (*lack)(const EnteredProduct&)) {
    QStringList ids;
    for (const EnteredProduct& product : entered.products)
        if (lack(product)) ids.append(product.settings.product_id);
    return ids;
}

/// Nothing wrong goes online: a product without its artwork, or one to be published at a price nobody chose.
void require_sound_products(const RunContext& run, const EnteredProducts& entered) {
    const QStringList bare = products_that(entered, [](const auto& product) { return product.artwork.is_missing; });
    if (!bare.isEmpty()) throw RunFailedError(u"Artwork is missing on: "_s + bare.join(u", "_s));
    const QStringList unpriced = products_that(entered, [](const auto& product) { return product.lacks_prices; });
    if (run.job.publishes() && !unpriced.isEmpty())
        throw RunFailedError(u"Prices could not be set on: "_s + unpriced.join(u", "_s));
}

}  // namespace

namespace steps {

EnteredProducts apply_product_details(RunContext& run, const OrderedMap<QStringList>& ticked_markets) {
    run.log.emit_progress(90, u"Applying product details..."_s, {{"step", "product_details"}});
    ProductDetails details(run);
    for (const ProductSettings& product : run.job.template_data->products()) {
        if (!product.is_offered()) continue;
        if (const auto markets = ticked_markets.find(product.product_id))
            details.edit(product, *markets);
        else
            run.log.note(u"%1 was not selected in the product dialog, so it is left out."_s.arg(product.product_id));
    }
    details.check();
    run.check_cancelled();
    require_sound_products(run, details.entered());
    return details.entered();
}

void require_prices(RunContext& run, const EnteredProducts& entered) {
    if (!run.job.publishes() || entered.open_editor.isEmpty()) return;
    const OrderedMap<QString> shown = read_editor(run, entered.open_editor).prices;
    for (const EnteredProduct& product : entered.products) {
        if (product.settings.product_id != entered.open_editor) continue;
        for (const auto& [market, price] : product.settings.prices)
            if (shown.contains(market) && !shows_price(shown.value(market), price))
                throw RunFailedError(
                    u"The marketplace has changed the price for %1 of %2."_s.arg(market, entered.open_editor));
    }
}

}  // namespace steps
