#include "app/start_up.h"

#include "app/application.h"
#include "app/application_style.h"
#include "app/data_folder_lock.h"
#include "app/failed_start.h"
#include "app/initialize_program.h"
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

void configure_gui(Application& app) {
    Application::setAttribute(Qt::AA_DontShowIconsInMenus, false);
    log_launch_step(u"Disabled AA_DontShowIconsInMenus"_s);
    set_taskbar_identity();
    Application::setWindowIcon(AppLogo::icon());
    log_launch_step(u"Main window icon applied"_s);
    AppMeta::setup_application(app);
    log_launch_step(u"AppMeta.setup_application completed"_s);
    Application::setStyle(u"Fusion"_s);  // uses the palette's colors on every system
    // Disables the desktop's icon themes. Qt would search them for the clear button of each text field, which takes a
    // long time.
    QIcon::setThemeSearchPaths({u":/icons"_s});
    Application::setPalette(application_palette());
    // Sets the font family for the whole application, because child widgets don't inherit it from the style sheet of a
    // page.
    QFont font = Application::font();
    font.setFamily(AppConfig::PRIMARY_FONT());
    Application::setFont(font);
}

/// If the current folder is the program folder, as after a double-click in Windows, changes it to the documents folder.
/// File dialogs open in the current folder by default.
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

void show_damaged_files(MainWindow& window) {
    QStringList names;
    // Damage to this file isn't reported here, because the Uploader page shows its own message about it.
    const QString pending_changes_file = pending_changes_path(AppPaths::DB_FILE());
    for (const QString& path : files::damaged_files())
        if (path != pending_changes_file) names.append(QFileInfo(path).fileName());
    if (names.isEmpty()) return;
    const QString templates = window.context().templates.damaged_file();
    if (!templates.isEmpty())
        names.append(u"\nThe list of templates is now empty. The damaged file was kept as "_s +
                     QFileInfo(templates).fileName());
    InfoDialog::show_deferred(
        &window, u"Files Not Read"_s,
        u"Vantrelle could not read these files completely. They may be damaged or in use by another program. Check "
        "your settings, prices and templates before you upload."_s,
        {.details = names.join(u'\n') + u"\nin "_s + QDir::toNativeSeparators(AppPaths::UPLOADER_DIR()),
         .icon_name = u"fa5s.exclamation-triangle"_s,
         .icon_color = AppConfig::WARNING_COLOR});
}

std::unique_ptr<MainWindow> launch_main_app(Application& app) {
    log_debug(u"launch_main_app started"_s);
    try {
        configure_gui(app);
        auto window = make_main_window();
        log_launch_step(u"MainWindow instance created"_s);
        window->show();
        enable_native_window_behavior(window->winId());
        log_launch_step(u"MainWindow shown"_s);
        return window;
    } catch (...) {
        log_exception(u"launch_main_app"_s);
        throw;
    }
}

int run_until_closed(Application& app, DataFolderLock& lock) {
    leave_program_folder();
    // The limit is in megabytes. Artwork of 8,000 x 8,000 pixels needs 244, but Qt 6.4 allows only 128 by default.
    QImageReader::setAllocationLimit(2048);
    IconCache::initialize();
    log_debug(u"main(): IconCache initialized"_s);
    const auto window = launch_main_app(app);
    // Reports damaged files after an attempt to read the card database. Damage to the database isn't reported here.
    window->context().saver.read_ids(DatabaseManager::CardSet::Session,
                                     [&window](const auto&) { show_damaged_files(*window); });
    pools::files().start([] { run_and_log_exceptions(browser_profile::remove_leftovers); });
    pools::files().start([] { run_and_log_exceptions(restore::remove_leftovers); });
    set_termination_handler(*window, [&window] { window->close_without_prompt(); });
    QObject::connect(window.get(), &MainWindow::closing, &app, [&lock] { lock.release_window_lock(); });
    QObject::connect(window.get(), &MainWindow::closing, &app, [] { shutdown_watchdog::start(18s); });
    QObject::connect(window.get(), &MainWindow::close_prompt_toggled, &app, shutdown_watchdog::set_paused);
    const int code = Application::exec();
    // Ends the process immediately if a background task is still running, since it may use objects that a normal exit
    // destroys, or if the console is blocked, since a normal exit could then hang.
    if (!pools::all_idle() || !console::flush()) flush_logs_and_exit(code);
    return code;
}

/// Reports the current exception and ends the process. Must be called from a catch block.
[[noreturn]] void report_failed_start(std::unique_ptr<Application>& app, int& argc, char** argv, const QString& error) {
    log_exception(u"main"_s);
    const QString text = u"Vantrelle could not start: "_s + error;
    failed_start::print_to_console(text);
    failed_start::show_in_box(app, argc, argv, text + u"\n\nSee the debug log for details: "_s + debug_log::path());
    flush_logs_and_exit(1);
}

}  // namespace

int run_program(int argc, char* argv[]) {
    DataFolderLock lock;
    std::unique_ptr<Application> app;
    if (!lock.acquire()) {
        const QString text = u"Vantrelle is already running."_s;
        failed_start::print_to_console(text);
        failed_start::show_in_box(app, argc, argv, text);
        flush_logs_and_exit(1);
    }
    try {
        initialize_program();
        log_debug(u"main() started"_s);
        log_warning(u"main(): AA_UseHighDpiPixmaps attribute unavailable on this Qt build"_s);
        app = make_application(argc, argv);
        log_debug(u"main(): QApplication created"_s);
        const int code = run_until_closed(*app, lock);
        debug_log::close();
        return code;
    } catch (const std::exception& error) {
        report_failed_start(app, argc, argv, QString::fromUtf8(error.what()));
    } catch (...) {
        report_failed_start(app, argc, argv, u"an unknown error occurred."_s);
    }
}
