// Measures the time from the program's start until its window has been painted, without cards and with a thousand.
#include "app/failed_start.h"
#include "app/main_window.h"
#include "app/start_up.h"
#include "foundation/app_paths.h"
#include "store/database/database_manager.h"
#include "support/test_home.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QEvent>
#include <QProcess>
#include <QTimer>

using namespace Qt::StringLiterals;

namespace {

// The benchmark starts its own executable with this argument, which makes the new process behave
// as the program.
constexpr auto AS_PROGRAM = "--as-program";

/// Ends the program once its window has been painted.
class FirstPaint : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject* watched, QEvent* event) override {
        // The window appears on the screen only after this event has been handled.
        if (event->type() == QEvent::Paint && qobject_cast<MainWindow*>(watched))
            QTimer::singleShot(0, this, [] { flush_logs_and_exit(0); });
        // Lets the event continue to the window. Returning true would swallow the paint.
        return false;
    }
};

// Qt calls this while the application object is being constructed, in both processes. Without the
// argument, as in the measuring process, it does nothing. The filter sits on the application and
// therefore sees the events of all objects in its thread, and qApp owns it.
void watch_for_first_paint() {
    if (QCoreApplication::arguments().contains(QLatin1StringView(AS_PROGRAM)))
        qApp->installEventFilter(new FirstPaint(qApp));
}

// Numbers start at 1. A count of 0 saves an empty list. Each text is the 22-character phrase four
// times, 88 characters in all.
void store_cards(int count) {
    CardRecord record;
    record.image_path = u"/no/such/artwork.png"_s;
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS)
            record.texts.set_text(language, field, u"Night cat on the moon "_s.repeated(4));
    QList<StoredCard> cards;
    for (int number = 1; number <= count; ++number) cards.append({u"card_%1"_s.arg(number), number, record});
    DatabaseManager(AppPaths::DB_FILE()).save_many_cards(cards);
}

// The case without cards is registered first, so it runs before the thousand cards are stored.
void first_paint(benchmark::State& state) {
    store_cards(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        // Blocks until the other process has ended, so the measured time covers its launch, its
        // first paint and its exit. The result is negative if it can't be started or crashes.
        const int code = QProcess::execute(QCoreApplication::applicationFilePath(), {QLatin1StringView(AS_PROGRAM)});
        if (code != 0) state.SkipWithError("The program didn't start.");
    }
}

}  // namespace

Q_COREAPP_STARTUP_FUNCTION(watch_for_first_paint)

BENCHMARK(first_paint)
    ->ArgName("cards")
    ->Arg(0)
    ->Arg(1000)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->Iterations(10);

int main(int argc, char* argv[]) {
    // Must come first: the process that acts as the program leaves here and never creates a test
    // home or benchmarks of its own.
    if (argc > 1 && argv[1] == std::string_view(AS_PROGRAM)) return run_program(argc, argv);
    const TestHome home;
    // This process has no windows itself. The started program inherits the variable and needs it
    // where there is no display.
    if (!qEnvironmentVariableIsSet("DISPLAY")) qputenv("QT_QPA_PLATFORM", "offscreen");
    const QCoreApplication app(argc, argv);
    AppPaths::init_dirs();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
