#pragma once

#include "foundation/json.h"
#include "foundation/ordered_map.h"
#include "store/records/fingerprint.h"
#include "store/records/template_record.h"
#include "webdriver/element.h"

#include <QList>
#include <QString>

#include <optional>

/// What a run has done with the artwork of one product.
struct EnteredArtwork {
    std::optional<bool> is_on_front{};  ///< none: as the marketplace has it
    std::optional<bool> is_on_back{};
    PrintOptions placement{};  ///< only the scale, the centring and the filling that were set
    bool is_missing = false;   ///< the product did not get the artwork that it was to get
    QString missing_reason{};  ///< why it is missing, as the user reads it
};

/// What a run has set on one product, as the page has taken it.
struct EnteredProduct {
    ProductSettings settings{};  ///< the template's, without what the run left alone and what the page did not take
    EnteredArtwork artwork{};
    bool lacks_prices = false;  ///< it does not show all of the template's
    bool lacks_colors = false;  ///< it has none of the template's
    bool lacks_print = false;   ///< which was lost and could not be made again

    // It was seen with them, even where "Skip Fields" has left them alone.
    bool has_template_prices = false;
    bool has_template_colors = false;
};

struct EnteredProducts {
    QList<EnteredProduct> products;
    QString open_editor;                          ///< the product whose editor stayed open
    OrderedMap<webdriver::Element> edit_buttons;  ///< of all products on the page, when these were seen to be right
};

/// By language code: what the page's fields held then, by their names.
using EnteredTexts = OrderedMap<Json>;

/// All that a run has entered into a design's page. What isn't here, it has left alone.
struct EnteredListing {
    Mark artwork = 0;  ///< artwork::file_mark() of the card's front picture
    EnteredProducts products{};
    EnteredTexts texts{};
    bool is_translated = false;  ///< by the marketplace, into the languages that are not among the texts
};
