#include "practice_switches.h"
#include "practice_json.h"

namespace {

/// Null without a mode: the marketplace behaves as usual.
template <typename Mode>
Json from_mode(const std::optional<Mode>& mode) {
    return mode ? Json(practice::name_of(*mode)) : Json();
}

/// The names of all modes, by the name of their enum.
Json all_modes() {
    Json modes = Json::object();
    const QMetaObject& all = practice::staticMetaObject;
    for (int i = 0; i < all.enumeratorCount(); ++i) {
        const QMetaEnum mode = all.enumerator(i);
        for (int value = 0; value < mode.keyCount(); ++value) modes[mode.name()][mode.key(value)] = mode.key(value);
    }
    return modes;
}

}  // namespace

Json settings_for_pages(const PracticeSwitches& switches) {
    Json odd_fields = Json::object();
    for (const auto& [field, oddity] : switches.odd_fields)
        odd_fields[field.toStdString()] = from_mode(std::optional(oddity));
    return {{"modes", all_modes()},
            {"element_delay", switches.element_delay.count()},
            {"creation_time", switches.creation_time.count()},
            {"remembered_email", switches.remembered_email.toStdString()},
            {"missing", practice_json::from_list(switches.missing)},
            {"alert", switches.alert.toStdString()},
            {"deaf_at_first", switches.deaf_at_first},
            {"closed_publishing", switches.closed_publishing.toStdString()},
            {"upload_time", switches.upload_time.count()},
            {"piece_method", from_mode(switches.piece_method)},
            {"piece_pause", switches.piece_pause.count()},
            {"ends_early", switches.ends_early},
            {"publishes_by_number", from_mode(switches.publishes_by_number)},
            {"required_field", from_mode(switches.required_field)},
            {"request_way", from_mode(switches.request_way)},
            {"notes_clicks", switches.notes_clicks},
            {"click_note_delay", switches.click_note_delay.count()},
            {"reports_errors", switches.reports_errors},
            {"hides_requests", switches.hides_requests},
            {"creation_requests", switches.creation_requests},
            {"side_request", from_mode(switches.side_request)},
            {"dialog_time", switches.dialog_time.count()},
            {"lazy_boxes", switches.lazy_boxes},
            {"box_mark", from_mode(std::optional(switches.box_mark))},
            {"editor_stays", switches.editor_stays.count()},
            {"price_delay", switches.price_delay.count()},
            {"own_prices", switches.own_prices.count()},
            {"formats_prices", switches.formats_prices},
            {"conversion", switches.conversion.count()},
            {"odd_fields", odd_fields},
            {"language", switches.page_language.toStdString()},
            {"keeps_address", switches.keeps_address},
            {"design_links", switches.design_links},
            {"saves_early", switches.saves_early},
            {"address_first", switches.address_first},
            {"check_time", switches.check_time.count()},
            {"one_address", switches.one_address},
            {"other_host", switches.other_host},
            {"note_pause", switches.note_pause.count()},
            {"redraws_boxes", switches.redraws_boxes},
            {"redraws_products", from_mode(switches.redraws_products)},
            {"added_product", switches.added_product.toStdString()},
            {"titles_by_file", switches.titles_by_file},
            {"hidden_twins", switches.hidden_twins},
            {"controls_texts", switches.controls_texts},
            {"keeps_front_artwork", switches.keeps_front_artwork},
            {"digits_only", switches.digits_only},
            {"first_upload", from_mode(switches.first_upload)},
            {"survey", switches.survey.toStdString()},
            {"polite_survey", switches.polite_survey},
            {"asks_for_cookies", switches.asks_for_cookies},
            {"new_picture_addresses", switches.new_picture_addresses},
            {"decoys", switches.decoys},
            {"leads_drafts_home", switches.leads_drafts_home},
            {"published_without_form", switches.published_without_form},
            {"products_delay", switches.products_delay.count()},
            {"deaf_time", switches.deaf_time.count()},
            {"reviews_designs", switches.reviews_designs},
            {"saves_only_changes", switches.saves_only_changes},
            {"saved_prices", from_mode(switches.saved_prices)},
            {"added_prices", from_mode(switches.added_prices)},
            {"late_boxes", practice_json::from_list(switches.late_boxes)}};
}
