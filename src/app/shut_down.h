#pragma once

#include <QList>

class DialogBarrier;
class Page;
class QWidget;
struct ProgramParts;

/// The program's end. Each step has its own guard: one that fails is logged, and the next one runs.
namespace shut_down {

/// What happens while the window is still visible: saves, then stops the automation.
void save_and_stop(QWidget& window, const QList<Page*>& pages, DialogBarrier& barrier);

/// What happens once nothing is visible any more: gives the background tasks five seconds, then closes what the pages
/// used.
void finish(ProgramParts& parts);

}  // namespace shut_down
