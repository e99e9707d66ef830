#include "app/shut_down.h"

#include "app/dialog_suppressor.h"
#include "foundation/background_task.h"
#include "foundation/console.h"
#include "foundation/debug_log.h"
#include "foundation/settings.h"
#include "foundation/task_pools.h"
#include "uploader/app_context.h"
#include "widgets/custom_message_box.h"
#include "widgets/owned_dialog.h"
#include "widgets/page.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QPushButton>
#include <QThread>

#include <atomic>
#include <memory>
#include <thread>

using namespace Qt::StringLiterals;

namespace {

void print_debug(const QString& text) { console::print(u"[DEBUG] "_s + text); }

/// Runs `step` and logs its exceptions. `failure` is the beginning of the log message.
template <typename Step>
void run_guarded(const QString& failure, Step step) {
    try {
        step();
    } catch (...) {
        print_debug(failure + u": "_s + describe_current_exception());
        log_exception(failure);
    }
}

/// Event filter that keeps Qt from writing the settings automatically, which would block the event loop.
class SettingsWriteBlocker : public QObject {
public:
    using QObject::QObject;

protected:
    bool eventFilter(QObject* /*settings*/, QEvent* event) override { return event->type() == QEvent::UpdateRequest; }
};

QStringList save(const QList<Page*>& pages, Page::CloseReason reason) {
    QStringList unsaved;
    for (Page* const page : pages) run_guarded(u"Error while saving"_s, [&] { unsaved += page->save(reason); });
    return unsaved;
}

void deliver_results() { QApplication::processEvents(QEventLoop::AllEvents, 50); }

/// Waits up to five seconds for background tasks to finish, then drops pending ones, except the store's. Processes
/// events while waiting and at the end, so that the results of finished tasks are delivered.
void wait_for_tasks() {
    const QDeadlineTimer deadline(5000);
    deliver_results();
    while (!pools::wait_for_all(50)) {
        if (deadline.hasExpired()) {
            print_debug(u"Timeout while waiting for background tasks to finish. Continuing shutdown."_s);
            break;
        }
        deliver_results();
    }
    pools::clear_pending();
    deliver_results();
}

}  // namespace

void shut_down::write_settings_on_thread(QSettings& settings) {
    settings.installEventFilter(new SettingsWriteBlocker(&settings));
    restore_if_deleted(settings);
    const auto is_done = std::make_shared<std::atomic<bool>>(false);
    std::thread([is_done, path = settings.fileName(), format = settings.format()] {
        // This object also writes the unsaved changes of `settings`, because QSettings objects for the same file share
        // them.
        QSettings settings_copy(path, format);
        run_and_log_exceptions([&settings_copy] { write_settings(settings_copy); });
        *is_done = true;
    }).detach();
    while (!*is_done) {
        QThread::msleep(2);
        QApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    }
}

void shut_down::save_and_stop(const QList<Page*>& pages, Page::CloseReason reason,
                              const WantsAnotherTry& ask_to_retry) {
    QStringList unsaved = save(pages, reason);
    for (Page* const page : pages)
        run_guarded(u"Error during uploader shutdown preparation"_s, [page] { page->prepare_for_shutdown(); });
    run_guarded(u"Error while reporting unsaved cards"_s, [&] {
        while (!unsaved.isEmpty() && ask_to_retry(unsaved)) unsaved = save(pages, reason);
    });
}

bool shut_down::show_unsaved_changes(QWidget& window, const QStringList& unsaved, DialogSuppressor& dialog_suppressor) {
    const OwnedDialog<CustomMessageBox> box(&window);
    box->setText(u"Changes Not Saved"_s);
    box->setInformativeText(unsaved.join(u'\n') + u"\n\nSee the debug log for details: "_s + debug_log::path());
    QPushButton* const retry_button = box->addButton(u"Try Again"_s, QMessageBox::AcceptRole);
    box->addButton(u"Close Anyway"_s, QMessageBox::DestructiveRole);
    box->setDefaultButton(retry_button);
    dialog_suppressor.allow(*box);
    box.run();
    return box && box->clickedButton() == retry_button;
}

void shut_down::finish(AppContext& context) {
    context.saver.write_all();  // saves the cards first, because an impatient user may kill the program
    pools::request_shutdown();
    wait_for_tasks();
    run_guarded(u"Error while closing the browser"_s, [&context] { context.close_browser(); });
    pools::wait_for_all(1000);  // waits for automation runs that end only when the browser has closed
    deliver_results();
    run_guarded(u"Error while closing the store"_s, [&context] { context.saver.close(); });
    write_settings_on_thread(context.settings);  // includes changes made by the last automation run
}
