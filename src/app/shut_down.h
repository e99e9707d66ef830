#pragma once

#include "widgets/page.h"

#include <QList>
#include <QStringList>

#include <functional>

class DialogBarrier;
class QWidget;
class QSettings;
struct ProgramParts;

/// The program's end. Each step has its own guard: one that fails is logged, and the next one runs.
namespace shut_down {

/// Hears what could not be saved, one line for each kind of work, and says whether to try once more.
using WantsAnotherTry = std::function<bool(const QStringList& unsaved)>;

/// Writes them without holding up the event loop, as a slow disk would.
void write_settings_aside(QSettings& settings);

/// What happens while the window is still visible: saves, then stops the automation.
void save_and_stop(const QList<Page*>& pages, Page::Ending ending, const WantsAnotherTry& wants_another_try);

/// Asks the user that.
bool ask_to_try_again(QWidget& window, const QStringList& unsaved, DialogBarrier& barrier);

/// What happens once nothing is visible any more: gives the background tasks five seconds, then closes what the pages
/// used.
void finish(ProgramParts& parts);

}  // namespace shut_down
