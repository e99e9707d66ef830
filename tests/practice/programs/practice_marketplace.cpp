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

std::atomic<bool> asked_to_end = false;

void ask_to_end(int) { asked_to_end = true; }

constexpr int wait_for_program_ms = 30000;

/// The program that shall work on this marketplace, told so by its environment.
void start(QProcess& program, QStringList command, const PracticeSite& site) {
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    const QString chrome_arguments = environment.value(u"VANTRELLE_CHROME_ARGS"_s) + u' ' + site.chrome_argument();
    environment.insert(u"VANTRELLE_CHROME_ARGS"_s, chrome_arguments.trimmed());
    environment.insert(u"VANTRELLE_MARKETPLACE_HOST"_s, site.host());
    program.setProcessEnvironment(environment);
    program.setProcessChannelMode(QProcess::ForwardedChannels);
    program.setProgram(command.takeFirst());
    program.setArguments(command);
    QObject::connect(&program, &QProcess::finished, qApp, [](int code) { QCoreApplication::exit(code); });
    QObject::connect(&program, &QProcess::errorOccurred, qApp, [&program](QProcess::ProcessError error) {
        if (error != QProcess::FailedToStart) return;
        console::print(program.program() + u": "_s + program.errorString());
        QCoreApplication::exit(EXIT_FAILURE);
    });
    program.start();
}

/// Signals arrive between any two instructions; the event loop looks for one now and then.
void end_when_asked() {
    std::signal(SIGINT, ask_to_end);
    std::signal(SIGTERM, ask_to_end);
    auto* const timer = new QTimer(qApp);
    QObject::connect(timer, &QTimer::timeout, qApp, [] {
        if (asked_to_end) QCoreApplication::quit();
    });
    timer->start(200);
}

}  // namespace

int main(int argc, char* argv[]) {
    QCoreApplication app(argc, argv);
    QCommandLineParser parser;
    parser.setApplicationDescription(
        u"A marketplace to practise on, for this computer alone. Ends when the command does, or on Ctrl+C."_s);
    parser.addOptions(
        {{u"port"_s, u"Where it listens."_s, u"number"_s, u"8744"_s},
         {u"data"_s, u"Where it keeps its designs; without one they are lost at its end."_s, u"folder"_s}});
    parser.addPositionalArgument(u"command"_s, u"A program to start on this marketplace."_s, u"[-- command...]"_s);
    parser.addHelpOption();
    parser.process(app);

    try {
        const PracticeSite site(parser.value(u"port"_s).toInt(), parser.value(u"data"_s));
        console::print(u"Practice marketplace: "_s + site.address(u"/"_s));
        console::print(u"Sign in as "_s + PracticeSite::EMAIL + u" with the password \""_s + PracticeSite::PASSWORD +
                       u"\"."_s);
        console::print(u"For Chrome: "_s + site.chrome_argument());
        end_when_asked();
        QProcess program;
        if (!parser.positionalArguments().isEmpty()) start(program, parser.positionalArguments(), site);
        const int code = app.exec();
        program.terminate();
        if (program.state() != QProcess::NotRunning) program.waitForFinished(wait_for_program_ms);
        return code;
    } catch (const std::exception& error) {
        console::print(QString::fromUtf8(error.what()));
        return EXIT_FAILURE;
    }
}
