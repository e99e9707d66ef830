#pragma once

#include "automation/design/shown_listing.h"
#include "store/records/template_record.h"

#include <chrono>

class RunContext;

namespace steps {

struct EditorContent;

/// Pages draw an editor's parts one after the other, and what has not come yet looks like what the product lacks. Tells
/// whether those are there that hold such settings.
bool has_parts_for(const ProductSettings& settings, const EditorContent& content);

/// Waits until they are, but not for ever. Gives what the editor shows then.
EditorContent wait_for_editor(RunContext& run, const ProductSettings& settings);

/// For so long, an editor that is whole may still show the site's own prices, by chance the right ones, before those of
/// the design.
inline constexpr std::chrono::milliseconds TIME_TO_KNOW_PRICES{200};

/// The editor as it opens: with the front.
ShownEditor describe(const EditorContent& content);

// What an edit's page shows before the run changes it, for the look at the saved design: each is to be called when that
// part of the editor is open.
void note_editor_before(RunContext& run, const QString& product_id, const EditorContent& content);
void note_prices_before(RunContext& run, const QString& product_id, const OrderedMap<QString>& prices);
void note_background_color_before(RunContext& run, const QString& product_id);
void note_back_before(RunContext& run, const QString& product_id);

/// Looks for a print that the listing has once put on the back, and that its template no longer has.
void note_leftover_print(RunContext& run, const ProductSettings& product);

}  // namespace steps
