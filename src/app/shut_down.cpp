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

void note(const QString& text) { console::print(u"[DEBUG] "_s + text); }

/// Runs one step; `failure` begins the line that tells what went wrong.
template <typename Step>
void guarded(const QString& failure, Step step) {
    try {
        step();
    } catch (...) {
        note(failure + u": "_s + describe_current_exception());
        log_exception(failure);
    }
}

/// Keeps Qt from writing the settings in the event loop by itself.
class HeldBack : public QObject {
public:
    using QObject::QObject;

protected:
    bool eventFilter(QObject* /*settings*/, QEvent* event) override { return event->type() == QEvent::UpdateRequest; }
};

QStringList save(const QList<Page*>& pages, Page::Ending ending) {
    QStringList unsaved;
    for (Page* const page : pages) guarded(u"Error while saving"_s, [&] { unsaved += page->save(ending); });
    return unsaved;
}

void deliver_reports() { QApplication::processEvents(QEventLoop::AllEvents, 50); }

/// The event loop turns meanwhile and once more at the end, so that what finishing tasks report still arrives.
void wait_for_tasks() {
    const QDeadlineTimer deadline(5000);
    deliver_reports();
    while (!pools::wait_for_all(50)) {
        if (deadline.hasExpired()) {
            note(u"Timeout while waiting for background tasks to finish. Continuing shutdown."_s);
            break;
        }
        deliver_reports();
    }
    pools::clear_waiting();
    deliver_reports();
}

}  // namespace

void shut_down::write_settings_aside(QSettings& settings) {
    settings.installEventFilter(new HeldBack(&settings));
    put_back_if_deleted(settings);
    const auto is_done = std::make_shared<std::atomic<bool>>(false);
    std::thread([is_done, path = settings.fileName(), format = settings.format()] {
        QSettings same(path, format);  // Qt shares what has changed among all that have the file open
        log_failures([&same] { write_settings(same); });
        *is_done = true;
    }).detach();
    while (!*is_done) {
        QThread::msleep(2);
        QApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    }
}

void shut_down::save_and_stop(const QList<Page*>& pages, Page::Ending ending,
                              const WantsAnotherTry& wants_another_try) {
    QStringList unsaved = save(pages, ending);
    for (Page* const page : pages)
        guarded(u"Error during uploader shutdown preparation"_s, [page] { page->prepare_for_shutdown(); });
    guarded(u"Error while telling of unsaved cards"_s, [&] {
        while (!unsaved.isEmpty() && wants_another_try(unsaved)) unsaved = save(pages, ending);
    });
}

bool shut_down::ask_to_try_again(QWidget& window, const QStringList& unsaved, DialogBarrier& barrier) {
    const OwnedDialog<CustomMessageBox> box(&window);
    box->setText(u"Changes Not Saved"_s);
    box->setInformativeText(unsaved.join(u'\n') + u"\n\nThe debug log tells more: "_s + debug_log::path());
    QPushButton* const again = box->addButton(u"Try Again"_s, QMessageBox::AcceptRole);
    box->addButton(u"Close Anyway"_s, QMessageBox::DestructiveRole);
    box->setDefaultButton(again);
    barrier.let_through(*box);
    box.run();
    return box && box->clickedButton() == again;
}

void shut_down::finish(ProgramParts& parts) {
    parts.saver.write_all();  // before any wait: who loses patience ends the program by force
    pools::request_shutdown();
    wait_for_tasks();
    guarded(u"Error while closing the browser"_s, [&parts] { parts.close_browser(); });
    pools::wait_for_all(1000);  // a run that hung in its browser reports only now
    deliver_reports();
    guarded(u"Error while closing the store"_s, [&parts] { parts.saver.close(); });
    write_settings_aside(parts.settings);  // what the last run has changed
}
