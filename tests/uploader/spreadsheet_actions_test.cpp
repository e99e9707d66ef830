/*
 * Tests importing listings from Excel files, exporting selected ones, saving the template file,
 * and dropping a spreadsheet on a page. The fixture builds the card list, its database and the
 * actions directly, without an uploader page, and a FakeUser stands for the person choosing paths
 * and reading dialogs. A typical test writes a workbook to the sheet path, starts an import, and
 * takes the resulting dialog, whose message sums up the import and whose details list the
 * problems. Imports finish in the background, so results are awaited before the card list or the
 * database is compared.
 */
#include "uploader/spreadsheet_actions.h"
#include "exchange/sheets/excel_export_worker.h"
#include "exchange/sheets/excel_import_worker.h"
#include "exchange/sheets/text_workbook.h"
#include "foundation/app_paths.h"
#include "foundation/clock.h"
#include "queue/queue_harness.h"
#include "store/list/card_history.h"
#include "store/list/card_saver.h"
#include "support/disk.h"
#include "support/fake_user.h"
#include "support/shown.h"
#include "support/wait.h"
#include "uploader/excel_drop.h"
#include "widgets/import_progress_dialog.h"

#include <gtest/gtest.h>

#include <QCloseEvent>
#include <QDir>
#include <QDragEnterEvent>
#include <QImage>
#include <QMimeData>
#include <QPushButton>
#include <QSettings>
#include <QTest>
#include <QTextEdit>
#include <QWindow>

using namespace Qt::StringLiterals;

namespace {

class SpreadsheetActionsTest : public testing::Test {
protected:
    // The members, sheet among them, are initialized before this body runs, so the path can be
    // used here. Removing the file keeps a workbook left by an earlier test from being imported.
    SpreadsheetActionsTest() {
        AppPaths::init_dirs();
        QFile::remove(sheet);
        put_picture(image());
    }
    // Resets the clock that the export test replaces, then waits for the background tasks while
    // the members they may use still exist, since members are destroyed after this body.
    ~SpreadsheetActionsTest() override {
        clock_time::set_source({});
        wait_for(pools::all_idle);
    }

    static QString image() { return QDir::homePath() + u"/design.png"_s; }
    /// Returns listings that can be uploaded.
    static QList<CardRecord> listings(int count) {
        QList<CardRecord> records;
        for (int i = 1; i <= count; ++i) {
            CardRecord record;
            record.image_path = image();
            record.template_name = CUSTOM_SETTINGS_NAME;
            record.texts.set_text(ENGLISH, Field::Brand, u"Paws"_s);
            record.texts.set_text(ENGLISH, Field::Title, u"Dog %1"_s.arg(i));
            records.append(record);
        }
        return records;
    }
    // Calls the exporter directly instead of through the actions, so the file exists on return and
    // no dialog is left to take.
    void write_sheet(int count) const { ExcelExportWorker(listings(count), sheet).run(TaskControl({}, {})); }
    // Waits for a dialog and removes the oldest one, so successive calls return the dialogs in the
    // order shown. Throws on a timeout because takeFirst() needs a non-empty list.
    FakeUser::Shown take_dialog() {
        if (!wait_for([&] { return !user.dialogs.isEmpty(); })) throw std::runtime_error("No dialog was shown.");
        return user.dialogs.takeFirst();
    }

    FakeUser user;
    QSettings settings{AppPaths::APP_SETTINGS(), QSettings::IniFormat};
    CardSaver saver{AppPaths::DB_FILE(), settings};
    CardDeck deck{settings, saver};
    QWidget page;
    CardHistory history{deck};
    TemplateStore templates{AppPaths::TEMPLATES_FILE()};
    RunEligibility eligibility{settings, deck, templates};
    // Built from the objects above, so it has to stay declared after them: members are created
    // from top to bottom and destroyed in reverse.
    SpreadsheetActions actions{deck, history, eligibility, &page};
    const QString sheet = QDir::homePath() + u"/listings.xlsx"_s;
};

}  // namespace

