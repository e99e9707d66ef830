#include "app/shut_down.h"

#include "app/dialog_barrier.h"

#include "catalog/product_data.h"

#include "foundation/app_config.h"
#include "foundation/console.h"
#include "foundation/debug_log.h"
#include "foundation/task_pools.h"

#include "store/store_settings.h"

#include "widgets/info_dialog.h"
#include "widgets/owned_dialog.h"
#include "widgets/page.h"

#include <QApplication>
#include <QDeadlineTimer>

namespace {

void note(const QString& text) { console::print(QStringLiteral("[DEBUG] ") + text); }

/// Runs one step; `failure` begins the line that tells what went wrong.
template <typename Step>
void guarded(const QString& failure, Step step) {
    try {
        step();
    } catch (...) {
        note(failure + QStringLiteral(": ") + describe_current_exception());
        log_exception(failure);
    }
}

int save_cards(const QList<Page*>& pages) {
    int failed = 0;
    for (Page* const page : pages) failed += page->save_all_cards_to_db();
    return failed;
}

void tell_unsaved(QWidget& window, int cards, DialogBarrier& barrier) {
    const QString message = cards == 1 ? QStringLiteral("One card could not be saved.")
                                       : QStringLiteral("%1 cards could not be saved.").arg(cards);
    const OwnedDialog<InfoDialog> dialog(
        &window, QStringLiteral("Cards Not Saved"), message,
        InfoOptions{.details = QStringLiteral("The debug log tells why: ") + debug_log::path(),
                    .icon_name = QStringLiteral("fa5s.exclamation-triangle"),
                    .icon_color = AppConfig::DANGER_COLOR});
    barrier.let_through(*dialog);
    dialog.run();
}

bool wait_for_pools(int milliseconds) {
    return pools::automation().waitForDone(milliseconds) && pools::tasks().waitForDone(milliseconds) &&
           pools::files().waitForDone(milliseconds);
}

void deliver_reports() { QApplication::processEvents(QEventLoop::AllEvents, 50); }

/// The event loop turns meanwhile and once more at the end, so that what finishing tasks report still arrives.
void wait_for_tasks() {
    const QDeadlineTimer deadline(5000);
    deliver_reports();
    while (!wait_for_pools(50)) {
        if (deadline.hasExpired()) {
            note(QStringLiteral("Timeout while waiting for background tasks to finish. Continuing shutdown."));
            break;
        }
        deliver_reports();
    }
    pools::clear_waiting();
    deliver_reports();
}

}  // namespace

void shut_down::save_and_stop(QWidget& window, const QSettings& settings, const QList<Page*>& pages,
                              DialogBarrier& barrier) {
    int unsaved = 0;
    if (AUTO_SAVE_ON_EXIT.read(settings))
        guarded(QStringLiteral("Error while saving the cards"), [&] { unsaved = save_cards(pages); });
    else
        note(QStringLiteral("Auto-save is OFF. Skipping card save on exit."));
    guarded(QStringLiteral("Error while saving the prices"), ProductData::save_custom_prices);
    guarded(QStringLiteral("Error while saving the preferred colors"), ProductData::save_preferred_colors);
    for (Page* const page : pages)
        guarded(QStringLiteral("Error during uploader shutdown preparation"), [page] { page->prepare_for_shutdown(); });
    if (unsaved > 0)
        guarded(QStringLiteral("Error while telling of unsaved cards"),
                [&] { tell_unsaved(window, unsaved, barrier); });
}

void shut_down::finish(QSettings& settings, const QList<Page*>& pages) {
    pools::request_shutdown();
    wait_for_tasks();
    for (Page* const page : pages)
        guarded(QStringLiteral("Error while closing uploader page"), [page] { page->finish_shutdown(); });
    settings.sync();
}
