// A seller's plan for a season: 5,000 listings out of a workbook, into the list, and into a workbook again. LISTINGS
// names a workbook to read in place of the one that is made here.
#include "foundation/app_paths.h"
#include "measure.h"
#include "store/card_deck.h"
#include "store/card_saver.h"
#include "store/sheets/excel_export_worker.h"
#include "store/sheets/excel_import_worker.h"
#include "support/test_home.h"

#include <benchmark/benchmark.h>

#include <QApplication>
#include <QDir>

using namespace Qt::StringLiterals;

namespace {

const TaskControl CONTROL({}, {});

QList<CardRecord> listings() {
    QList<CardRecord> records;
    for (int i = 0; i < 5000; ++i) {
        CardRecord record;
        record.image_path = u"/home/seller/art/%1.png"_s.arg(i);
        for (int language = 0; language < LANGUAGE_COUNT; ++language)
            for (const Field field : FIELDS)
                record.texts.set_text(language, field, u"Night cat %1 on the moon, text %2"_s.arg(i).arg(language));
        records.append(record);
    }
    return records;
}

QString workbook() {
    const QString given = qEnvironmentVariable("LISTINGS");
    const QString path = given.isEmpty() ? QDir::homePath() + u"/listings.xlsx"_s : given;
    if (!QFile::exists(path)) ExcelExportWorker(listings(), path).run(CONTROL);
    return path;
}

void import(benchmark::State& state) {
    const QString path = workbook();
    for (auto _ : state) state.counters["listings"] = double(ExcelImportWorker(path).run(CONTROL).size());
}

void write(benchmark::State& state) {
    const QList<CardRecord> records = ExcelImportWorker(workbook()).run(CONTROL);
    for (auto _ : state) ExcelExportWorker(records, QDir::homePath() + u"/export.xlsx"_s).run(CONTROL);
}

BENCHMARK(import)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(7);
BENCHMARK(write)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(7);

}  // namespace

int main(int argc, char** argv) {
    const TestHome home;
    const QCoreApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