TEST_F(SpreadsheetActionsTest, CreatesAndStoresCardForEachRow) {
    // Three cards are there first, so the last of the 120 imported ones has to be number 123.
    deck.add_new_cards(-1, {CardRecord(), CardRecord(), CardRecord()});
    write_sheet(120);
    user.chosen_path = sheet;
    actions.start_import_process();
    EXPECT_EQ(take_dialog().message, u"Successfully imported and created 120 new listings."_s);
    ASSERT_EQ(deck.cards().size(), 123);
    EXPECT_EQ(deck.cards().last()->text(ENGLISH, Field::Title), u"Dog 120"_s);
    EXPECT_EQ(deck.cards().last()->number(), 123);
    // Opens the database anew at each attempt, since the cards may reach it after the dialog is
    // shown.
    EXPECT_TRUE(wait_for([] { return DatabaseManager(AppPaths::DB_FILE()).card_ids().size() == 123; }));
    EXPECT_TRUE(wait_for([&] { return page.findChildren<QDialog*>().isEmpty(); })) << "the progress dialog has closed";
}

TEST_F(SpreadsheetActionsTest, ListsProblemsOfImportedListings) {
    QList<CardRecord> records = listings(9);
    records[1].image_path = QDir::homePath() + u"/gone.png"_s;
    records[1].template_name = u"Tees"_s;
    records[2].texts.set_text(ENGLISH, Field::Title, QString(74, u'x'));
    for (int i = 3; i < 8; ++i) records[i].texts.set_text(ENGLISH, Field::Description, u"Too short"_s);
    // Listing #8 has both a small image and, from the loop above, a short description. It appears
    // under two problems but counts once: #2, #3 and #4 to #8 make 7.
    records[7].image_path = QDir::homePath() + u"/small.png"_s;
    ASSERT_TRUE(QImage(100, 100, QImage::Format_RGB32).save(records[7].image_path));
    ExcelExportWorker(records, sheet).run(TaskControl({}, {}));
    actions.start_import_process(sheet);
    const FakeUser::Shown first = take_dialog();
    EXPECT_EQ(first.message, u"9 listings imported.\n7 need attention:"_s);
    EXPECT_EQ(
        first.details.split(u'\n'),
        QStringList({u"Image not found: #2"_s, u"Image smaller than 4500x5400 px: #8"_s, u"No template \"Tees\": #2"_s,
                     u"Title (EN) is too long: #3"_s, u"Description (EN) is too short: #4 to #8"_s}));
    // The first import's cards are still in the list, so the same nine rows become #10 to #18 and
    // are reported as duplicates, yet they are still imported.
    actions.start_import_process(sheet);
    EXPECT_EQ(take_dialog().message,
              u"9 listings imported.\n#10 to #18 have the same title and image as listings that were already in the "
              "list.\n7 need attention:"_s);
}

TEST_F(SpreadsheetActionsTest, ListsWhatRunAllWouldRefuse) {
    templates.set(u"t"_s,
                  TemplateRecord(json::parse(
                      R"({"name": "Tees", "products": {"tee": {"enabled": true, "markets": ["US", "DE", "FR"]}}})")));
    templates.refresh();
    deck.set_templates(templates.list());
    QList<CardRecord> records = listings(8);
    for (int i = 1; i <= 5; ++i) records[i].template_name = u"Tees"_s;
    // The template needs German and French texts for its markets. Listing #2 gets both and passes,
    // #6 gets French and lacks German, and #3 to #5 lack both. With the missing template of #7 and
    // the missing image of #8, that makes 6; #1 keeps its custom settings and passes.
    records[1].texts.copy(ENGLISH, {language_index(u"de"_s), language_index(u"fr"_s)});
    records[5].texts.copy(ENGLISH, {language_index(u"fr"_s)});
    records[6].template_name.clear();
    records[7].image_path.clear();
    ExcelExportWorker(records, sheet).run(TaskControl({}, {}));
    actions.start_import_process(sheet);
    const FakeUser::Shown summary = take_dialog();
    EXPECT_EQ(summary.message, u"8 listings imported.\n6 need attention:"_s);
    EXPECT_EQ(summary.details.split(u'\n'),
              QStringList({u"Brand or Title missing in German: #6"_s, u"No image: #8"_s, u"No template: #7"_s,
                           u"Brand or Title missing in German, French: #3 to #5"_s}));
}

