#include "practice_switches.h"
#include "practice_json.h"

Json settings_for_pages(const PracticeSwitches& switches) {
    Json odd_fields = Json::object();
    for (const auto& [field, oddity] : switches.odd_fields) odd_fields[field.toStdString()] = oddity.toStdString();
    return {{"element_delay", switches.element_delay.count()},
            {"creation_time", switches.creation_time.count()},
            {"remembered_email", switches.remembered_email.toStdString()},
            {"missing", practice_json::from_list(switches.missing)},
            {"alert", switches.alert.toStdString()},
            {"deaf_at_first", switches.deaf_at_first},
            {"closed_publishing", switches.closed_publishing.toStdString()},
            {"upload_time", switches.upload_time.count()},
            {"creation_requests", switches.creation_requests},
            {"side_request", switches.side_request.toStdString()},
            {"dialog_time", switches.dialog_time.count()},
            {"box_mark", switches.box_mark.toStdString()},
            {"editor_stays", switches.editor_stays.count()},
            {"price_delay", switches.price_delay.count()},
            {"formats_prices", switches.formats_prices},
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
            {"redraws_products", switches.redraws_products.toStdString()},
            {"added_product", switches.added_product.toStdString()},
            {"hidden_twins", switches.hidden_twins},
            {"keeps_front_artwork", switches.keeps_front_artwork},
            {"digits_only", switches.digits_only},
            {"first_upload", switches.first_upload.toStdString()},
            {"survey", switches.survey.toStdString()},
            {"new_picture_addresses", switches.new_picture_addresses},
            {"decoys", switches.decoys},
            {"leads_drafts_home", switches.leads_drafts_home},
            {"published_without_form", switches.published_without_form}};
}
