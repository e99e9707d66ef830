// Measures the card list with thousands of listings: loading time, how long bulk actions block the window, memory, and
// scrolling. There are 50 templates, and a third of the listings have artwork.
#include "bench_main.h"
#include "foundation/app_paths.h"
#include "foundation/task_pools.h"
#include "gui_times.h"
#include "queue/automation_queue.h"
#include "services/stored_login.h"
#include "store/artwork/artwork.h"
#include "store/records/store_settings.h"
#include "support/control.h"
#include "uploader/app_context.h"
#include "uploader/card_list.h"
#include "uploader/uploader_page.h"
#include "widgets/desktop.h"
#include "widgets/text_fields.h"

#include <QApplication>
#include <QDialog>
#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QScrollBar>

#include <stdexcept>

using namespace Qt::StringLiterals;

namespace {

// The second field of statm is the number of resident memory pages. The factor assumes pages of 4
// KiB: 25,600 pages give 100 MB. Without the file the result is 0.
double resident_megabytes() {
    QFile status(u"/proc/self/statm"_s);
    return status.open(QIODevice::ReadOnly) ? status.readAll().split(' ').at(1).toDouble() * 4 / 1024 : 0;
}

/// Creates an artwork with its thumbnail, as if an earlier session had shown it.
QString make_artwork(int number) {
    const QString folder = QDir::homePath() + u"/art/"_s;
    const QString path = folder + QString::number(number) + u".png"_s;
    // Both list sizes run in the same home folder, so the second run finds the pictures of the
    // first and creates only those that are new.
    if (QFile::exists(path)) return path;
    const QString first = folder + u"first.png"_s;
    // Only one picture is drawn and scaled down. All others are copies of it and of its thumbnail,
    // which keeps the preparation short with thousands of listings.
    if (!QFile::exists(first)) {
        QDir().mkpath(folder + u"thumbnails"_s);
        QImage image(artwork::RECOMMENDED_SIZE, QImage::Format_Mono);
        image.fill(1);
        image.save(first, "PNG");
        // Called for the thumbnail file that is copied below, so it has to come after the picture
        // is saved.
        artwork::thumbnail(first);
    }
    QFile::copy(first, path);
    QFile::copy(artwork::thumbnail_file(first), artwork::thumbnail_file(path));
    return path;
}

// Replaces the templates file with templates numbered from 0 to count - 1. The benchmark calls it
// again with 51 while the page exists, which adds template_50 to the ones the cards use.
void store_templates(int count) {
    Json templates = Json::object();
    for (int i = 0; i < count; ++i)
        templates["template_" + std::to_string(i)] = json::parse(
            QByteArray(
                R"({"name": "Shirts %1", "products": {"STANDARD_TSHIRT": {"enabled": true, "markets": ["US"]}}})")
                .replace("%1", QByteArray::number(i)));
    QFile file(AppPaths::TEMPLATES_FILE());
    if (!file.open(QIODevice::WriteOnly)) throw std::runtime_error("The templates file can't be written.");
    file.write(QByteArray::fromStdString(templates.dump()));
}

void store_cards(int count) {
    // Cards from the run with another list size would otherwise stay in the database. If there is
    // no file yet, nothing happens.
    QFile::remove(AppPaths::DB_FILE());
    CardRecord record;
    // All cards share these texts. They contain "moon" but not "moons", which the two searches
    // rely on.
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS)
            record.texts.set_text(language, field, u"Night cat on the moon "_s.repeated(2) + language_name(language));
    QList<StoredCard> cards;
    for (int i = 1; i <= count; ++i) {
        // The record is reused for every card, so the path has to be emptied again for cards
        // without artwork.
        record.image_path = i % 3 == 0 ? make_artwork(i) : QString();
        // The remainder matches the 50 stored templates: card_73 gets template_23, and card_100
        // gets template_0.
        record.template_id = u"template_%1"_s.arg(i % 50);
        cards.append({u"card_%1"_s.arg(i), i, record});
    }
    DatabaseManager(AppPaths::DB_FILE()).save_many_cards(cards);
}

