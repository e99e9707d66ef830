// Measures the Templates page with ten thousand cards and fifty templates: selecting another template and typing in its
// name, with all product sections collapsed and expanded. Each time lasts until the page has been painted, in
// milliseconds. One frame of the screen takes 16 ms.
#include "app/main_window.h"
#include "app/pages.h"
#include "bench_main.h"
#include "foundation/app_paths.h"
#include "gui_times.h"
#include "measure.h"
#include "store/database/database_manager.h"
#include "store/records/store_settings.h"
#include "store/templates/editable_template.h"
#include "support/control.h"
#include "templates/templates_page.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QListWidget>

using namespace Qt::StringLiterals;

namespace {

constexpr int CARDS = 10'000;
constexpr int TEMPLATES = 50;

// Fills the files that the window reads at its start, so it must run before the window is created.
void store_work() {
    CardRecord record;
    record.texts.set_text(0, Field::Title, u"Night cat on the moon"_s);
    QList<StoredCard> cards;
    for (int number = 1; number <= CARDS; ++number) cards.append({u"card_%1"_s.arg(number), number, record});
    DatabaseManager(AppPaths::DB_FILE()).save_many_cards(cards);
    QSettings settings(AppPaths::APP_SETTINGS(), QSettings::IniFormat);
    AUTO_SAVE_ON_EXIT.write(settings, true);

    TemplateStore templates(AppPaths::TEMPLATES_FILE());
    const UserPrices prices(AppPaths::PRICES_FILE());
    EditableTemplate editing(prices);
    // One object is edited on and on, so each flip builds on the previous template and neighbors
    // have opposite colors. Even numbers have all markets switched on, odd ones off. Going to the
    // next template thus changes much of the page.
    for (int number = 1; number <= TEMPLATES; ++number) {
        editing.name = u"Shirts %1"_s.arg(number);
        editing.set_all_markets(number % 2 == 0);
        for (EditableProduct& product : editing.products) product.colors.flip();
        templates.add(editing.record());
    }
    // Written once, after all templates have been added.
    templates.save();
}

void edit_templates(benchmark::State& state) {
    store_work();
    for (auto _ : state) {
        const ConsoleRedirect redirect;
        MainWindow window;
        window.show();
        // The cards must be loaded and no dialog open, or the work of starting would be part of
        // the first visit.
        run_until([&] { return window.context().deck.cards().size() == CARDS && !QApplication::activeModalWidget(); });
        state.counters["first_visit_ms"] = time_of([&] { window.show_page(TEMPLATES_PAGE); });
        process_events_for(1500);

        const auto& page = *window.findChild<TemplatesPage*>();
        auto& list = *page.findChild<QListWidget*>();
        auto& name = *page.findChild<QLineEdit*>(u"TemplateNameInput"_s);
        // Round 0 opens row 1, round 48 row 49, and round 49 wraps around to row 0. Consecutive
        // rounds therefore never select the same row.
        const auto open_next = [&](int round) { list.setCurrentRow((round + 1) % TEMPLATES); };
        // Sends the key straight to the name field and returns once it has been handled, so it
        // needs neither the focus nor a real keyboard.
        const auto press_key = [&](int) {
            QKeyEvent key(QEvent::KeyPress, Qt::Key_X, Qt::NoModifier, u"x"_s);
            QApplication::sendEvent(&name, &key);
        };
        measure(state, "open_closed", open_next);
        measure(state, "key_closed", press_key);
        // The two measurements above are repeated with the sections open, so that their difference
        // shows the cost of the visible products.
        auto& expand_all = control(page, u"Expand all product sections"_s);
        state.counters["expand_ms"] = time_of([&expand_all] { expand_all.click(); });
        process_events_for(1000);
        measure(state, "open_expanded", open_next);
        measure(state, "key_expanded", press_key);
        // Lets work left over from the last measured key finish first, since it could otherwise
        // overlap with the save.
        process_events_for(300);
        name.setFocus();
        // Changes the name once more, so that the templates differ from the stored ones when the
        // save is timed.
        press_key(0);
        state.counters["save_ms"] = time_of([&] { window.context().templates.save(); });
    }
}

BENCHMARK(edit_templates)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace

// The application object and the other preparations are left to run_benchmarks, so store_work can
// already use the paths and Qt.
int main(int argc, char* argv[]) { return run_benchmarks(argc, argv); }
