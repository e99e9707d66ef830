#pragma once

#include "store/templates/editable_template.h"

/// Returns a template as the Templates page would store it. `choices` contains the user's choices, such as {"name":
/// "Shirts", "products": {"STANDARD_TSHIRT": {"markets": ["US"]}}}. Only markets in `choices` are selected. All other
/// settings have their defaults.
inline TemplateRecord template_from_choices(const Json& choices) {
    const UserPrices prices{QString()};
    EditableTemplate page(prices);
    page.set_all_markets(false);
    Json record = page.record().json();
    record.merge_patch(choices);
    page.open(TemplateRecord(record));
    return page.record();
}
