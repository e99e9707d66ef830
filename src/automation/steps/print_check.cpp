#include "automation/steps/print_check.h"

#include "automation/design/listing_differences.h"
#include "automation/run/run_context.h"
#include "automation/steps/product_details.h"
#include "automation/steps/product_editor.h"
#include "automation/steps/shown_editor.h"
#include "catalog/product_data.h"

#include <functional>

using namespace Qt::StringLiterals;

namespace {

/// Returns a listing that contains only the product's print, to compare it with the page.
EnteredListing print_of(const EnteredProduct& entered) {
    EnteredListing print;
    EnteredProduct product;
    product.settings.product_id = entered.settings.product_id;
    product.artwork = entered.artwork;
    print.products.products.append(product);
    return print;
}

/// Returns whether the page shows the print as it was entered. If the run has put artwork on the back, calls
/// `show_back` and checks the back last. The back then stays visible, so that place_artwork() can adjust its artwork.
/// Waits at most `seconds` for each side; 0 means the default timeout.
bool shows_print(RunContext& run, const EnteredProduct& entered, const std::function<void()>& show_back, int seconds) {
    const QString& id = entered.settings.product_id;
    const EnteredListing print = print_of(entered);
    const bool is_on_back = entered.artwork.is_on_back.value_or(false);
    ShownEditor shown;
    const auto matches = [&] {
        return compare(print, {.editors = {{id, shown}}}, run.job.is_edit_mode()).differences.isEmpty();
    };
    return run.attempt_quietly(u"The page does not show the print"_s, [&] {
        const auto front_matches = [&] {
            shown = steps::describe(steps::read_editor(run, id), entered);
            return matches();
        };
        run.wait_for(u"The print on the front"_s, front_matches, seconds);
        if (!is_on_back) return;
        show_back();
        const auto back_matches = [&] {
            steps::add_back(shown, steps::read_editor(run, id), entered);
            return matches();
        };
        run.wait_for(u"The print on the back"_s, back_matches, seconds);
    });
}

/// Returns whether the run may have replaced existing artwork. The page can't reliably confirm that, since it may still
/// show the old artwork.
bool may_have_replaced_artwork(const RunContext& run, const EnteredArtwork& artwork) {
    return artwork.is_on_front == true || (artwork.is_on_back == true && run.job.is_edit_mode());
}

/// Returns whether the open editor can show that the placement was lost, or there is none to lose. Of all placement
/// options, only a custom scale can be read from the page, and only in percent: the placement buttons don't show their
/// state.
bool is_placement_readable(RunContext& run, const EnteredProduct& entered) {
    constexpr int WHOLE = 100;
    const PrintOptions& placement = entered.artwork.placement;
    if (placement == PrintOptions()) return true;
    return placement.scale > 0 && placement.scale != WHOLE && !placement.fill &&
           steps::read_editor(run, entered.settings.product_id).scale;
}

}  // namespace

namespace steps {

void ensure_print(RunContext& run, EnteredProduct& entered) {
    constexpr int PRINT_TIMEOUT = 2;
    const ProductSettings& settings = entered.settings;
    const EnteredArtwork& artwork = entered.artwork;
    bool may_show_back = false;
    const auto show_back = [&] {
        may_show_back = true;
        steps::show_back(run, settings.product_id);
    };
    const bool is_kept = !artwork.is_missing && artwork.is_confirmed() && !may_have_replaced_artwork(run, artwork) &&
                         shows_print(run, entered, show_back, PRINT_TIMEOUT);
    if (is_kept && is_placement_readable(run, entered)) return;
    run.log.print_info(u"The print of %1 will be applied again because the page has reloaded the product."_s.arg(
        ProductData::title(settings.product_id)));
    if (is_kept) {
        entered.artwork.placement = place_artwork(run, settings);
        return;
    }
    // Opening the editor again shows the front, whose artwork may have appeared only after the check.
    if (may_show_back) open_editor(run, settings.product_id);
    entered.artwork = handle_print_options(run, settings, artwork.before_upload);
}

bool keeps_print_behind_dialog(RunContext& run, const EnteredProduct& entered) {
    if (entered.settings.print_options == PrintOptions() || !entered.artwork.is_confirmed()) return true;
    bool is_readable = true;
    const auto show_back = [&] {
        is_readable = false;
        show_back_behind_dialog(run, entered.settings.product_id);
        is_readable = true;
    };
    return shows_print(run, entered, show_back, 0) || !is_readable;
}

}  // namespace steps
