/*
 * Runs a `PracticeSite` as a console program until a signal arrives or the optional command ends.
 * The command gets the site's host and Chrome argument through its environment. Both ways of
 * stopping end the same event loop, whose result becomes the exit code: the command's own code if
 * it ended by itself, or 0 after a signal. `main()` then ends a command that is still running
 * before the site is destroyed.
 */
#include "foundation/console.h"
#include "practice/practice_site.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QProcess>
#include <QTimer>

#include <atomic>
#include <csignal>

using namespace Qt::StringLiterals;

namespace {

// Longest wait for the command to end after it was asked to.
constexpr int EXIT_TIMEOUT_MS = 30000;

// Set by the signal handler and polled by the timer in `quit_on_signal()`.
std::atomic<bool> has_quit_signal = false;

void on_quit_signal(int) { has_quit_signal = true; }

/// Starts a program with environment variables that make it use this marketplace.
void start(QProcess& program, QStringList command, const PracticeSite& site) {
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    // Keeps arguments that the user has already set. If there are none, `trimmed()` removes the
    // leading space.
    const QString chrome_arguments = environment.value(u"VANTRELLE_CHROME_ARGS"_s) + u' ' + site.chrome_argument();
    environment.insert(u"VANTRELLE_CHROME_ARGS"_s, chrome_arguments.trimmed());
    environment.insert(u"VANTRELLE_MARKETPLACE_HOST"_s, site.host());
    program.setProcessEnvironment(environment);
    program.setProcessChannelMode(QProcess::ForwardedChannels);
    // Needs a command that isn't empty, which `main()` checks. What remains in the list are the
    // program's arguments.
    program.setProgram(command.takeFirst());
    program.setArguments(command);
    QObject::connect(&program, &QProcess::finished, qApp, [](int code) { QCoreApplication::exit(code); });
    QObject::connect(&program, &QProcess::errorOccurred, qApp, [&program](QProcess::ProcessError error) {
        // Other errors are ignored here because a program that crashes also emits `finished`. One
        // that fails to start doesn't, so the event loop has to be ended here.
        if (error != QProcess::FailedToStart) return;
        console::print(program.program() + u": "_s + program.errorString());
        QCoreApplication::exit(EXIT_FAILURE);
    });
    program.start();
}

/// Quits after SIGINT or SIGTERM. Signal handlers can't call Qt, so a timer checks a flag that they set.
void quit_on_signal() {
    std::signal(SIGINT, on_quit_signal);
    std::signal(SIGTERM, on_quit_signal);
    auto* const timer = new QTimer(qApp);
    QObject::connect(timer, &QTimer::timeout, qApp, [] {
        if (has_quit_signal) QCoreApplication::quit();
    });
    timer->start(200);
}

}  // namespace

int main(int argc, char* argv[]) {
    QCoreApplication app(argc, argv);
    QCommandLineParser parser;
    parser.setApplicationDescription(
        u"Runs a practice marketplace that only this computer can reach. Press Ctrl+C to stop it. "
        u"If you give a command, the marketplace also stops when the command ends."_s);
    parser.addOptions(
        {{u"port"_s, u"Port of the marketplace."_s, u"number"_s, u"8744"_s},
         {u"data"_s, u"Folder for saved designs. Without it, they are deleted at the end."_s, u"folder"_s}});
    parser.addPositionalArgument(u"command"_s, u"Program to start with this marketplace."_s, u"[-- command...]"_s);
    parser.addHelpOption();
    parser.process(app);

    try {
        const PracticeSite site(parser.value(u"port"_s).toInt(), parser.value(u"data"_s));
        console::print(u"Practice marketplace: "_s + site.address(u"/"_s));
        console::print(u"Sign in as "_s + PracticeSite::EMAIL + u" with the password \""_s + PracticeSite::PASSWORD +
                       u"\"."_s);
        console::print(u"Chrome needs this argument to open it: "_s + site.chrome_argument());
        quit_on_signal();
        // Declared after `site`, so it is destroyed first.
        QProcess program;
        if (!parser.positionalArguments().isEmpty()) start(program, parser.positionalArguments(), site);
        const int code = app.exec();
        // After a signal, the command may still be running and gets time to shut down while the
        // site still exists. If it ended by itself, there is no wait.
        program.terminate();
        if (program.state() != QProcess::NotRunning) program.waitForFinished(EXIT_TIMEOUT_MS);
        return code;
    } catch (const std::exception& error) {
        console::print(QString::fromUtf8(error.what()));
        return EXIT_FAILURE;
    }
}
