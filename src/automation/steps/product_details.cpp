#include "automation/steps/product_details.h"

#include "automation/plain_reason.h"
#include "automation/price_text.h"
#include "automation/run_context.h"
#include "automation/steps/product_editor.h"
#include "catalog/product_data.h"
#include "foundation/console.h"

using namespace Qt::StringLiterals;
using steps::EditorBox;

namespace {

/// What is to be set: without the markets that were not ticked and what an edit keeps.
ProductSettings settings_to_make(const RunContext& run, const ProductSettings& product) {
    const QStringList ticked_markets = run.ticked_markets.value(product.product_id);
    const bool edits = run.job.is_edit_mode();
    ProductSettings settings = product;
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
ProductSettings lost_settings(RunContext& run, const ProductSettings& made) {
    const steps::EditorContent content = steps::read_editor(run, made.product_id);
    ProductSettings lost = made;
    keep_lost(lost.fit_types, content.fit_types);
    keep_lost(lost.colors, content.colors);
    lost.prices = {};
    for (const auto& [market, price] : made.prices)
        if (!shows_price(content.prices.value(market), price)) lost.prices.set(market, price);
    return lost;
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
    ProductSettings lost = lost_settings(run, settings);
    if (is_anything(lost)) {
        make_settings(run, lost);
        // What the page has changed once it may change again, a moment later.
        run.attempt_quietly(u"Nothing is lost again"_s, [&] {
            run.wait_for(
                u"Another change by the page"_s, [&] { return is_anything(lost_settings(run, lost)); },
                SECONDS_TO_CHANGE);
        });
        lost = lost_settings(run, lost);
    }
    report_lost(run, lost);
    run.products_without_price.removeOne(settings.product_id);
    if (!lost.prices.empty()) run.products_without_price.append(settings.product_id);

    ProductSettings kept = settings;
    if (lost.fit_types) kept.fit_types.reset();
    if (lost.colors) kept.colors.reset();
    for (const auto& [market, price] : lost.prices) kept.prices.remove(market);
    return kept;
}

/// Looks once more at the editor that stayed open.
void require_prices(RunContext& run, const ProductSettings& settings) {
    if (!run.job.publishes()) return;
    const OrderedMap<QString> shown = steps::read_editor(run, settings.product_id).prices;
    for (const auto& [market, price] : settings.prices)
        if (shown.contains(market) && !shows_price(shown.value(market), price))
            throw RunFailedError(
                u"The marketplace has changed the price for %1 of %2."_s.arg(market, settings.product_id));
}

/// The template's products, one after the other in their editors.
class ProductDetails {
public:
    explicit ProductDetails(RunContext& run) : run_(run) {}

    void edit(const ProductSettings& product);
    void check();

private:
    void guard(const QString& product_id, const std::function<void()>& action);
    void edit_unguarded(const ProductSettings& product);
    void open_editor(const QString& product_id);

    RunContext& run_;
    QList<ProductSettings> made_;
    QString open_product_;  ///< whose editor is shown
};

void ProductDetails::edit_unguarded(const ProductSettings& product) {
    const ProductSettings settings = settings_to_make(run_, product);
    if (!settings.prices.empty()) run_.products_without_price.append(product.product_id);
    if (!ProductData::SELECTORS().contains(product.product_id)) {
        run_.log.warn(u"The program does not know the page's fields for %1."_s.arg(product.product_id));
        return;
    }
    open_editor(product.product_id);
    if (product.background_color) steps::handle_background_color(run_, product);
    tell_what_is_kept(run_, product);
    make_settings(run_, settings);
    steps::handle_print_options(run_, product);
    const ProductSettings kept = ensure_settings(run_, settings);
    if (is_anything(kept) && kept.prices.size() == settings.prices.size()) made_.append(kept);
}

void ProductDetails::open_editor(const QString& product_id) {
    steps::open_editor(run_, product_id);
    open_product_ = product_id;
}

/// Two products may look alike, the old editor may have stayed so long that one product got what was meant for the
/// next, and a page may correct a price only later. So all are opened once more, and a slow page has the usual time to
/// show the right one.
void ProductDetails::check() {
    for (const ProductSettings& settings : std::as_const(made_))
        guard(settings.product_id, [this, &settings] {
            if (settings.product_id != open_product_) open_editor(settings.product_id);
            run_.attempt_quietly(u"The page does not show everything yet"_s, [this, &settings] {
                run_.wait_for(u"What was set"_s, [&] { return !is_anything(lost_settings(run_, settings)); });
            });
            ensure_settings(run_, settings);
        });
    if (made_.isEmpty()) return;
    run_.requirements.append([&run = run_, last = made_.last()] { require_prices(run, last); });
}

void ProductDetails::edit(const ProductSettings& product) {
    guard(product.product_id, [this, &product] { edit_unguarded(product); });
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

/// Nothing wrong goes online: a product without its artwork, or one to be published at a price nobody chose.
void require_sound_products(const RunContext& run) {
    if (!run.products_without_artwork.isEmpty())
        throw RunFailedError(u"Artwork is missing on: "_s + run.products_without_artwork.join(u", "_s));
    if (run.job.publishes() && !run.products_without_price.isEmpty())
        throw RunFailedError(u"Prices could not be set on: "_s + run.products_without_price.join(u", "_s));
}

}  // namespace

namespace steps {

void apply_product_details(RunContext& run) {
    run.log.emit_progress(90, u"Applying product details..."_s, {{"step", "product_details"}});
    ProductDetails details(run);
    for (const ProductSettings& product : run.job.template_data->products()) {
        if (!product.is_offered()) continue;
        if (run.ticked_markets.contains(product.product_id))
            details.edit(product);
        else
            run.log.note(u"%1 was not selected in the product dialog, so it is left out."_s.arg(product.product_id));
    }
    details.check();
    run.check_cancelled();
    require_sound_products(run);
}

}  // namespace steps
