#pragma once

#include "foundation/ordered_map.h"
#include "store/template_record.h"
#include "webdriver/element.h"

#include <QString>

class RunContext;

namespace steps {

/// One colour or fit type.
struct EditorBox {
    webdriver::Element element;
    bool ticked = false;
};

/// What a product's editor holds: boxes by the template's names, and the texts of the price fields by market.
struct EditorContent {
    OrderedMap<EditorBox> fit_types;
    OrderedMap<EditorBox> colors;
    OrderedMap<QString> prices;
};

/// Opens a product's editor and waits until it is there. One that looks just like the one before may still be the old
/// one.
void open_editor(RunContext& run, const QString& product_id);

/// Reads everything at once.
EditorContent read_editor(RunContext& run, const QString& product_id);

}  // namespace steps
