#pragma once

#include "automation/design/entered_listing.h"
#include "automation/design/shown_listing.h"
#include "store/records/template_record.h"

#include <chrono>

class RunContext;

namespace steps {

struct EditorContent;

/// Returns whether the editor has loaded the parts that contain these settings, except print options. Pages may render
/// an editor part by part, and a missing part looks like a missing setting.
bool has_parts_for(const ProductSettings& settings, const EditorContent& content);

/// Waits until has_parts_for() returns true or a timeout has passed, and returns the editor's content.
EditorContent wait_for_editor(RunContext& run, const ProductSettings& settings);

/// Time for which an editor that has just loaded may still show the site's default prices instead of the design's.
inline constexpr std::chrono::milliseconds PRICE_LOAD_DELAY{200};

/// Returns whether the visible side has artwork; nullopt if unknown. Compares the page with what it has shown during
/// the run, since some pages always have a delete button, or also show a picture of the product.
std::optional<bool> has_artwork(const EditorContent& content, const EnteredProduct& entered);
/// Returns whether the images on the visible side show that its artwork is missing, whatever its delete button says.
bool lacks_images(const EditorContent& content, const EnteredProduct& entered);
/// Returns whether the editor has loaded everything that it shows for a side with artwork.
bool has_loaded_artwork(const EditorContent& content, const EnteredProduct& entered);

/// Converts the content of an editor that shows the product's front, so that it can be compared with the entered
/// listing. If the run has placed artwork on the back, add_back() completes the result.
ShownEditor describe(const EditorContent& content, const EnteredProduct& entered = {});
void add_back(ShownEditor& editor, const EditorContent& back, const EnteredProduct& entered);

// These functions record what an edited design contains before the run changes it. Among other things, these records
// help to tell whether the edit was saved, since the page of a saved design is compared with them.
void record_editor_before(RunContext& run, const QString& product_id, const EditorContent& content);
void record_prices_before(RunContext& run, const QString& product_id, const OrderedMap<QString>& prices);
void record_background_color_before(RunContext& run, const QString& product_id, const std::optional<QString>& color);
/// Reads the values from the editor, which must show the back.
void record_back_before(RunContext& run, const QString& product_id);

/// Records the images on the visible side, so that the check of the saved design notices if they are missing. If
/// artwork was uploaded and is to be published, waits a moment for new images: some pages first show only the delete
/// button.
void record_images(RunContext& run, EnteredProduct& entered);
/// Records which images an edited design shows for uploaded artwork, and which ones it showed before the upload.
void record_new_images(RunContext& run, const QString& product_id, EnteredArtwork& artwork);

/// Records whether the back still has artwork from an earlier submission although the template no longer prints on the
/// back. To check that, switches the editor to the back.
void record_leftover_print(RunContext& run, const ProductSettings& product);

}  // namespace steps
