#include "automation/steps/product_details.h"

#include "automation/design/price_text.h"
#include "automation/design/product_market.h"
#include "automation/run/plain_reason.h"
#include "automation/run/run_context.h"
#include "automation/steps/print_check.h"
#include "automation/steps/product_editor.h"
#include "automation/steps/product_selection.h"
#include "automation/steps/settings_check.h"
#include "automation/steps/shown_editor.h"
#include "catalog/product_data.h"
#include "foundation/console.h"
#include "webdriver/error.h"

using namespace Qt::StringLiterals;

namespace {

using Clock = std::chrono::steady_clock;

constexpr int SECONDS_TO_SHOW_AGAIN = 2;  ///< what a page has shown before

bool keeps_colors(const RunContext& run, const QString& product_id) {
    return run.plan.colors(product_id) == DesignPlan::Step::Keep;
}

bool keeps_price(const RunContext& run, const QString& product_id, const QString& market) {
    return run.plan.price(product_id, market) == DesignPlan::Step::Keep;
}

/// What the template says of a product where it is ticked.
ProductSettings ticked_settings(const ProductSettings& product, const QStringList& ticked_markets) {
    ProductSettings settings = product;
    settings.markets = ticked_markets;
    settings.prices = {};
    for (const auto& [market, price] : product.prices)
        if (product.markets.contains(market) && ticked_markets.contains(market)) settings.prices.set(market, price);
    return settings;
}

/// The same without what an edit keeps.
ProductSettings settings_to_make(const RunContext& run, const ProductSettings& product,
                                 const QStringList& ticked_markets) {
    ProductSettings settings = ticked_settings(product, ticked_markets);
    if (keeps_colors(run, settings.product_id)) settings.colors.reset();
    for (const QString& market : settings.prices.keys())
        if (keeps_price(run, settings.product_id, market)) settings.prices.remove(market);
    return settings;
}

void tell_what_is_kept(const RunContext& run, const ProductSettings& product) {
    if (!run.job.is_edit_mode()) return;
    if (product.colors && keeps_colors(run, product.product_id))
        console::print(
            u"    - [Skip] Colors syncing skipped for %1 (using saved configuration)."_s.arg(product.product_id));
    if (std::ranges::any_of(product.markets,
                            [&](const QString& market) { return keeps_price(run, product.product_id, market); }))
        console::print(u"    - [Skip] Pricing skipped for %1 (using saved configuration)."_s.arg(product.product_id));
}

/// The template's products, one after the other in their editors.
class ProductDetails {
public:
    explicit ProductDetails(RunContext& run, EnteredProducts entered = {}) : run_(run), entered_(std::move(entered)) {}

    void edit(const ProductSettings& product, const QStringList& ticked_markets);
    void check(bool are_drawn_anew, int seconds_to_show = 0);
    const EnteredProducts& entered() const { return entered_; }
    const OrderedMap<OrderedMap<QString>>& added_markets() const { return added_markets_; }

private:
    void guard(const QString& product_id, const std::function<void()>& action);
    void make(const ProductSettings& product, ProductSettings wanted, EnteredProduct& entered);
    void correct_prices(const ProductSettings& wanted, Clock::time_point whole_since, bool is_its_own);
    bool open_editor(const QString& product_id);
    void look_for_added_markets(const ProductSettings& settings);

