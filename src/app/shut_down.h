#pragma once

#include "widgets/page.h"

#include <QList>
#include <QStringList>

#include <functional>

class DialogSuppressor;
class QWidget;
class QSettings;
struct AppContext;

/// Steps that close the program.
namespace shut_down {

/// Callback that shows the user the messages in `unsaved` and returns whether to try saving again.
using WantsAnotherTry = std::function<bool(const QStringList& unsaved)>;

/// Writes the settings on another thread and processes events until that is done, so that a slow disk doesn't freeze
/// the window.
void write_settings_on_thread(QSettings& settings);

/// Saves the data of all pages and stops the automation. If something could not be saved, tries again as long as
/// `ask_to_retry` returns true.
void save_and_stop(const QList<Page*>& pages, Page::CloseReason reason, const WantsAnotherTry& ask_to_retry);

/// Shows what could not be saved and returns whether the user wants to try again.
bool show_unsaved_changes(QWidget& window, const QStringList& unsaved, DialogSuppressor& dialog_suppressor);

/// Saves the cards, waits a few seconds for background tasks, closes the browser and the card store, and writes the
/// settings.
void finish(AppContext& context);

}  // namespace shut_down
