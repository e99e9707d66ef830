#pragma once

#include "automation/design/print_evidence.h"
#include "foundation/ordered_map.h"
#include "store/records/template_record.h"
#include "webdriver/element.h"

#include <QString>

#include <optional>

class RunContext;

namespace steps {

/// Checkbox for a color or fit type.
struct EditorBox {
    webdriver::Element element;
    bool is_ticked = false;
};

/// Content of a product's editor. Colors and fit types have the same names as in the template, and prices are listed by
/// market.
struct EditorContent {
    OrderedMap<EditorBox> fit_types;
    OrderedMap<EditorBox> colors;
    OrderedMap<QString> prices;
    QStringList locked_prices;  ///< markets whose price fields are disabled or read-only
    /// Whether the visible side has artwork; nullopt if unknown, for example if there is an image but no delete button.
    std::optional<bool> has_artwork{};
    std::optional<int> scale{};       ///< scale of the visible side's artwork, in percent; nullopt if unknown
    int image_count = 0;              ///< number of images on the visible side, including pictures of the product
    QString images{};                 ///< HTTP URLs of the visible side's images; empty if there are none
    bool lacks_color_button = false;  ///< whether the product's button for the background color isn't visible
    /// Such as "#1a2b3c"; nullopt unless the color picker is open and shows a color.
    std::optional<QString> background_color{};
    /// Such as "#1a2b3c": background colors of the color button and of each element in it.
    QStringList button_colors{};

    ShownSide visible_side() const { return {has_artwork == true, image_count, images}; }
};

/// Returns the visible buttons that open the editors of products, by product ID.
OrderedMap<webdriver::Element> edit_buttons(RunContext& run);

/// Opens a product's editor. Returns false if all of the previously visible content stays: either the page still shows
/// the previous product's editor, or the new editor has the same content.
bool open_editor(RunContext& run, const QString& product_id);

/// Opens a product's editor while a dialog covers the page, by clicking the edit button through a script.
void open_editor_behind_dialog(RunContext& run, const QString& product_id);

/// Shows the back of the product, so that it can be read. Throws if the product has none.
void show_back(RunContext& run, const QString& product_id);
/// Like show_back(), but works while a dialog covers the page.
void show_back_behind_dialog(RunContext& run, const QString& product_id);

/// Returns whether the page has an upload field for the back. Many pages remove it while the back has artwork.
bool has_back_upload_field(RunContext& run, const QString& product_id);
/// Waits until the editor shows the back: either its upload field, or artwork with other images than `front_images`,
/// which are the images of the front.
void wait_for_back(RunContext& run, const QString& product_id, const QString& front_images);

/// Reads the whole editor at once. The returned elements become invalid when the page re-renders them, which may happen
/// after any click.
EditorContent read_editor(RunContext& run, const QString& product_id);

/// Returns whether no title or price on the page can be changed, as during a review. First open a language's section
/// and a product's editor: until then, the page may not contain their fields.
bool is_locked(RunContext& run);

/// Ticks or unticks the box called `name`, which is one of the open editor's `boxes`. Does nothing if the box already
/// has the right state.
void set_box(RunContext& run, const QString& product_id, OrderedMap<EditorBox> EditorContent::*boxes,
             const QString& name, bool ticked);

}  // namespace steps
