/*
 * Turns the switches into the JSON object from which the pages' scripts take their behavior. Each
 * value is reduced to something that JavaScript can use directly: durations become numbers of
 * milliseconds, strings are converted to UTF-8, and modes become their names. The object also
 * carries a table of all mode names, built from Qt's reflection data, so the enums need no second
 * list here. A switch has an effect on the scripts through this object only if it has an entry in
 * `settings_for_pages()`.
 */
#include "practice_switches.h"
#include "practice_json.h"

namespace {

/// Returns the mode's name, or null for the default behavior.
template <typename Mode>
Json from_mode(const std::optional<Mode>& mode) {
    // An unset mode still gets an entry, with the value null, so scripts can tell the default from
    // every named mode by a simple null check. For example, a `saved_price_lock` without a value
    // gives null, and one with `PriceLock::ReadOnly` gives that mode's name.
    return mode ? Json(practice::name_of(*mode)) : Json();
}

/// Returns the names of all modes, grouped by enum.
Json all_modes() {
    Json modes = Json::object();
    // The meta-object of a namespace lists only the enums that are registered with `Q_ENUM_NS`. An
    // enum without that registration can't appear in the table.
    const QMetaObject& enums = practice::staticMetaObject;
    for (int i = 0; i < enums.enumeratorCount(); ++i) {
        const QMetaEnum mode = enums.enumerator(i);
        // `value` is an index into the enum's keys, not the number behind an enumerator, so the
        // loop also works for enums whose numbers have gaps. Each key is mapped to its own name: a
        // registered enum `PriceLock` with the key `ReadOnly` gives
        // `modes["PriceLock"]["ReadOnly"] = "ReadOnly"`. Scripts can thus refer to modes by enum
        // and key instead of repeating string literals.
        for (int value = 0; value < mode.keyCount(); ++value) modes[mode.name()][mode.key(value)] = mode.key(value);
    }
    return modes;
}

}  // namespace

Json settings_for_pages(const PracticeSwitches& switches) {
    // Starts as an empty object because a default `Json` is null. Without odd fields, scripts get
    // `{}` and can still look up names in it.
    Json odd_fields = Json::object();
    // The keys are field names such as "de title". Fields that behave normally have no entry.
    for (const auto& [field, oddity] : switches.odd_fields) odd_fields[field.toStdString()] = practice::name_of(oddity);
    // Each inner pair is a key and its value. The scripts look up these keys, so renaming one here
    // requires the same change there. Most keys equal the member's name, but
    // `price_conversion_delay` is sent as "conversion_delay" and `page_language` as "language".
    // All durations are declared in milliseconds, so `count()` needs no conversion: a
    // `products_delay` of 1h is sent as 3600000. `box_mark` isn't optional and therefore always
    // has a name. Switches such as `save_status` and `load_delay` are left out because they
    // describe what the server does.
    return {{"modes", all_modes()},
            {"element_delay", switches.element_delay.count()},
            {"creation_time", switches.creation_time.count()},
            {"remembered_email", switches.remembered_email.toStdString()},
            {"asks_for_characters", switches.asks_for_characters},
            {"missing", practice_json::from_list(switches.missing)},
            {"alert", switches.alert.toStdString()},
            {"ignores_first_file", switches.ignores_first_file},
            {"publishing_error", switches.publishing_error.toStdString()},
            {"upload_delay", switches.upload_delay.count()},
            {"piece_method", from_mode(switches.piece_method)},
            {"piece_pause", switches.piece_pause.count()},
            {"confirms_early", switches.confirms_early},
            {"publishes_by_id", from_mode(switches.publishes_by_id)},
            {"save_fault", from_mode(switches.save_fault)},
            {"required_field", from_mode(switches.required_field)},
            {"fetch_variant", from_mode(switches.fetch_variant)},
            {"sends_click_beacons", switches.sends_click_beacons},
            {"click_report_delay", switches.click_report_delay.count()},
            {"reports_errors", switches.reports_errors},
            {"hides_requests", switches.hides_requests},
            {"creation_requests", switches.creation_requests},
            {"analytics_outcome", from_mode(switches.analytics_outcome)},
            {"dialog_time", switches.dialog_time.count()},
            {"lazy_boxes", switches.lazy_boxes},
            {"boxes_for_all_markets", switches.boxes_for_all_markets},
            {"box_mark", practice::name_of(switches.box_mark)},
            {"editor_close_delay", switches.editor_close_delay.count()},
            {"price_delay", switches.price_delay.count()},
            {"default_prices_time", switches.default_prices_time.count()},
            {"default_print_time", switches.default_print_time.count()},
            {"texts_delay", switches.texts_delay.count()},
            {"formats_prices", switches.formats_prices},
            {"artwork_fault", from_mode(switches.artwork_fault)},
            {"product_artwork_fault", from_mode(switches.product_artwork_fault)},
            {"artwork_delay", switches.artwork_delay.count()},
            {"artwork_message_time", switches.artwork_message_time.count()},
            {"conversion_delay", switches.price_conversion_delay.count()},
            {"odd_fields", odd_fields},
            {"language", switches.page_language.toStdString()},
            {"starts_with_closed_sections", switches.starts_with_closed_sections},
            {"opens_one_section", switches.opens_one_section},
            {"keeps_closed_sections", switches.keeps_closed_sections},
            {"keeps_address", switches.keeps_address},
            {"design_links", switches.design_links},
            {"autosaves", switches.autosaves},
            {"address_first", switches.address_first},
            {"validation_time", switches.validation_time.count()},
            {"uses_single_url", switches.uses_single_url},
            {"other_host", switches.other_host},
            {"analytics_interval", switches.analytics_interval.count()},
            {"min_scale", switches.min_scale},
            {"scales_by_factor", switches.scales_by_factor},
            {"redraws_boxes", switches.redraws_boxes},
            {"redraws_products", from_mode(switches.redraws_products)},
            {"added_product", switches.added_product.toStdString()},
            {"resets_confirmed_products", switches.resets_confirmed_products},
            {"resets_color_picker", switches.resets_color_picker},
            {"suggests_title", switches.suggests_title},
            {"hidden_duplicates", switches.hidden_duplicates},
            {"controls_texts", switches.controls_texts},
            {"keeps_front_artwork", switches.keeps_front_artwork},
            {"keeps_delete_buttons", switches.keeps_delete_buttons},
            {"removes_used_fields", switches.removes_used_fields},
            {"digits_only", switches.digits_only},
            {"first_upload", from_mode(switches.first_upload)},
            {"survey_target", switches.survey_target.toStdString()},
            {"polite_survey", switches.polite_survey},
            {"shows_cookie_prompt", switches.shows_cookie_prompt},
            {"new_picture_addresses", switches.new_picture_addresses},
            {"decoys", switches.decoys},
            {"returns_home_after_draft", switches.returns_home_after_draft},
            {"published_without_form", switches.published_without_form},
            {"products_delay", switches.products_delay.count()},
            {"ignores_clicks_for", switches.ignores_clicks_for.count()},
            {"reviews_designs", switches.reviews_designs},
            {"saves_only_changes", switches.saves_only_changes},
            {"saved_price_lock", from_mode(switches.saved_price_lock)},
            {"added_price_lock", from_mode(switches.added_price_lock)},
            {"late_boxes", practice_json::from_list(switches.late_boxes)}};
}
