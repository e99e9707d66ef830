#pragma once

#include "store/templates/editable_template.h"

/// A template as the Templates page stores it where somebody has chosen just this there: {"name": "Shirts", "products":
/// {"STANDARD_TSHIRT": {"markets": ["US"]}}}. All else is as the page begins with it, but offered nowhere.
inline TemplateRecord made_on_page(const Json& choices) {
    const UserPrices catalogue{QString()};
    TemplateEditing page(catalogue);
    page.set_all_markets(false);
    Json record = page.record().json();
    record.merge_patch(choices);
    page.open(TemplateRecord(record));
    return page.record();
}
