// Measures the prices and colors on the Settings page: opening their tab, typing a price and clicking a color. Each
// time lasts until the page has been painted, in milliseconds. One frame of the screen takes 16 ms.
#include "app/main_window.h"
#include "bench_main.h"
#include "gui_times.h"
#include "settings/settings_page.h"
#include "support/control.h"
#include "widgets/color_button.h"
#include "widgets/number_box.h"

#include <QApplication>
#include <QKeyEvent>
#include <QTabWidget>

using namespace Qt::StringLiterals;

namespace {

void edit_prices(benchmark::State& state) {
    for (auto _ : state) {
        const ConsoleRedirect redirect;
        MainWindow window;
        window.resize(1320, 900);
        window.show();
        process_events_for(1000);
        click(window, u"Settings"_s);
        process_events_for(1000);

        const auto& page = *window.findChild<SettingsPage*>();
        auto& tabs = *page.findChild<QTabWidget*>();
        const auto open_tab = [&tabs](const QString& title) {
            for (int i = 0; i < tabs.count(); ++i)
                if (tabs.tabText(i) == title) tabs.setCurrentIndex(i);
        };
        state.counters["open_ms"] = time_of([&] { open_tab(u"Customization"_s); });
        process_events_for(500);
        measure(state, "reopen", [&](int round) { open_tab(round % 2 ? u"Customization"_s : u"General"_s); });

        auto& price = *page.findChild<PriceBox*>();
        price.setFocus();
        measure(state, "key", [&price](int round) {
            if (round % 4 == 0) price.selectAll();
            QKeyEvent key(QEvent::KeyPress, Qt::Key_2, Qt::NoModifier, u"2"_s);
            QApplication::sendEvent(&price, &key);
        });
        measure(state, "color", [&page](int) { page.findChild<ColorButton*>()->click(); });
        auto& raise_all = control(page, u"Raise all prices"_s);
        measure(state, "raise_all", [&raise_all](int) { raise_all.click(); });
    }
}

BENCHMARK(edit_prices)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace

int main(int argc, char* argv[]) { return run_benchmarks(argc, argv); }
