#pragma once

#include "foundation/ordered_map.h"
#include "store/records/template_record.h"
#include "webdriver/element.h"

#include <QString>

#include <optional>

class RunContext;

namespace steps {

/// One colour or fit type.
struct EditorBox {
    webdriver::Element element;
    bool ticked = false;
};

/// What a product's editor holds: boxes by the template's names, and the texts of the price fields by market. What it
/// doesn't tell is none.
struct EditorContent {
    OrderedMap<EditorBox> fit_types;
    OrderedMap<EditorBox> colors;
    OrderedMap<QString> prices;
    QStringList locked_prices;                  ///< markets whose prices nobody can change
    std::optional<bool> has_artwork{};          ///< on the side that is shown
    std::optional<int> scale{};                 ///< there, too, in percent
    bool lacks_color_button = false;            ///< that opens the background colour's picker
    std::optional<QString> background_color{};  ///< "#1a2b3c", while its picker is open
};

/// The buttons that open an editor, by product: those that the design has.
OrderedMap<webdriver::Element> edit_buttons(RunContext& run);

/// Opens a product's editor and waits until it is there. False: it looks just like the one before, and may still be
/// that one.
bool open_editor(RunContext& run, const QString& product_id);
void open_covered_editor(RunContext& run, const QString& product_id);  ///< the same behind a dialog

// Each opens a part of the editor for whoever reads it then, and changes nothing. Fails when the product has none.
void show_back(RunContext& run, const QString& product_id);
void show_covered_back(RunContext& run, const QString& product_id);  ///< behind a dialog
void show_background_color(RunContext& run, const QString& product_id);

/// Reads everything at once. Pages may draw their boxes anew after each click, so the elements are good for one.
EditorContent read_editor(RunContext& run, const QString& product_id);

/// Clicks a box of the editor that is open, unless it is as wanted by then.
void set_box(RunContext& run, const QString& product_id, OrderedMap<EditorBox> EditorContent::*boxes,
             const QString& name, bool ticked);

}  // namespace steps