TEST_F(SpreadsheetActionsTest, NamesIgnoredColumns) {
    // Of these headings, Description and Bullet Point 1_en are reported as ignored; Notes and the
    // empty heading are not, though both have a value in the second row.
    QStringList names{u"Title_en"_s, u"Description"_s, u"Bullet Point 1_en"_s, u"Notes"_s, u""_s};
    QStringList row{u"Dog"_s, u"A gift"_s, u"soft"_s, u"none"_s, u"beside"_s};
    const auto import_message = [&] {
        TextWorkbook workbook(names);
        workbook.add_row({u"Cat"_s});
        workbook.add_row(row);
        workbook.save(sheet);
        actions.start_import_process(sheet);
        return take_dialog().message;
    };
    EXPECT_EQ(import_message(),
              u"2 listings imported.\nIgnored unsupported columns: \"Description\", \"Bullet "
              "Point 1_en\".\n2 need attention:"_s);
    // Five names are listed before the rest is counted: Description, Bullet Point 1_en and Price 1
    // to 3, which leaves Price 4 and 5 as the "2 more".
    for (int i = 1; i <= 5; ++i) {
        names.append(u"Price %1"_s.arg(i));
        row.append(u"20"_s);
    }
    EXPECT_TRUE(import_message().contains(u"\"Price 3\" and 2 more."_s));
}

/// Without auto-save, the list starts empty, so sellers may import a workbook again and upload its listings twice.
TEST_F(SpreadsheetActionsTest, ReportsListingsUploadedBefore) {
    write_sheet(3);
    const struct {
        const char* name;
        QStringList sent_at;  // time of each listing's upload; empty if never uploaded
        QString message;
    } cases[] = {
        {"never", {{}, {}, {}}, u"Successfully imported and created 3 new listings."_s},
        {"one of them", {u"2026-12-23T22:07:48.123456"_s, {}, {}}, u"#1 was uploaded on 23 Dec 2026."_s},
        {"on one day",
         {u"2026-12-23T22:07:48.123456"_s, u"2026-12-23T09:00:00"_s, {}},
         u"#1, #2 were uploaded on 23 Dec 2026."_s},
        {"on two days",
         {u"2026-12-23T22:07:48"_s, u"2026-11-02T09:00:00"_s, {}},
         u"#1, #2 were uploaded before, most recently on 23 Dec 2026."_s},
        {"all", {u"2026-12-23"_s, u"2026-12-23"_s, u"2026-12-23"_s}, u"All of them were uploaded on 23 Dec 2026."_s},
    };
    for (const auto& [name, sent_at, expected] : cases) {
        SCOPED_TRACE(name);
        QList<CardRecord> records = listings(3);
        for (int i = 0; i < 3; ++i) {
            records[i].design.sent_at = sent_at[i].isEmpty() ? QString() : sent_at[i];
            // The workbook holds no upload times, so the import has to find them in the database.
            // The ids are the same in each case, so these records take the place of the previous
            // case's.
            DatabaseManager(AppPaths::DB_FILE()).save_card(u"earlier_%1"_s.arg(i), i, records[i]);
        }
        actions.start_import_process(sheet);
        EXPECT_TRUE(take_dialog().message.endsWith(expected));
        // Empties the list so that the next import starts at #1 and isn't reported as a duplicate
        // of this one.
        deck.remove(deck.cards());
    }
}

TEST_F(SpreadsheetActionsTest, ClosesProgressDialogsOfSimultaneousImports) {
    write_sheet(120);
    actions.start_import_process(sheet);
    actions.start_import_process(sheet);
    EXPECT_TRUE(wait_for([&] { return deck.cards().size() == 240; }));
    EXPECT_TRUE(wait_for([&] { return page.findChildren<QDialog*>().isEmpty(); }));
}

