// What a seller with a thousand listings feels: how long the list takes to fill, how long the window doesn't answer
// meanwhile, what a card weighs, and how smoothly the list scrolls.

#include "cards/card_host.h"
#include "foundation/app_paths.h"
#include "foundation/icon_cache.h"
#include "foundation/task_pools.h"
#include "measure.h"
#include "store/artwork.h"
#include "support/test_home.h"
#include "uploader/card_list.h"
#include "uploader/card_loader.h"

#include <benchmark/benchmark.h>

#include <QApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QFileInfo>
#include <QScrollBar>

using namespace Qt::StringLiterals;

namespace {

constexpr int CARDS = 1000;

class IdleHost : public CardHost {
public:
    bool is_queued_or_running(const CardWidget&) const override { return false; }
    void toggle_pause_from_card(CardWidget&) override {}
};

double resident_kilobytes() {
    QFile status(u"/proc/self/statm"_s);
    return status.open(QIODevice::ReadOnly) ? status.readAll().split(' ').at(1).toDouble() * 4 : 0;
}

/// A thousand artworks with their thumbnails, as an earlier session left them.
QList<StoredCard> make_cards() {
    const QString folder = QDir::homePath() + u"/art/"_s;
    QDir().mkpath(folder + u"thumbnails"_s);
    QImage image(artwork::RECOMMENDED_SIZE, QImage::Format_Mono);
    image.fill(1);
    image.save(folder + u"0.png"_s, "PNG");
    artwork::thumbnail(folder + u"0.png"_s);
    QList<StoredCard> cards;
    for (int i = 0; i < CARDS; ++i) {
        const QString path = folder + QString::number(i) + u".png"_s;
        if (i > 0) {
            QFile::copy(folder + u"0.png"_s, path);
            QFile::copy(artwork::thumbnail_file(folder + u"0.png"_s), artwork::thumbnail_file(path));
        }
        CardRecord record;
        record.image_path = path;
        for (int language = 0; language < LANGUAGE_COUNT; ++language)
            for (const Field field : FIELDS)
                record.texts.set_text(language, field, u"Night cat on the moon "_s.repeated(4));
        cards.append({u"card_%1"_s.arg(i), i, record});
    }
    return cards;
}

void fill_and_scroll(benchmark::State& state) {
    const QList<StoredCard> stored = make_cards();
    for (auto _ : state) {
        IdleHost host;
        QSettings settings(AppPaths::APP_SETTINGS(), QSettings::IniFormat);
        CardSaver saver(std::make_unique<DatabaseManager>(AppPaths::DB_FILE()));
        CardList list(host, settings, saver);
        list.resize(1240, 800);
        list.show();
        QCoreApplication::processEvents();
        const double memory = resident_kilobytes();

        QElapsedTimer total;
        total.start();
        CardLoader loader(list);
        bool finished = false;
        QObject::connect(&loader, &CardLoader::finished, &list, [&finished] { finished = true; });
        loader.start(stored);
        state.counters["longest_pause_ms"] = run_until([&] { return finished && pools::all_idle(); });
        state.counters["total_s"] = static_cast<double>(total.elapsed()) / 1000;
        state.counters["KB_per_card"] = (resident_kilobytes() - memory) / CARDS;

        constexpr int FRAMES = 200;
        QElapsedTimer scrolling;
        scrolling.start();
        for (int frame = 0; frame < FRAMES; ++frame) {
            list.verticalScrollBar()->setValue(frame * 60);
            QCoreApplication::processEvents();
        }
        state.counters["scroll_frame_ms"] = static_cast<double>(scrolling.elapsed()) / FRAMES;
    }
}

}  // namespace

int main(int argc, char* argv[]) {
    const TestHome home;
    if (!qEnvironmentVariableIsSet("DISPLAY")) qputenv("QT_QPA_PLATFORM", "offscreen");
    AppPaths::init_dirs();
    QApplication app(argc, argv);
    IconCache::initialize();
    benchmark::RegisterBenchmark("fill_and_scroll", fill_and_scroll)->Iterations(1)->Unit(benchmark::kMillisecond);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