    RunContext& run_;
    EnteredProducts entered_;
    OrderedMap<OrderedMap<QString>> added_markets_;  ///< by product: they have this price, and nobody has ticked them
    bool may_be_mixed_up_ = false;                   ///< one product may have got what was meant for the next
};

void ProductDetails::edit(const ProductSettings& product, const QStringList& ticked_markets) {
    const ProductSettings wanted = settings_to_make(run_, product, ticked_markets);
    EnteredProduct entered;
    entered.settings.product_id = product.product_id;
    entered.settings.markets = ticked_markets;
    entered.settings.print_options = product.print_options;
    // Until it is seen to have them:
    entered.lacks_prices = !wanted.prices.empty();
    entered.lacks_colors = wanted.colors && !wanted.colors->isEmpty();
    entered_.products.append(entered);
    guard(product.product_id, [&] { make(product, wanted, entered_.products.last()); });
}

void ProductDetails::make(const ProductSettings& product, ProductSettings wanted, EnteredProduct& entered) {
    if (!ProductData::SELECTORS().contains(product.product_id))
        return run_.log.warn(u"The program does not know the page's fields for %1."_s.arg(product.product_id));
    const bool is_its_own = open_editor(product.product_id);
    const steps::EditorContent before = steps::wait_for_editor(run_, ticked_settings(product, wanted.markets));
    const Clock::time_point whole_since = Clock::now();
    steps::note_editor_before(run_, product.product_id, before);
    if (wanted.background_color && !steps::handle_background_color(run_, wanted)) wanted.background_color.reset();
    tell_what_is_kept(run_, product);
    steps::make_boxes(run_, wanted);
    if (run_.job.is_edit_mode())
        correct_prices(wanted, whole_since, is_its_own);
    else
        steps::handle_prices(run_, wanted);
    entered.artwork = steps::handle_print_options(run_, product);
    steps::note_leftover_print(run_, product);
    // It may have been the editor of the product before, and the right one comes only now, part by part.
    const bool was_whole = steps::has_parts_for(wanted, before);
    steps::ensure_settings(
        run_, wanted, was_whole ? steps::wait_for_editor(run_, wanted) : steps::read_editor(run_, product.product_id),
        entered);
    look_for_added_markets(entered.settings);
    const ProductSettings lost = steps::lost_settings(run_, ticked_settings(product, wanted.markets));
    entered.has_template_prices = lost.prices.empty();
    entered.has_template_colors = !lost.colors;
}

/// Types only wrong prices: a page may work out others by each that is typed.
void ProductDetails::correct_prices(const ProductSettings& wanted, Clock::time_point whole_since, bool is_its_own) {
    run_.wait_out(whole_since + steps::TIME_TO_KNOW_PRICES - Clock::now());
    const steps::EditorContent shown = steps::read_editor(run_, wanted.product_id);
    if (is_its_own) steps::note_prices_before(run_, wanted.product_id, shown.prices);
    steps::handle_prices(run_, steps::without_right_prices(wanted, shown));
}

/// Gives whether it is surely the product's own.
bool ProductDetails::open_editor(const QString& product_id) {
    entered_.open_editor.clear();
    const bool is_its_own = steps::open_editor(run_, product_id);
    may_be_mixed_up_ |= !is_its_own;
    entered_.open_editor = product_id;
    return is_its_own;
}

/// A product has a price for each of its markets. Where nobody has set any, the fields may still be on their way.
void ProductDetails::look_for_added_markets(const ProductSettings& settings) {
    constexpr int SECONDS_TO_SHOW = 2;
    const QString& id = settings.product_id;
    const QStringList expected = settings.markets + added_markets_.value(id).keys();
    OrderedMap<QString> shown;
    run_.attempt_quietly(u"Not all prices are to be seen"_s, [&] {
        const auto shows_all = [&] {
            shown = steps::read_editor(run_, id).prices;
            return std::ranges::all_of(expected, [&](const auto& market) { return shown.contains(market); });
        };
        run_.wait_for(u"The prices of "_s + ProductData::title(id), shows_all, SECONDS_TO_SHOW);
    });
    for (const QString& market : settings.markets) shown.remove(market);
    added_markets_.remove(id);
    if (!shown.empty()) added_markets_.set(id, shown);
}

/// Two products may look alike, the old editor may have stayed so long that one product got what was meant for the
/// next, and a page may correct a price only later. So all are opened once more, and a slow page has the usual time to
/// show the right one.
void ProductDetails::check(bool are_drawn_anew, int seconds_to_show) {
    if (are_drawn_anew) entered_.open_editor.clear();
    for (EnteredProduct& entered : entered_.products) {
        const ProductSettings settings = entered.settings;
        const bool has_settings = !entered.lacks_prices && steps::is_anything(settings);
        const bool has_print = settings.print_options != PrintOptions();
        const bool has_background = (are_drawn_anew || may_be_mixed_up_) && settings.background_color;
        entered.lacks_print = are_drawn_anew && has_print;  // until it is seen to have it
        if (!has_settings && !has_background && !entered.lacks_print && !added_markets_.contains(settings.product_id))
            continue;
        guard(settings.product_id, [&] {
            const bool was_open = settings.product_id == entered_.open_editor;
            if (!was_open) open_editor(settings.product_id);
            look_for_added_markets(settings);
            if (entered.lacks_print) steps::ensure_print(run_, entered);  // it comes before the prices
            if (has_background && !steps::ensure_background_color(run_, settings)) entered.lacks_print = true;
            if (!has_settings) return;
            run_.attempt_quietly(u"The page does not show everything yet"_s, [&] {
                run_.wait_for(
                    u"What was set"_s, [&] { return !steps::is_anything(steps::lost_settings(run_, settings)); },
                    was_open && !may_be_mixed_up_ ? SECONDS_TO_SHOW_AGAIN : seconds_to_show);
            });
            steps::ensure_settings(run_, settings, steps::read_editor(run_, settings.product_id), entered);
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
        run_.log.warn(u"%1 could not be fully edited: %2"_s.arg(ProductData::title(product_id), reason),
                      u"Product could not be fully edited"_s,
                      {{"product", json::from_text(product_id)}, {"error", json::from_text(reason)}});
    }
}

QString products_that(const EnteredProducts& entered, bool (*lack)(const EnteredProduct&)) {
    QStringList ids;
    for (const EnteredProduct& product : entered.products)
        if (lack(product)) ids.append(product.settings.product_id);
    return ProductData::titles(ids);
}

/// One line for each reason, with all of its products.
QString missing_artwork(const EnteredProducts& entered) {
    OrderedMap<QStringList> products;
    for (const EnteredProduct& product : entered.products) {
        const QString& reason = product.artwork.missing_reason;
        if (product.artwork.is_missing)
            products.set(reason, products.value(reason) + QStringList{product.settings.product_id});
    }
    QStringList lines;
    for (const auto& [reason, ids] : products)
        lines.append(u"Artwork is missing on: %1. %2"_s.arg(ProductData::titles(ids), reason));
    return lines.join(u'\n');
}

/// Nothing wrong goes online: a product without its artwork, or one to be published at a price or in colours that
/// nobody chose.
void require_sound_products(const RunContext& run, const EnteredProducts& entered) {
    if (const QString problem = missing_artwork(entered); !problem.isEmpty()) throw RunFailedError(problem);
    const QString unpriced = products_that(entered, [](const auto& product) { return product.lacks_prices; });
    if (run.job.publishes() && !unpriced.isEmpty()) throw RunFailedError(u"Prices could not be set on: "_s + unpriced);
    const QString uncolored = products_that(entered, [](const auto& product) { return product.lacks_colors; });
    if (run.job.publishes() && !uncolored.isEmpty())
        throw RunFailedError(u"None of the template's colors could be chosen on: "_s + uncolored);
    const QString unprinted = products_that(entered, [](const auto& product) { return product.lacks_print; });
    if (run.job.publishes() && !unprinted.isEmpty())
        throw RunFailedError(u"The marketplace did not keep the print of: "_s + unprinted);
}

EnteredProducts finish(RunContext& run, const ProductDetails& details) {
    run.check_cancelled();
    require_sound_products(run, details.entered());
    for (const auto& [id, prices] : details.added_markets()) run.plan.see_prices(id, prices);
    EnteredProducts entered = details.entered();
    entered.edit_buttons = steps::edit_buttons(run);
    return entered;
}

void require_no_added_markets(const RunContext& run, const OrderedMap<OrderedMap<QString>>& added) {
    if (!run.job.publishes() || added.empty()) return;
    QStringList products;
    for (const auto& [id, prices] : added)
        products.append(ProductData::title(id) + u": "_s + prices.keys().join(u", "_s));
    throw RunFailedError(u"The marketplace adds countries that the template doesn't have: "_s + products.join(u"; "_s));
}

void require_no_added_products(RunContext& run, const EnteredProducts& entered) {
    QStringList others = steps::edit_buttons(run).keys();
    others.removeIf([&entered](const QString& product) { return entered.edit_buttons.contains(product); });
    if (!others.isEmpty())
        throw RunFailedError(u"The marketplace adds products that the template doesn't have: "_s +
                             ProductData::titles(others));
}

/// Nobody knows what products hold that the page has drawn since.
bool are_drawn_anew(RunContext& run, const OrderedMap<webdriver::Element>& edit_buttons) {
    QList<webdriver::Argument> buttons;
    for (const auto& [id, button] : edit_buttons) buttons.append(button);
    try {
        run.browser().read_with_script(u"return null;"_s, buttons);
        return false;
    } catch (const webdriver::WebDriverError& error) {
        if (!run.is_not_yet(error)) throw;
        return true;
    }
}

/// The confirmation of publishing covers the page by now, so the product can only be read.
void require_product_again(RunContext& run, const EnteredProduct& product) {
    constexpr int SECONDS_TO_SHOW = 3;
    ProductSettings prices = product.settings;
    if (prices.prices.empty() && prices.print_options == PrintOptions()) return;
    prices.fit_types.reset();
    prices.colors.reset();
    const QString title = ProductData::title(prices.product_id);
    const bool are_there = run.attempt_quietly(u"The page shows other prices"_s, [&] {
        steps::open_covered_editor(run, prices.product_id);
        run.wait_for(
            u"The prices of "_s + title, [&] { return !steps::is_anything(steps::lost_settings(run, prices)); },
            SECONDS_TO_SHOW);
    });
    if (!are_there) throw RunFailedError(u"The marketplace has changed the prices of %1."_s.arg(title));
    if (!steps::keeps_covered_print(run, product))
        throw RunFailedError(u"The marketplace has changed the print of %1."_s.arg(title));
}

/// Markets for which the editor that is open shows another price by now.
QStringList changed_prices(RunContext& run, const EnteredProducts& entered) {
    if (entered.open_editor.isEmpty()) return {};
    const OrderedMap<QString> shown = steps::read_editor(run, entered.open_editor).prices;
    QStringList changed;
    for (const EnteredProduct& product : entered.products) {
        if (product.settings.product_id != entered.open_editor) continue;
        for (const auto& [market, price] : product.settings.prices)
            if (shown.contains(market) && !shows_price(shown.value(market), price)) changed.append(market);
    }
    return changed;
}

void require_prices_in_open_editor(RunContext& run, const EnteredProducts& entered) {
    if (const QStringList changed = changed_prices(run, entered); !changed.isEmpty())
        throw RunFailedError(u"The marketplace has changed the price for %1 of %2."_s.arg(
            changed.first(), ProductData::title(entered.open_editor)));
}

}  // namespace

namespace steps {

EnteredProducts apply_product_details(RunContext& run, DialogSelection selection) {
    run.log.emit_progress(90, u"Applying product details..."_s, {{"step", "product_details"}});
    ProductDetails details(run);
    const OrderedMap<QStringList> ticked_markets = markets_by_product(selection.ticked());
    const OrderedMap<webdriver::Element> buttons = edit_buttons(run);
    for (const ProductSettings& product : run.job.template_data->products()) {
        if (!product.is_offered()) continue;
        if (const auto markets = ticked_markets.find(product.product_id))
            details.edit(product, *markets);
        else
            run.log.note(u"%1 was not selected in the product dialog, so it is left out."_s.arg(product.product_id));
    }
    details.check(are_drawn_anew(run, buttons));
    const bool may_be_taken_out = run.plan.gets_exactly_this() && selection.marks_tell();
    if (may_be_taken_out && !details.added_markets().empty() && take_out_markets(run, selection)) {
        details.check(true, SECONDS_TO_SHOW_AGAIN);
        require_no_added_markets(run, details.added_markets());
    }
    return finish(run, details);
}

void ensure_products(RunContext& run, EnteredProducts& entered) {
    const bool are_new = are_drawn_anew(run, entered.edit_buttons);
    // Prices that follow another one may take the page some seconds.
    if (!are_new && changed_prices(run, entered).isEmpty()) return;
    ProductDetails details(run, entered);
    details.check(are_new, SECONDS_TO_SHOW_AGAIN);
    entered = finish(run, details);
}

void require_products(RunContext& run, const EnteredProducts& entered) {
    if (!run.job.publishes() || entered.products.isEmpty()) return;
    if (run.plan.gets_exactly_this()) require_no_added_products(run, entered);
    if (!are_drawn_anew(run, entered.edit_buttons)) return require_prices_in_open_editor(run, entered);
    for (const EnteredProduct& product : entered.products) require_product_again(run, product);
}

}  // namespace steps
