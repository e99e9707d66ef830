#include "automation/steps/product_details.h"

#include "automation/run_context.h"
#include "catalog/product_data.h"
#include "foundation/console.h"

using namespace Qt::StringLiterals;
using webdriver::Locator;

namespace {

void open_editor(RunContext& run, const ProductSettings& product) {
    const QString button = ProductData::SELECTORS().value(product.product_id).edit_button;
    const bool accessory = ProductData::ACCESSORY_PRODUCTS().contains(product.product_id);
    run.click(Locator::css(button), u"The edit button of "_s + product.product_id);
    run.wait_visible(Locator::css(accessory ? u"price-editor"_s : u"dimension-editor"_s),
                     u"The editor of "_s + product.product_id);
}

void edit_product(RunContext& run, const ProductSettings& product) {
    const bool edits = run.job.is_edit_mode();
    const bool keeps_prices = edits && run.job.settings.skip_pricing_on_edit;
    if (!keeps_prices && !product.prices.empty() && run.chosen_products.contains(product.product_id))
        run.products_without_price.append(product.product_id);
    open_editor(run, product);
    if (product.background_color) steps::handle_background_color(run, product);
    if (product.fit_types) steps::handle_fit_types(run, product);
    if (product.colors) {
        if (edits && run.job.settings.skip_colors_on_edit)
            console::print(
                u"    - [Skip] Colors syncing skipped for %1 (using saved configuration)."_s.arg(product.product_id));
        else
            steps::handle_colors(run, product);
    }
    if (keeps_prices)
        console::print(u"    - [Skip] Pricing skipped for %1 (using saved configuration)."_s.arg(product.product_id));
    else if (steps::handle_prices(run, product))
        run.products_without_price.removeOne(product.product_id);
    steps::handle_print_options(run, product);
}

void edit_guarded(RunContext& run, const ProductSettings& product) {
    try {
        edit_product(run, product);
    } catch (const std::exception& error) {
        run.notice(error);
        const QString text = QString::fromUtf8(error.what());
        console::print(u"  - WARNING: Could not fully edit %1. Error: %2"_s.arg(product.product_id, text));
        if (!run.is_cancelled())
            run.log.log(u"WARNING"_s, u"Product could not be fully edited"_s,
                        {{"product", json::from_text(product.product_id)}, {"error", json::from_text(text)}});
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

void apply_product_details(RunContext& run, const QSet<QString>& found_products) {
    run.log.emit_progress(90, u"Applying product details..."_s, {{"step", "product_details"}});
    for (const ProductSettings& product : run.job.template_data->products()) {
        if (!product.is_offered()) continue;
        if (!found_products.contains(product.product_id))
            console::print(
                u" - INFO: Product '%1' was not found in 'Select Products' window, skipping edit instantly."_s.arg(
                    product.product_id));
        else if (!ProductData::SELECTORS().contains(product.product_id))
            run.log.report(u"\n- WARNING: No selectors found for %1, skipping edit."_s.arg(product.product_id));
        else
            edit_guarded(run, product);
    }
    run.check_cancelled();
    require_sound_products(run);
}

}  // namespace steps
