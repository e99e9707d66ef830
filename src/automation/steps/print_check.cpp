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

constexpr int PRINT_TIMEOUT = 2;  // seconds

/// The print alone, as a listing of its own.
EnteredListing print_of(const EnteredProduct& entered) {
    EnteredListing print;
    EnteredProduct product;
    product.settings.product_id = entered.settings.product_id;
    product.artwork = entered.artwork;
    print.products.products.append(product);
    return print;
}

/// Reads both sides when both matter. The editor is left with the side that carries the artwork.
bool shows_print(RunContext& run, const EnteredProduct& entered, const std::function<void()>& show_back) {
    const QString& id = entered.settings.product_id;
    const EnteredListing print = print_of(entered);
    const bool is_on_back = entered.artwork.is_on_back.value_or(false);
    ShownEditor shown;
    const auto is_right = [&] {
        return compare(print, {.editors = {{id, shown}}}, run.job.is_edit_mode()).differences.isEmpty();
    };
    return run.attempt_quietly(u"The page does not show the print"_s, [&] {
        const auto look_at_front = [&] {
            shown = steps::describe(steps::read_editor(run, id));
            if (is_on_back) shown.scale.reset();
            return is_right();
        };
        run.wait_for(u"The print on the front"_s, look_at_front, PRINT_TIMEOUT);
        if (!is_on_back) return;
        show_back();
        const auto look_at_back = [&] {
            const steps::EditorContent back = steps::read_editor(run, id);
            shown.has_back = back.has_artwork;
            shown.scale = back.scale;
            return is_right();
        };
        run.wait_for(u"The print on the back"_s, look_at_back, PRINT_TIMEOUT);
    });
}

/// One picture cannot be told from another: it may be the one that was there before.
bool has_replaced_picture(const RunContext& run, const EnteredArtwork& artwork) {
    return artwork.is_on_front == true || (artwork.is_on_back == true && run.job.is_edit_mode());
}

/// Buttons that place the artwork don't tell whether it stands so. A scale of its own does.
bool tells_placement(const PrintOptions& placement) {
    constexpr int WHOLE = 100;
    return placement == PrintOptions() || (placement.scale > 0 && placement.scale != WHOLE && !placement.fill);
}

}  // namespace

namespace steps {

void ensure_print(RunContext& run, EnteredProduct& entered) {
    const ProductSettings& settings = entered.settings;
    const bool is_kept = !has_replaced_picture(run, entered.artwork) &&
                         shows_print(run, entered, [&] { show_back(run, settings.product_id); });
    entered.lacks_print = false;
    if (is_kept && tells_placement(entered.artwork.placement)) return;
    run.log.note(u"The print of %1 is made again: the page has drawn the product anew."_s.arg(
        ProductData::title(settings.product_id)));
    const PrintOptions before = entered.artwork.placement;
    if (is_kept)
        entered.artwork.placement = place_artwork(run, settings);
    else
        entered.artwork = handle_print_options(run, settings);
    entered.lacks_print = entered.artwork.placement != before;
}

bool keeps_covered_print(RunContext& run, const EnteredProduct& entered) {
    return entered.settings.print_options == PrintOptions() ||
           shows_print(run, entered, [&] { show_covered_back(run, entered.settings.product_id); });
}

}  // namespace steps