/// Cancels the import while the file is read, while cards are created, and while they are stored and checked.
TEST_F(SpreadsheetActionsTest, CancelledImportLeavesNoCards) {
    deck.add_new_cards(-1, {CardRecord()});
    write_sheet(120);
    // One card is in the list already, so a size above 0 is reached at once, while the file may
    // still be read; above 50 means at least 50 imported cards, and above 120 means all 120 have
    // been created.
    for (const qsizetype created : {0, 50, 120}) {
        actions.start_import_process(sheet);
        ASSERT_TRUE(wait_for([&] { return deck.cards().size() > created; }));
        auto* const progress_dialog = page.findChild<ImportProgressDialog*>();
        ASSERT_TRUE(progress_dialog);
        // Runs from the event loop, and with the dialog as context it is dropped if the dialog is
        // deleted first.
        QTimer::singleShot(0, progress_dialog, [progress_dialog, created] {
            QCloseEvent close;  // simulates clicking the window's close button
            if (created == 0)
                QCoreApplication::sendEvent(progress_dialog->windowHandle(), &close);
            else if (created == 50)
                progress_dialog->findChild<QPushButton*>()->click();
            else
                QTest::keyClick(progress_dialog, Qt::Key_Escape);
        });
        EXPECT_TRUE(wait_for([&] { return !page.findChild<ImportProgressDialog*>(); }));
        EXPECT_TRUE(wait_for(pools::all_idle));
        EXPECT_EQ(deck.cards().size(), 1);
        EXPECT_FALSE(history.can_undo());
    }
    EXPECT_TRUE(user.dialogs.isEmpty());
    EXPECT_TRUE(wait_for([] { return DatabaseManager(AppPaths::DB_FILE()).card_ids().size() == 1; }));
}

TEST_F(SpreadsheetActionsTest, ReportsUnusableFiles) {
    actions.start_import_process();  // the user cancels the file dialog
    actions.start_import_process(sheet);
    EXPECT_EQ(take_dialog().message, u"The selected file could not be found."_s);
    put(sheet, "Title;Brand");
    actions.start_import_process(sheet);
    EXPECT_TRUE(take_dialog().details.startsWith(u"An error occurred during Excel import: The file is not an Excel"_s));
    // This workbook opens but has unknown headings and no rows, which is reported differently from
    // a file that isn't a workbook.
    TextWorkbook({u"Name"_s, u"Street"_s}).save(sheet);
    actions.start_import_process(sheet);
    EXPECT_EQ(take_dialog().message, u"The selected Excel file is empty or could not be read."_s);
    EXPECT_TRUE(deck.cards().isEmpty());
    EXPECT_TRUE(wait_for([&] { return page.findChildren<QDialog*>().isEmpty(); }));
}

TEST_F(SpreadsheetActionsTest, ReportsThatCardsCouldNotBeStored) {
    if (!FullDisk::is_supported()) GTEST_SKIP();
    write_sheet(3);
    // Comes after the workbook has been written, which needs disk space too. The imported cards
    // stay in the list although they can't be stored.
    const FullDisk full;
    actions.start_import_process(sheet);
    EXPECT_TRUE(take_dialog().details.startsWith(u"The import could not be written"_s));
    EXPECT_EQ(deck.cards().size(), 3);
}

TEST_F(SpreadsheetActionsTest, ExportsTheSelectedCards) {
    actions.start_export_process();
    EXPECT_EQ(take_dialog().title, u"No Listings Selected"_s);
    const QList<Card*> cards = deck.add_new_cards(-1, listings(3));
    cards[0]->set_selected(true);
    cards[2]->set_selected(true);
    // Fixes the time, which becomes part of the exported file's name.
    clock_time::set_source([] {
        const QDateTime time(QDate(2026, 3, 5), QTime(14, 7, 9));
        return clock_time::TimePoint(std::chrono::milliseconds(time.toMSecsSinceEpoch()));
    });
    user.chosen_path = QDir::homePath() + u"/Excel"_s;
    actions.start_export_process();
    EXPECT_EQ(take_dialog().title, u"Export Failed"_s) << "the folder doesn't exist";

    QDir().mkpath(user.chosen_path);
    actions.start_export_process();
    // Selected after the export has started, so this card must not be in the file: the message
    // still counts 2.
    cards[1]->set_selected(true);
    const FakeUser::Shown done = take_dialog();
    EXPECT_EQ(done.message, u"2 selected listings have been exported."_s);
    const QString path = user.chosen_path + u"/Vantrelle_Export_2026-03-05_14-07-09.xlsx"_s;
    EXPECT_TRUE(done.details.endsWith(path)) << done.details.toStdString();
    EXPECT_EQ(ExcelImportWorker(path).run(TaskControl({}, {})).listings, (QList{listings(3)[0], listings(3)[2]}));
}

