// Measures the time from a click on a page's button until that page has been painted, with ten thousand cards that were
// all scrolled into view before. One frame of the screen takes 16 ms.
#include "app/main_window.h"
#include "bench_main.h"
#include "foundation/app_paths.h"
#include "store/database/database_manager.h"
#include "store/records/store_settings.h"
#include "support/control.h"
#include "support/wait.h"
#include "uploader/card_list.h"

#include <QApplication>
#include <QScrollBar>

#include <utility>

using namespace Qt::StringLiterals;

namespace {

constexpr int CARDS = 10'000;

void store_cards() {
    CardRecord record;
    record.texts.set_text(0, Field::Title, u"Night cat on the moon"_s);
    QList<StoredCard> cards;
    for (int number = 1; number <= CARDS; ++number) cards.append({u"card_%1"_s.arg(number), number, record});
    DatabaseManager(AppPaths::DB_FILE()).save_many_cards(cards);
    QSettings settings(AppPaths::APP_SETTINGS(), QSettings::IniFormat);
    AUTO_SAVE_ON_EXIT.write(settings, true);
}

/// Waits until the sidebar's animation has ended and the list has been laid out.
void settle() {
    const QDeadlineTimer deadline(400);
    wait_for([&] { return deadline.hasExpired(); });
}

void switch_pages(benchmark::State& state) {
    store_cards();
    MainWindow window;
    window.show();
    const auto& list = *window.findChild<CardList*>();
    const CardDeck& deck = window.context().deck;
    wait_for([&] { return deck.cards().size() == CARDS && !QApplication::activeModalWidget(); });
    QScrollBar& bar = *list.verticalScrollBar();
    wait_for([&] { return bar.maximum() > 0; });
    while (bar.value() < bar.maximum()) bar.setValue(bar.value() + bar.pageStep());
    auto* next = &control(window, u"Settings"_s);
    auto* other = &control(window, u"Uploader"_s);
    for (auto _ : state) {
        state.PauseTiming();
        settle();
        state.ResumeTiming();
        next->click();
        QCoreApplication::processEvents();
        std::swap(next, other);
    }
}

BENCHMARK(switch_pages)->Iterations(20)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char* argv[]) { return run_benchmarks(argc, argv); }
