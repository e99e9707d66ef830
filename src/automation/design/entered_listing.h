#pragma once

#include "automation/design/print_evidence.h"
#include "foundation/json.h"
#include "foundation/ordered_map.h"
#include "store/records/fingerprint.h"
#include "store/records/template_fingerprints.h"
#include "store/records/template_record.h"
#include "webdriver/element.h"

#include <QList>
#include <QString>

#include <optional>

/// Artwork that a run has placed on one product.
struct EnteredArtwork {
    std::optional<bool> is_on_front{};  ///< whether the front has artwork; nullopt if unchanged or unknown
    std::optional<bool> is_on_back{};
    PrintOptions placement{};  ///< scale, centering and filling, if the run has set them
    QString images{};          ///< URLs of the images that the page shows for uploaded artwork; empty if unknown
    QString old_images{};      ///< URLs of the images that the page showed before the upload; empty if unknown
    std::optional<SideBeforeUpload> before_upload{};  ///< the printed side before the run's first upload
    bool has_delete_button = false;  ///< whether the page has shown a delete button for the uploaded artwork

    // Whether the page has shown the uploaded artwork, or couldn't show it, and whether it has shown the front without
    // the artwork that was moved to the back. False again if the artwork has disappeared, or if the page has
    // re-rendered the product and the print can't be checked. If false, only the saved design can show whether the
    // product is printed as it should be.
    bool has_shown_upload = true;
    bool has_shown_empty_front = true;
    bool is_missing = false;   ///< the product lacks artwork that it should have
    QString missing_reason{};  ///< why the artwork is missing, as shown to the user

    /// Returns whether the run has uploaded artwork for this product. In an edit, it may have replaced other artwork.
    bool is_uploaded() const { return is_on_front == true || is_on_back == true; }
    bool may_be_lost() const { return is_uploaded() && !has_shown_upload; }
    bool is_confirmed() const { return has_shown_upload && has_shown_empty_front; }
    /// Returns whether the page shows other images than before the upload. False if either is unknown.
    bool has_new_images() const { return !images.isEmpty() && !old_images.isEmpty() && images != old_images; }
};

/// Where the page has shown a background color that the run has entered.
struct BackgroundColorDisplay {
    /// Part of the color button that shows the color, as an index of EditorContent::button_colors. Set only if the
    /// color picker itself doesn't show the color.
    std::optional<qsizetype> button_part{};
    QStringList button_colors{};  ///< EditorContent::button_colors after the color was entered; empty if unknown
    /// Whether the picker has shown the entered color after another one. Otherwise, it may always open with the same
    /// color.
    bool is_picker_reliable = false;
};

/// Settings of one product that the run has entered and the page has accepted.
struct EnteredProduct {
    ProductSettings settings{};  ///< ticked markets, and the template's other settings unless skipped or refused
    EnteredArtwork artwork{};
    int image_count = 0;  ///< number of images that the editor has shown for a side with artwork; 0 if unknown
    QString images{};     ///< HTTP URLs of these images
    BackgroundColorDisplay background_color_display{};
    bool lacks_prices = false;  ///< some prices could not be set; old ones that the marketplace has locked don't count
    bool lacks_colors = false;  ///< none of the template's colors is selected on the page
    bool has_other_colors = false;  ///< the page has kept colors that neither the template nor an edited design has
    /// The page shows another background color than the template's, or the color couldn't be checked or restored.
    bool lacks_background_color = false;

    // Whether the page shows the template's values. This may be the case even if "Skip Fields" kept the run from
    // entering them.
    bool has_template_prices = false;
    bool has_template_colors = false;
};

struct EnteredProducts {
    QList<EnteredProduct> products;
    QString open_editor;  ///< ID of the product whose editor is still open; empty if none or unknown

    /// Edit button of each product, found after the run had entered all settings of the products. If these elements
    /// become stale, the page has rendered its products again and may have lost the settings.
    OrderedMap<webdriver::Element> edit_buttons;
};

/// Texts by language code and field name, as read from the page.
using EnteredTexts = OrderedMap<Json>;

/// Values that a run has entered on a design's page.
struct EnteredListing {
    Fingerprint artwork = 0;  ///< artwork::file_fingerprint() of the card's front artwork
    TemplateFingerprints template_fingerprints{};
    EnteredProducts products{};
    EnteredTexts texts{};
    QStringList failed_languages{};  ///< codes of languages that the form has, but whose texts could not be entered
    bool is_translated = false;      ///< the marketplace translates into the languages that `texts` lacks
};
