// Measures the first thumbnail of a print-size artwork, which is read, scaled and saved.
#include "print_artwork.h"
#include "store/artwork/artwork.h"

#include <benchmark/benchmark.h>

#include <thread>
#include <vector>

using namespace Qt::StringLiterals;

namespace {

// If there is no thumbnail yet, the removal just fails and the result is ignored.
void forget_thumbnail(const QString& path) { QFile::remove(artwork::thumbnail_file(path)); }

void first_thumbnail(benchmark::State& state, const QString& path) {
    forget_thumbnail(path);
    // The work runs in a child process, but the files it writes stay. That is why each round below
    // removes the thumbnail again, with the clock stopped.
    state.counters["peak_mb"] = peak_mb([&path] { artwork::decode(path); });
    for (auto _ : state) {
        state.PauseTiming();
        forget_thumbnail(path);
        state.ResumeTiming();
        if (artwork::decode(path).thumbnail.isNull()) state.SkipWithError("No thumbnail was created.");
    }
}

void print_size(benchmark::State& state) { first_thumbnail(state, artwork_file()); }

void side_of_16000(benchmark::State& state) {
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"large.png"_s);
    {
        // At one byte per pixel, the image takes 256 MB. The block frees it before the
        // measurement, which forks this process.
        QImage image(16000, 16000, QImage::Format_Grayscale8);
        image.fill(90);
        image.save(path);
    }
    first_thumbnail(state, path);
}

/// Creates several thumbnails at once, as the import of a folder does.
void eight_at_a_time(benchmark::State& state) {
    const QTemporaryDir folder;
    std::vector<QString> paths;
    // The artwork is drawn at most once, since artwork_file() remembers its path. Each thread gets
    // a copy of its own.
    for (int i = 0; i < 8; ++i) {
        paths.push_back(folder.filePath(u"%1.png"_s.arg(i)));
        QFile::copy(artwork_file(), paths.back());
    }
    // The threads are joined when the vector is destroyed, so the function returns only after all
    // eight are done. Until then, the paths must not change, because the threads refer to them.
    const auto make_all = [&paths] {
        std::vector<std::jthread> threads;
        for (const QString& path : paths) threads.emplace_back([&path] { artwork::decode(path); });
    };
    state.counters["peak_mb"] = peak_mb(make_all);
    for (auto _ : state) make_all();
}

BENCHMARK(print_size)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);
BENCHMARK(side_of_16000)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(1);
BENCHMARK(eight_at_a_time)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(3);

}  // namespace

BENCHMARK_MAIN();
