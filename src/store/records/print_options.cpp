/*
 * Converts placement options between the JSON of a template and a struct. from_json() starts with
 * the defaults and overwrites them only where the JSON has a usable value, so wrong types do no
 * more than keep a default. to_json() writes the general options first, then adds those for the
 * back and for printing all around if the product supports them.
 */
#include "store/records/print_options.h"

#include "store/records/option_values.h"

#include <algorithm>

namespace {

// A missing key and null both keep the default. Without the test for null, is_truthy() would
// return false for it and switch off pattern_clip_edges, which is on by default.
void read(const Json& options, const char* key, bool& value) {
    if (const auto found = options.find(key); found != options.end() && !found->is_null())
        value = option_values::is_truthy(*found);
}

/// Reads a size in percent. Keeps the default if the option is 0, since nothing can be printed at that size.
void read_percent(const Json& options, const char* key, int& value) {
    // Missing and unconvertible values become 0 and so keep the default as well. Otherwise, 250
    // becomes 100 and -5 becomes 1.
    const int percent = option_values::whole_number(options.value(key, Json())).value_or(0);
    if (percent != 0) value = std::clamp(percent, 1, 100);
}

void read_gap(const Json& options, const char* key, double& value) {
    // The current value is the fallback, so an unreadable gap stays at 0.2, while a negative one
    // becomes 0.
    value = std::max(0.0, option_values::real_number(options.value(key, Json())).value_or(value));
}

}  // namespace

PrintOptions PrintOptions::from_json(const Json& options) {
    PrintOptions read_options;
    // value() throws if the JSON isn't an object, so the defaults are returned before it is
    // called.
    if (!options.is_object()) return read_options;
    read(options, "horizontal", read_options.horizontal);
    read(options, "vertical", read_options.vertical);
    read(options, "fill", read_options.fill);
    // 0 is a valid scale, unlike for the other percentages, so it can also be the fallback: 150
    // becomes 100, and -10 becomes 0.
    read_options.scale = std::clamp(option_values::whole_number(options.value("scale", Json())).value_or(0), 0, 100);
    read(options, "print_on_back", read_options.print_on_back);
    read(options, "use_back_image", read_options.use_back_image);
    read(options, "duplicate_design", read_options.duplicate_design);
    read(options, "dual_design", read_options.dual_design);
    read_percent(options, "duplicate_scale", read_options.duplicate_scale);
    read(options, "pattern_enabled", read_options.pattern_enabled);
    read_percent(options, "pattern_scale_percent", read_options.pattern_scale_percent);
    read_gap(options, "pattern_horizontal_gap", read_options.pattern_horizontal_gap);
    read_gap(options, "pattern_vertical_gap", read_options.pattern_vertical_gap);
    read(options, "pattern_clip_edges", read_options.pattern_clip_edges);
    return read_options;
}

Json PrintOptions::to_json(const CatalogProduct& product) const {
    // This key is written for every product, as false if there is no back to print on, whereas
    // use_back_image is left out then.
    Json options{{"print_on_back", product.prints_on_back() && print_on_back},
                 {"horizontal", horizontal},
                 {"vertical", vertical},
                 {"fill", fill},
                 {"scale", scale}};
    if (product.prints_on_back()) options["use_back_image"] = use_back_image;
    if (!product.prints_all_around()) return options;
    // If both flags are set, dual_design wins, so the result never asks for both at once.
    options["duplicate_design"] = duplicate_design && !dual_design;
    options["duplicate_scale"] = duplicate_scale;
    options["dual_design"] = dual_design;
    options["pattern_enabled"] = pattern_enabled;
    options["pattern_scale_percent"] = pattern_scale_percent;
    options["pattern_horizontal_gap"] = pattern_horizontal_gap;
    options["pattern_vertical_gap"] = pattern_vertical_gap;
    options["pattern_clip_edges"] = pattern_clip_edges;
    return options;
}
