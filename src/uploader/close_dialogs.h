#pragma once

#include <QtGlobal>

class QWidget;

/// Questions to the user before the program closes. They mention any listings that are being uploaded or waiting.
namespace close_dialogs {

/// Asks whether to close although listings are still being uploaded or waiting.
bool ask_to_stop_uploads(QWidget* window, qsizetype pending_uploads);

enum class Choice { Keep, Discard, Cancel };

/// Asks whether to keep the listings for the next start. `unlisted` is the number of stored listings that aren't in the
/// list, but would reappear with the others.
Choice ask_to_keep_listings(QWidget* window, qsizetype pending_uploads, int unlisted);

}  // namespace close_dialogs
