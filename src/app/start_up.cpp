#include "app/start_up.h"

#include "app/application.h"
#include "app/application_style.h"
#include "app/data_folder_lock.h"
#include "app/failed_start.h"
#include "app/load_program.h"
#include "app/main_window.h"
#include "app/shutdown_watchdog.h"
#include "app/window_frame.h"
#include "automation/browser/browser_profile.h"
#include "exchange/restore.h"
#include "foundation/app_config.h"
#include "foundation/app_meta.h"
#include "foundation/app_paths.h"
#include "foundation/background_task.h"
#include "foundation/console.h"
#include "foundation/debug_log.h"
#include "foundation/files.h"
#include "foundation/icon_cache.h"
#include "foundation/logo.h"
#include "foundation/task_pools.h"
#include "foundation/taskbar.h"
#include "foundation/termination.h"
#include "store/database/pending_changes.h"
#include "widgets/info_dialog.h"

#include <QDir>
#include <QFileInfo>
#include <QFont>
#include <QIcon>
#include <QImageReader>
#include <QStandardPaths>
#include <QTimer>

#include <chrono>

using namespace Qt::StringLiterals;

namespace {

using namespace std::chrono_literals;

void log_launch_step(const QString& text) { log_debug(u"launch_main_app: "_s + text); }

void set_identity(Application& app) {
    Application::setAttribute(Qt::AA_DontShowIconsInMenus, false);
    log_launch_step(u"Disabled AA_DontShowIconsInMenus"_s);
    set_taskbar_identity();
    Application::setWindowIcon(AppLogo::icon());
    log_launch_step(u"Main window icon applied"_s);
    AppMeta::setup_application(app);
    log_launch_step(u"AppMeta.setup_application completed"_s);
    Application::setStyle(u"Fusion"_s);  // the one that takes its colours from the palette everywhere
    // Looking through the desktop's icon themes for each text field's clear button was most of the time that a long
    // list took to load.
    QIcon::setThemeSearchPaths({u":/icons"_s});
    Application::setPalette(application_palette());
    // A family set on a page's style sheet would not reach its child widgets.
    QFont font = Application::font();
    font.setFamily(AppConfig::PRIMARY_FONT());
    Application::setFont(font);
}

/// A double click on Windows starts a program in the program's own folder. The file dialogs would begin there, where
/// nobody keeps files.
void leave_program_folder() {
    if (QDir::current() == QDir(Application::applicationDirPath()))
        QDir::setCurrent(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
}

std::unique_ptr<MainWindow> make_main_window() {
    try {
        return std::make_unique<MainWindow>();
    } catch (...) {
        log_exception(u"launch_main_app -> MainWindow"_s);
        throw;
    }
}

void name_damaged_files(MainWindow& window) {
    QStringList names;
    const QString with_a_loss = waiting_changes_file(AppPaths::DB_FILE());  // which the Uploader tells
    for (const QString& path : files::found_damaged())
        if (path != with_a_loss) names.append(QFileInfo(path).fileName());
    if (names.isEmpty()) return;
    const QString templates = window.parts().templates.damaged_file();
    if (!templates.isEmpty())
        names.append(u"\nThe list of templates is empty now. The old one is kept as "_s +
                     QFileInfo(templates).fileName());
    InfoDialog::announce(
        &window, u"Damaged Files"_s,
        u"Some of your files could not be read. Nothing is lost: before such a file is written anew, the "
        "old one is copied beside it."_s,
        {.details = names.join(u'\n') + u"\nin "_s + QDir::toNativeSeparators(AppPaths::UPLOADER_DIR()),
         .icon_name = u"fa5s.exclamation-triangle"_s,
         .icon_color = AppConfig::WARNING_COLOR});
}

std::unique_ptr<MainWindow> launch_main_app(Application& app) {
    log_debug(u"launch_main_app started"_s);
    try {
        set_identity(app);
        auto window = make_main_window();
        log_launch_step(u"MainWindow instance created"_s);
        window->show();
        join_desktop(window->winId());
        log_launch_step(u"MainWindow shown"_s);
        return window;
    } catch (...) {
        log_exception(u"launch_main_app"_s);
        throw;
    }
}

int run_until_closed(Application& app, DataFolderLock& lock) {
    leave_program_folder();
    QImageReader::setAllocationLimit(2048);  // megabytes; an artwork of 8,000 pixels a side passes Qt's own limit
    IconCache::initialize();
    log_debug(u"main(): IconCache initialized"_s);
    const auto window = launch_main_app(app);
    // Once the store has looked at its files, too.
    window->parts().saver.read_ids(DatabaseManager::Which::Undecided,
                                   [&window](const auto&) { name_damaged_files(*window); });
    pools::files().start([] { log_failures(browser_profile::remove_leftovers); });
    pools::files().start([] { log_failures(restore::remove_leftovers); });
    on_end_request(*window, [&window] { window->close_unasked(); });
    QObject::connect(window.get(), &MainWindow::closing, &app, [&lock] { lock.window_closes(); });
    QObject::connect(window.get(), &MainWindow::closing, &app, [] { closing_limit::start(18s); });
    QObject::connect(window.get(), &MainWindow::user_reads, &app, closing_limit::stand_still);
    const int code = Application::exec();
    // A hanging task or console would keep the process alive for ever.
    if (!pools::all_idle() || !console::flush()) end_process(code);
    return code;
}

/// Called while the error is being handled.
[[noreturn]] void end_failed_start(std::unique_ptr<Application>& app, int& argc, char** argv, const QString& error) {
    log_exception(u"main"_s);
    const QString text = u"Vantrelle could not start: "_s + error;
    failed_start::tell_on_console(text);
    failed_start::tell_in_box(app, argc, argv, text + u"\n\nMore about it: "_s + debug_log::path());
    end_process(1);
}

}  // namespace

int run_program(int argc, char* argv[]) {
    DataFolderLock lock;
    std::unique_ptr<Application> app;
    if (!lock.take()) {
        const QString text = u"Vantrelle is already running."_s;
        failed_start::tell_on_console(text);
        failed_start::tell_in_box(app, argc, argv, text);
        end_process(1);
    }
    try {
        load_program();
        log_debug(u"main() started"_s);
        log_warning(u"main(): AA_UseHighDpiPixmaps attribute unavailable on this Qt build"_s);
        app = make_application(argc, argv);
        log_debug(u"main(): QApplication created"_s);
        const int code = run_until_closed(*app, lock);
        debug_log::close();
        return code;
    } catch (const std::exception& error) {
        end_failed_start(app, argc, argv, QString::fromUtf8(error.what()));
    } catch (...) {
        end_failed_start(app, argc, argv, u"an unknown error."_s);
    }
}
