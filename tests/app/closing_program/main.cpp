// The complete program with a scripted user. The first argument selects the scenario:
//   plain         The user closes the window.
//   folder        Prints the working folder.
//   on-request    Closes when standard input ends.
//   chatter       Prints more than a pipe can hold, then closes.
//   locked-store  Another program has locked the card database while a listing is waiting to be saved and uploaded.
//   question      The user closes the window while a listing is waiting to be uploaded. The question stays open.
//   hanging-task  One task never ends and another one is queued behind it. The user closes the window twice.
//   hanging-page  The GUI thread hangs while the window is closing.
//   open-dialog   The window closes while a dialog is open.
//   first-message Prints the first message after startup.
//   late-dialog   The result of a task opens a dialog while the window is closing.
//   run-all       The user presses Run All and waits for the final message.
//   print-cards   The user opens and closes the program.
// The scenarios run-all and print-cards also print the status of each card.

#include "app/main_window.h"
#include "app/start_up.h"
#include "foundation/app_paths.h"
#include "foundation/console.h"
#include "foundation/task_pools.h"
#include "support/control.h"
#include "support/wait.h"
#include "uploader/app_context.h"

#include <QApplication>
#include <QDialog>
#include <QDir>
#include <QLabel>
#include <QThread>
#include <QTimer>
#include <QWindow>

#include <SQLiteCpp/SQLiteCpp.h>

#include <chrono>
#include <cstdio>
#include <functional>

using namespace Qt::StringLiterals;

namespace {

using namespace std::chrono_literals;

[[noreturn]] void hang() {
    for (;;) QThread::sleep(60);
}

void run_dialog(const QString& name) {
    QDialog dialog;
    QTimer::singleShot(0, &dialog, [&] {
        if (dialog.windowHandle()->isVisible()) console::print(name + " is visible");
    });
    const int result = dialog.exec();
    console::print(name + (result == QDialog::Rejected ? " rejected" : " accepted"));
}

void close_on_request(MainWindow& window) {
    console::print("open");
    pools::files().start([&window] {
        while (std::getchar() != EOF) {
        }
        QMetaObject::invokeMethod(&window, &QWidget::close, Qt::QueuedConnection);
    });
}

void chatter_and_close(MainWindow& window) {
    for (int i = 0; i < 2000; ++i) console::print(QString(100, u'x'));
    window.close();
}

void wait_with_locked_store(MainWindow& window) {
    constexpr int TIMEOUT_MS = 60'000;  // generous, because the program may still be reading the database
    static SQLite::Database other(AppPaths::DB_FILE().toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE,
                                  TIMEOUT_MS);
    other.exec("BEGIN EXCLUSIVE");
    CardRecord record;
    record.texts.set_text(ENGLISH, Field::Title, u"Tee"_s);
    window.context().deck.add_new_cards(-1, {record}).first()->set_run_phase(Card::RunPhase::Waiting);
    console::print("open");
}

void close_with_hanging_task(MainWindow& window) {
    pools::tasks().start([] { hang(); });
    pools::tasks().start([] { console::print("The waiting task ran"); });
    QTimer::singleShot(200ms, &window, &QWidget::close);
    window.close();
}

void close_with_late_dialog(MainWindow& window) {
    pools::tasks().start([&window] {
        QThread::msleep(300);
        QMetaObject::invokeMethod(
            &window, [] { run_dialog("late dialog"); }, Qt::QueuedConnection);
    });
    window.close();
}

void close_with_open_dialog(MainWindow& window) {
    QTimer::singleShot(100ms, &window, &QWidget::close);
    run_dialog("open dialog");
}

/// Waits for a message, prints its texts, then calls `action`.
void read_message(MainWindow& window, const std::function<void(QWidget& dialog)>& action) {
    QWidget* const dialog = QApplication::activeModalWidget();
    if (!dialog) {
        QTimer::singleShot(10ms, &window, [&window, action] { read_message(window, action); });
        return;
    }
    for (const auto* const label : dialog->findChildren<QLabel*>()) console::print(label->text());
    action(*dialog);
}

void read_first_message(MainWindow& window) {
    read_message(window, [&window](QWidget& dialog) {
        dialog.close();
        window.close();
    });
}

void leave_question_open(MainWindow& window) {
    window.context().deck.add_new_cards(-1, {CardRecord()}).first()->set_run_phase(Card::RunPhase::Waiting);
    read_message(window, [](QWidget& /*dialog*/) {});
    window.close();
}

/// Clicks at the position of a button. If another widget covers the button, that widget receives the click.
void click_on_surface(const QWidget& container, const QString& button_text) {
    const auto& button = control(container, button_text);
    QWidget& window = *button.window();
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, button.mapTo(&window, button.rect().center()));
}

/// Waits until the cards are loaded and the progress dialog no longer covers them.
void wait_for_cards(MainWindow& window) {
    const auto are_loaded = [&] {
        return !window.context().deck.cards().isEmpty() && !QApplication::activeModalWidget();
    };
    if (!wait_for(are_loaded)) console::print("There are no cards");
}

void print_cards_and_close(MainWindow& window) {
    for (const Card* const card : window.context().deck.cards())
        console::print(u"#%1 %2 %3"_s.arg(card->number()).arg(card->status().text(), card->design().edit_url));
    window.close();
}

void run_all(MainWindow& window) {
    wait_for_cards(window);
    bool is_done = false;
    QTimer reader;  // closes the final message; timers still run while the message blocks this function
    QObject::connect(&reader, &QTimer::timeout, &window, [&] {
        if (const QWidget* const dialog = QApplication::activeModalWidget()) {
            click_on_surface(*dialog, "OK");
            is_done = true;
        }
    });
    reader.start(100ms);
    click_on_surface(window, "Start New Upload");
    click_on_surface(window, "Run All");
    if (!wait_for([&] { return is_done; }, 800)) console::print("The queue does not end");
    print_cards_and_close(window);
}

void run_scenario(const QString& scenario, MainWindow& window) {
    if (scenario == "on-request") return close_on_request(window);
    if (scenario == "chatter") return chatter_and_close(window);
    if (scenario == "locked-store") return wait_with_locked_store(window);
    if (scenario == "question") return leave_question_open(window);
    if (scenario == "hanging-task") return close_with_hanging_task(window);
    if (scenario == "first-message") return read_first_message(window);
    if (scenario == "late-dialog") return close_with_late_dialog(window);
    if (scenario == "open-dialog") return close_with_open_dialog(window);
    if (scenario == "run-all") return run_all(window);
    if (scenario == "print-cards") {
        wait_for_cards(window);
        return print_cards_and_close(window);
    }
    if (scenario == "folder") console::print(QDir::currentPath());
    if (scenario == "hanging-page") QObject::connect(&window, &MainWindow::closing, &window, [] { hang(); });
    window.close();
}

/// Waits for the main window, then runs the scenario.
void start_scenario() {
    for (QWidget* const widget : QApplication::topLevelWidgets()) {
        auto* const window = qobject_cast<MainWindow*>(widget);
        if (window && window->isVisible()) return run_scenario(QCoreApplication::arguments().value(1), *window);
    }
    QTimer::singleShot(10ms, qApp, start_scenario);
}

void schedule_start() { QMetaObject::invokeMethod(qApp, start_scenario, Qt::QueuedConnection); }

}  // namespace

Q_COREAPP_STARTUP_FUNCTION(schedule_start)

int main(int argc, char* argv[]) { return run_program(argc, argv); }
