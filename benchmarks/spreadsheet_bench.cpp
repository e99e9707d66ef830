// Measures the import and export of a workbook with 5,000 listings. The environment variable LISTINGS can name another
// workbook.
#include "exchange/sheets/excel_export_worker.h"
#include "exchange/sheets/excel_import_worker.h"
#include "foundation/app_paths.h"
#include "foundation/icon_cache.h"
#include "measure.h"
#include "support/fake_user.h"
#include "support/test_home.h"
#include "uploader/app_context.h"
#include "uploader/spreadsheet_actions.h"
#include "uploader/uploader_page.h"

#include <benchmark/benchmark.h>

#include <QApplication>
#include <QDir>

using namespace Qt::StringLiterals;

namespace {

// Shared by the imports and exports that the benchmarks call directly.
const TaskControl CONTROL({}, {});
constexpr int COUNT = 5000;

// The texts differ by listing and language but not by field. Listing 7 has "Night cat 7 on the
// moon, text 2" in all fields of language 2.
QList<CardRecord> listings() {
    QList<CardRecord> records;
    for (int i = 0; i < COUNT; ++i) {
        CardRecord record;
        record.image_path = u"/home/seller/art/%1.png"_s.arg(i);
        for (int language = 0; language < LANGUAGE_COUNT; ++language)
            for (const Field field : FIELDS)
                record.texts.set_text(language, field, u"Night cat %1 on the moon, text %2"_s.arg(i).arg(language));
        records.append(record);
    }
    return records;
}

// Creates the workbook only if there is no file at the path, so later benchmarks of the same run
// reuse it. This also applies to a path from LISTINGS: if nothing exists there, the generated
// listings are written to it.
QString workbook() {
    const QString given = qEnvironmentVariable("LISTINGS");
    const QString path = given.isEmpty() ? QDir::homePath() + u"/listings.xlsx"_s : given;
    if (!QFile::exists(path)) ExcelExportWorker(listings(), path).run(CONTROL);
    return path;
}

// The workbook is prepared before the loop, so that generating it isn't part of the measured time.
void import(benchmark::State& state) {
    const QString path = workbook();
    for (auto _ : state) state.counters["listings"] = double(ExcelImportWorker(path).run(CONTROL).listings.size());
}

// Reads the records back from the workbook, so a workbook named by LISTINGS also decides what is
// exported. Each round writes to the same export file.
void write(benchmark::State& state) {
    const QList<CardRecord> records = ExcelImportWorker(workbook()).run(CONTROL).listings;
    for (auto _ : state) ExcelExportWorker(records, QDir::homePath() + u"/export.xlsx"_s).run(CONTROL);
}

/// Measures the time from the first card until all are in the list and until all are stored, and how long the window is
/// blocked at most.
void create_cards(benchmark::State& state) {
    const QString path = workbook();
    for (auto _ : state) {
        // Has to come before the context is created. Cards left from the previous round would
        // otherwise end the waits below at once.
        QFile::remove(AppPaths::DB_FILE());
        const ConsoleRedirect redirect;
        FakeUser user;
        AppContext context;
        UploaderPage page(context);
        page.resize(1240, 800);
        page.show();
        run_until(pools::all_idle);

        page.findChild<SpreadsheetActions*>()->start_import_process(path);
        // Covers the reading of the workbook up to the first card. The clock starts only
        // afterwards, so this phase counts for the longest pause but not for the two durations.
        const double before = run_until([&] { return !context.deck.cards().isEmpty(); });
        QElapsedTimer since;
        since.start();
        const double creating = run_until([&] { return context.deck.cards().size() >= COUNT; });
        state.counters["listed_s"] = static_cast<double>(since.elapsed()) / 1000;
        // The first dialog that the fake user records marks the end of storing. The clock keeps
        // running from the first card, so stored_s includes listed_s.
        const double saving = run_until([&] { return !user.dialogs.isEmpty(); });
        state.counters["stored_s"] = static_cast<double>(since.elapsed()) / 1000;
        state.counters["pause_ms"] = std::max({before, creating, saving});
    }
}

BENCHMARK(import)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(7);
BENCHMARK(write)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(7);
BENCHMARK(create_cards)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(3);

}  // namespace

// The order matters: the test home comes before the folders are created in it, and the platform is
// chosen before QApplication reads it.
int main(int argc, char** argv) {
    const TestHome home;
    if (!qEnvironmentVariableIsSet("DISPLAY")) qputenv("QT_QPA_PLATFORM", "offscreen");
    AppPaths::init_dirs();
    const QApplication application(argc, argv);
    QIcon::setThemeSearchPaths({u":/icons"_s});
    IconCache::initialize();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
