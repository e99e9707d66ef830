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

void hear_while_connecting(QtMsgType type, const QMessageLogContext& /*context*/, const QString& message) {
    log_warning(message);
    if (type != QtFatalMsg) return;
    failed_start::tell_on_console(u"Vantrelle could not start: there is no display to show its window on."_s);
    end_process(1);
}

}  // namespace

void failed_start::tell_on_console(const QString& text) {
    static bool told = false;
    if (!std::exchange(told, true)) std::fprintf(stderr, "%s\n", qUtf8Printable(text.simplified()));
}

void failed_start::tell_in_box(std::unique_ptr<Application>& app, int& argc, char** argv, const QString& text) {
    if (!app) app = make_application(argc, argv);
    if (Application::platformName() == QLatin1StringView("offscreen")) return;
    QMessageBox box(QMessageBox::Critical, AppMeta::NAME_ZELVOR, text);
    box.setTextFormat(Qt::PlainText);
    box.exec();
}

std::unique_ptr<Application> make_application(int& argc, char** argv) {
    const QtMessageHandler usual = qInstallMessageHandler(hear_while_connecting);
    auto app = std::make_unique<Application>(argc, argv);
    qInstallMessageHandler(usual);
    return app;
}

void end_process(int code) {
    debug_log::close();
    console::flush();
    end_process_now(code);
}