void use_list(benchmark::State& state) {
    const auto count = static_cast<int>(state.range(0));
    // Accepts every dialog at once. Otherwise a question asked by a bulk action would wait for a
    // user.
    desktop().run_dialog = [](QDialog&) { return QDialog::Accepted; };
    store_templates(50);
    store_cards(count);
    for (auto _ : state) {
        const ConsoleRedirect redirect;
        AppContext context;
        AUTO_SAVE_ON_EXIT.write(context.settings, true);
        UploaderPage page(context);
        page.resize(1240, 800);
        page.show();
        const double memory = resident_megabytes();

        QElapsedTimer total;
        total.start();
        // The pause is the longest single turn of the event loop, while load_s is the whole time
        // until all cards are in the deck and no modal window is open.
        state.counters["load_pause_ms"] =
            run_until([&] { return context.deck.cards().size() == count && !QApplication::activeModalWidget(); });
        state.counters["load_s"] = static_cast<double>(total.elapsed()) / 1000;
        // Work left in the pools would otherwise slow down the first frames of scrolling.
        run_until(pools::all_idle);

        QScrollBar& bar = *page.findChild<CardList*>()->verticalScrollBar();
        double slowest = 0;
        int frames = 0;
        QElapsedTimer scrolling;
        scrolling.start();
        // The first 400 frames move by 60 pixels each, 24,000 in total, and only they count for
        // the slowest frame. After that the list moves by whole pages, to reach its end sooner.
        // The maximum is read again for each frame because it may change during scrolling. A list
        // that ends within 400 frames gets no scroll_frame_ms.
        for (; bar.value() < bar.maximum(); ++frames) {
            QElapsedTimer frame;
            frame.start();
            bar.setValue(bar.value() + (frames < 400 ? 60 : bar.pageStep()));
            QCoreApplication::processEvents();
            if (frames < 400) slowest = std::max(slowest, static_cast<double>(frame.nsecsElapsed()) / 1e6);
            if (frames == 400) state.counters["scroll_frame_ms"] = static_cast<double>(scrolling.elapsed()) / 400;
        }
        state.counters["slowest_frame_ms"] = slowest;
        run_until(pools::all_idle);
        // Growth since the page was first shown, read after the whole list has been scrolled
        // through and the pools are idle.
        state.counters["MB"] = resident_megabytes() - memory;

        state.counters["expand_ms"] = longest_block_of([&] { click(page, u"Expand All"_s); });
        state.counters["collapse_ms"] = longest_block_of([&] { click(page, u"Collapse All"_s); });
        // The bulk actions further down work on this selection, so it has to come before them.
        state.counters["select_ms"] = longest_block_of([&] { click(page, u"Select All"_s); });
        auto* const search = page.findChild<SearchLineEdit*>();
        state.counters["search_ms"] = longest_block_of([&] { search->setText(u"moon"_s); });
        state.counters["search_nothing_ms"] = longest_block_of([&] { search->setText(u"moons"_s); });
        // Not measured. It removes the search, so that the filter starts with the full list.
        search->clear();
        state.counters["filter_ms"] = longest_block_of([&] { click(page, u"Show Only Listings In Edit Mode"_s); });
        click(page, u"Show All Listings"_s);
        state.counters["copy_ms"] = longest_block_of([&] { click(page, u"Bulk Copy to Selected"_s); });
        // Each use directly follows the action that it reverts, so its time belongs to that
        // action, and the next step finds the listings as they were.
        const auto undo = [&] { click(page, u"Undo"_s); };
        state.counters["undo_copy_ms"] = longest_block_of(undo);
        state.counters["apply_ms"] =
            longest_block_of([&] { click(page, u"Apply this Title (EN) to all other selected listings"_s); });
        click(page, u"Expand or collapse this listing"_s);
        // The button is looked up before the measurement, so this counter contains only the click
        // and its effects.
        auto& apply_template = control(page, u"Apply this Template to all other selected listings"_s);
        state.counters["apply_template_ms"] = longest_block_of([&] { apply_template.click(); });
        // Gives every card a Design ID first, so that the reset has something to clear and its
        // undo something to restore.
        for (Card* const card : context.deck.cards()) card->apply_design_id(u"B0ABCDEFGH"_s);
        state.counters["reset_ms"] =
            longest_block_of([&] { click(page, u"Clear edit links and status for all selected listings"_s); });
        state.counters["undo_reset_ms"] = longest_block_of(undo);
        state.counters["delete_ms"] = longest_block_of([&] { click(page, u"Delete Selected"_s); });
        state.counters["undo_delete_ms"] = longest_block_of(undo);
        // The file changes while the page exists. Hiding and showing the page then measures how it
        // deals with the additional template.
        store_templates(51);
        state.counters["templates_ms"] = longest_block_of([&] {
            page.hide();
            page.show();
        });
        state.counters["new_ms"] = longest_block_of([&] { click(page, u"New Listing"_s); });
        page.prepare_for_shutdown();
        QElapsedTimer saving;
        // The timer starts after the preparation for the shutdown and is read before the saver is
        // closed, so only the page's own saving counts.
        saving.start();
        page.save(Page::CloseReason::ByUser);
        state.counters["save_at_end_ms"] = static_cast<double>(saving.elapsed());
        context.saver.close();
    }
}

// One iteration per size, because a run changes what was stored: it adds a template and a listing.
// The preparation stands before the loop and wouldn't be repeated for a second iteration.
BENCHMARK(use_list)->Arg(1000)->Arg(10000)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace

int main(int argc, char* argv[]) { return run_benchmarks(argc, argv); }
