#include "app/failed_start.h"

#include "app/application.h"
#include "foundation/app_meta.h"
#include "foundation/console.h"
#include "foundation/debug_log.h"
#include "foundation/termination.h"

#include <QMessageBox>

#include <cstdio>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

void handle_startup_message(QtMsgType type, const QMessageLogContext& /*context*/, const QString& message) {
    log_warning(message);
    if (type != QtFatalMsg) return;
    failed_start::print_to_console(u"Vantrelle could not start: no display is available."_s);
    flush_logs_and_exit(1);
}

}  // namespace

void failed_start::print_to_console(const QString& text) {
    static bool is_printed = false;
    if (!std::exchange(is_printed, true)) std::fprintf(stderr, "%s\n", qUtf8Printable(text.simplified()));
}

void failed_start::show_in_box(std::unique_ptr<Application>& app, int& argc, char** argv, const QString& text) {
    if (!app) app = make_application(argc, argv);
    if (Application::platformName() == QLatin1StringView("offscreen")) return;
    QMessageBox box(QMessageBox::Critical, AppMeta::NAME_ZELVOR, text);
    box.setTextFormat(Qt::PlainText);
    box.exec();
}

std::unique_ptr<Application> make_application(int& argc, char** argv) {
    const QtMessageHandler default_handler = qInstallMessageHandler(handle_startup_message);
    auto app = std::make_unique<Application>(argc, argv);
    qInstallMessageHandler(default_handler);
    return app;
}

void flush_logs_and_exit(int code) {
    debug_log::close();
    console::flush();
    exit_immediately(code);
}