TEST_F(SpreadsheetActionsTest, ReportsWhyTemplateCouldNotBeSaved) {
    user.chosen_path = QDir::homePath();
    actions.download_template_file();
    EXPECT_EQ(take_dialog().title, u"Success"_s);
    EXPECT_EQ(user.links, QList{QUrl::fromLocalFile(user.chosen_path)});
    user.chosen_path += u"/missing"_s;
    actions.download_template_file();
    EXPECT_EQ(take_dialog().title, u"File System Error"_s);
    if (QFileInfo(u"/sys"_s).isDir()) {
        user.chosen_path = u"/sys"_s;  // not writable, even for root
        actions.download_template_file();
        EXPECT_EQ(take_dialog().title, u"Permission Denied"_s);
    }
}

TEST(ExcelDropTest, AcceptsOnlyTheFirstSpreadsheet) {
    const QString folder = QDir::homePath() + u"/drop"_s;
    QDir().mkpath(folder + u"/folder.xlsx"_s);
    put(folder + u"/a.png"_s, "x");
    put(folder + u"/b.XLSX"_s, "x");
    put(folder + u"/c.xls"_s, "x");
    const auto drag = [&](const QStringList& names, const QString& removed_during_drag = {}) {
        QMimeData data;
        // The web address comes first and ends in .xlsx, but isn't a local file, so it must be
        // passed over.
        QList<QUrl> urls{QUrl(u"https://example.com/a.xlsx"_s)};
        for (const QString& name : names) urls.append(QUrl::fromLocalFile(folder + u'/' + name));
        data.setUrls(urls);
        QWidget page;
        page.resize(400, 300);
        QTextEdit text(&page);  // without the ExcelDrop overlay, this field would insert the name of a dropped file
        show_active(page);
        ExcelDrop overlay(&page);
        QString dropped;
        QObject::connect(&overlay, &ExcelDrop::dropped, &page, [&](const QString& path) { dropped = path; });
        QDragEnterEvent enter({9, 9}, Qt::CopyAction, &data, Qt::LeftButton, {});
        // Sent to the text field, the widget under the pointer, so the overlay has to intercept
        // it.
        QCoreApplication::sendEvent(text.viewport(), &enter);
        if (!overlay.isVisible()) return dropped;
        EXPECT_EQ(overlay.geometry(), QRect(20, 20, 360, 260));
        QFile::remove(folder + u'/' + removed_during_drag);
        QDragMoveEvent move({10, 10}, Qt::CopyAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(text.viewport(), &move);
        QDropEvent drop({9, 9}, Qt::CopyAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(text.viewport(), &drop);
        EXPECT_EQ(text.toPlainText(), QString());
        EXPECT_FALSE(overlay.isVisible());
        return dropped;
    };
    // Passes over the picture and the folder named like a workbook, ignores the case of the
    // extension, and takes b.XLSX before c.xls.
    EXPECT_EQ(drag({u"a.png"_s, u"folder.xlsx"_s, u"b.XLSX"_s, u"c.xls"_s}), folder + u"/b.XLSX"_s);
    EXPECT_EQ(drag({u"a.png"_s, u"folder.xlsx"_s, u"gone.xlsx"_s}), QString());
    EXPECT_EQ(drag({u"c.xls"_s}, u"c.xls"_s), folder + u"/c.xls"_s) << "the import reports the missing file";
}
