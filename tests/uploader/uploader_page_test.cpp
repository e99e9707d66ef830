/*
 * Drives the listing page through its buttons and fields, then checks the shown cards, the
 * recorded dialogs and the data on disk. A test usually fills the database with store() first,
 * because open_page() and open_page_with() start a page that loads it in the background. For this
 * reason, results of loading and saving are awaited with wait_for(). All tests share the fixture's
 * page, context, settings and user: user.answer decides how a dialog ends, and user.dialogs keeps
 * what was shown. Calling end_program() closes the page the regular way, whereas opening a page
 * over a running one counts as an unexpected exit.
 */
#include "exchange/restore.h"
#include "support/find.h"
#include "support/sent.h"
#include "support/store_format.h"
#include "uploader/uploader_page_fixture.h"
#include "widgets/empty_state_widget.h"

#include <QComboBox>
#include <QScrollBar>
#include <QTextDocumentFragment>

#include <SQLiteCpp/SQLiteCpp.h>

// Without a readable database, the page must still offer a list to work in, report the problem a
// single time and admit on closing that the texts weren't stored.
TEST_F(UploaderPageTest, WorksWithoutUsableDatabase) {
    QDir().mkpath(AppPaths::DB_FILE());  // a folder at this path simulates an unreadable file
    open_page();
    ASSERT_TRUE(wait_for([&] { return dialog_count(u"Database Load Failed"_s) == 1; }));
    click(*page, u"Create First Listing"_s);
    type_title(0, u"Mug"_s);
    click(*page, u"New Listing"_s);
    // New listings go to the front. The first one has no title yet, so only the separator is seen
    // before "Mug".
    EXPECT_EQ(shown_titles(), u", Mug");
    click(widget(0), u"Delete this listing"_s);
    EXPECT_EQ(shown_titles(), u"Mug");
    // save() returns one text per problem. value(0) gives an empty string if there is none, so the
    // check fails instead of reading beyond the end of the list.
    EXPECT_TRUE(page->save(Page::CloseReason::ByUser).value(0).startsWith(u"One listing could not be saved: "_s))
        << "closing reports unsaved cards and the reason";
    // This is still the dialog from loading. The failed save is handed back by save() and must not
    // open a second one.
    EXPECT_EQ(user.dialogs.size(), 1);
}

TEST_F(UploaderPageTest, LoadsListingsOnceOtherProgramUnlocksThem) {
    store({u"Tee"_s, u"Mug"_s});
    // This connection plays the other program. The last argument is its busy timeout: BEGIN
    // EXCLUSIVE waits up to 5000 ms for a lock instead of failing at once.
    SQLite::Database other(AppPaths::DB_FILE().toStdString(), SQLite::OPEN_READWRITE, 5000);
    other.exec("BEGIN EXCLUSIVE");
    open_page();
    ASSERT_TRUE(wait_for([&] { return dialog_count(u"Listings Not Loaded Yet"_s) == 1; }));
    // Nothing is shown yet, but there are stored listings, so the notice about an empty list would
    // be wrong here.
    EXPECT_FALSE(page->findChild<EmptyStateWidget*>()->isVisible());
    click(*page, u"New Listing"_s);
    type_title(0, u"Cap"_s);
    other.exec("ROLLBACK");
    // The card typed during the wait stays in front, and the loaded ones follow it in their stored
    // order.
    EXPECT_TRUE(wait_for([&] { return shown_titles() == u"Cap, Tee, Mug"; })) << shown_titles().toStdString();
    EXPECT_EQ(user.dialogs.size(), 1);
    end_program();
    // The merged order must reach the disk too, although "Cap" was created before the page knew
    // the stored cards.
    EXPECT_EQ(titles_of(stored()), u"Cap, Tee, Mug");
}

TEST_F(UploaderPageTest, LeavesDatabaseOfNewerVersionUnchanged) {
    store({u"Tee"_s});
    set_store_format(AppPaths::DB_FILE(), store_tables::FORMAT + 1);
    // Read after the format was raised, because that step changes the file itself. Comparing all
    // bytes also detects a rewrite that leaves the listings equal.
    const QByteArray newer = contents(AppPaths::DB_FILE());
    open_page();
    ASSERT_TRUE(wait_for([&] { return dialog_count(u"Newer Version Needed"_s) == 1; }));
    // Gives the program something to save. Without a new card, an unchanged file would prove
    // little.
    click(*page, u"New Listing"_s);
    type_title(0, u"Cap"_s);
    end_program();
    EXPECT_EQ(contents(AppPaths::DB_FILE()), newer);
    EXPECT_EQ(user.dialogs.size(), 1);
}

TEST_F(UploaderPageTest, ReportsDamagedPendingChanges) {
    store({u"Tee"_s});
    // The JSON ends within a string, as after an interrupted write. The database next to it is
    // intact, so "Tee" must still load.
    put(pending_changes_path(AppPaths::DB_FILE()), "{ \"half");
    ASSERT_TRUE(open_page_with(u"Tee"_s));
    ASSERT_TRUE(wait_for([&] { return !user.dialogs.isEmpty(); }));
    EXPECT_TRUE(user.dialogs[0].message.contains(u"are lost"_s)) << user.dialogs[0].message.toStdString();
}

TEST_F(UploaderPageTest, ClosesDelayMessageOnceListingsAreLoaded) {
    store({u"Tee"_s});
    SQLite::Database other(AppPaths::DB_FILE().toStdString(), SQLite::OPEN_READWRITE, 5000);
    other.exec("BEGIN EXCLUSIVE");
    bool was_closed = false;
    // Runs while the message is open. Releasing the lock in here lets loading finish, after which
    // the message has to disappear without an answer from the user.
    user.answer = [&](QDialog& dialog) {
        // A QPointer becomes null when the dialog is destroyed, so it can still be tested then,
        // whereas the reference would dangle.
        const QPointer<QDialog> unread(&dialog);
        other.exec("ROLLBACK");
        was_closed = wait_for([&] { return !unread; }, 10);
        return QDialog::Accepted;
    };
    EXPECT_TRUE(open_page_with(u"Tee"_s));
    EXPECT_TRUE(wait_for([&] { return was_closed; }, 10));
    EXPECT_EQ(dialog_count(u"Listings Not Loaded Yet"_s), 1);
}

TEST_F(UploaderPageTest, ShowsEmptyStateOnlyIfListIsEmpty) {
    store({u"Tee"_s});
    open_page();
    const auto& notice = *page->findChild<EmptyStateWidget*>();
    EXPECT_FALSE(notice.isVisible()) << "hidden until the stored listings are loaded";
    ASSERT_TRUE(wait_for([&] { return shown_titles() == u"Tee"; }));
    click(widget(0), u"Delete this listing"_s);
    // Deleting the last card has to bring up the notice as well, not only loading an empty
    // database.
    EXPECT_TRUE(wait_for([&] { return notice.isVisible(); }));
}

TEST_F(UploaderPageTest, LoadsAllCardsExceptDamagedOnes) {
    // The cases build on each other, as both damage the same database. The broken JSON costs one
    // card and leaves Tee and Cap. The renamed column then makes all three rows unreadable, so
    // nothing is left.
    const struct {
        const char* damage;
        QString left;
        int missing;
    } cases[] = {
        {"UPDATE listings SET data_json = '{' WHERE id = 'card_Mug'", u"Tee, Cap"_s, 1},
        {"ALTER TABLE listings RENAME COLUMN data_json TO data", {}, 3},
    };
    store({u"Tee"_s, u"Mug"_s, u"Cap"_s});
    for (const auto& [damage, left, missing] : cases) {
        SCOPED_TRACE(damage);
        SQLite::Database database(AppPaths::DB_FILE().toStdString(), SQLite::OPEN_READWRITE);
        database.exec(damage);
        // Clears the report of the round before, so that dialogs[0] belongs to this one.
        user.dialogs.clear();
        ASSERT_TRUE(open_page_with(left));
        ASSERT_TRUE(wait_for([&] { return !user.dialogs.isEmpty(); }));
        EXPECT_EQ(user.dialogs[0].title, u"Loading Complete with Issues");
        EXPECT_EQ(user.dialogs[0].message, u"%1 listings could not be loaded due to data corruption."_s.arg(missing));
        // Mug's row is unreadable in both cases, so its ID has to be in either report.
        EXPECT_TRUE(user.dialogs[0].details.contains(u"card_Mug"_s));
        end_program();
        EXPECT_EQ(database.execAndGet("SELECT count(*) FROM listings").getInt(), 3) << "damaged rows are kept";
    }
}

TEST_F(UploaderPageTest, ReportsReplacedDamagedDatabase) {
    // Without auto-save the stored cards aren't shown, but a damaged file must be reported all the
    // same.
    for (const bool loads_cards : {true, false}) {
        AUTO_SAVE_ON_EXIT.write(settings, loads_cards);
        user.dialogs.clear();
        // An SQLite file begins with a fixed header, which a run of 'x' lacks, so this can't be
        // opened as a database. It is written in each round because the round before replaced it.
        put(AppPaths::DB_FILE(), QByteArray(5000, 'x'));
        open_page();
        ASSERT_TRUE(wait_for([&] { return !user.dialogs.isEmpty(); })) << loads_cards;
        EXPECT_FALSE(user.dialogs[0].message.contains(u'0')) << "no count of damaged listings if there are none";
        EXPECT_TRUE(user.dialogs[0].details.contains(u"data.db.damaged-"_s));
        close_page();
    }
}

TEST_F(UploaderPageTest, StartsEmptyUnlessAutoSaveIsOn) {
    store({u"Tee"_s, u"Mug"_s});
    AUTO_SAVE_ON_EXIT.write(settings, false);
    open_page();
    bool has_waited = false;
    // No signal tells that nothing happened, so the event loop gets 200 ms in which unwanted cards
    // could appear. With the page as context, the timer can't fire after the page is gone.
    QTimer::singleShot(200, page.get(), [&] { has_waited = true; });
    ASSERT_TRUE(wait_for([&] { return has_waited; }));
    EXPECT_TRUE(cards().isEmpty());
    click(*page, u"Create First Listing"_s);
    type_title(0, u"Cap"_s);
    end_program();
    EXPECT_FALSE(titles_of(stored()).contains(u"Cap"_s)) << "texts are kept only with auto-save";

    // Getting both cards back shows that the start without auto-save only left them out and didn't
    // delete them.
    AUTO_SAVE_ON_EXIT.write(settings, true);
    open_page();
    EXPECT_TRUE(wait_for([&] { return shown_titles() == u"Tee, Mug"; }))
        << shown_titles().toStdString() << ": the empty listing is removed";
    EXPECT_TRUE(user.dialogs.isEmpty());
}

TEST_F(UploaderPageTest, ScrollsToNewListing) {
    // Six cards make the list taller than its view. With fewer, card 0 might never leave the view
    // and the test couldn't see any scrolling.
    store({u"Tee"_s, u"Mug"_s, u"Cap"_s, u"Bag"_s, u"Pin"_s, u"Cup"_s});
    ASSERT_TRUE(open_page_with(u"Tee, Mug, Cap, Bag, Pin, Cup"_s));
    QScrollBar& bar = *find_list().verticalScrollBar();
    // The scroll range can grow while cards are being laid out, so the bar is moved to the current
    // maximum on every check until card 0 is out of view.
    ASSERT_TRUE(wait_for([&] {
        bar.setValue(bar.maximum());
        return bar.value() > 0 && !is_in_view(0);
    }));
    click(*page, u"New Listing"_s);
    EXPECT_TRUE(wait_for([&] { return cards().size() == 7 && is_in_view(0); }));
    // The keys go to the widget that has the focus. The text arrives in the Brand field only if
    // the new card took the focus by itself.
    QTest::keyClicks(page->focusWidget(), u"Best Socks"_s);
    EXPECT_EQ(cards()[0]->text(0, Field::Brand), u"Best Socks");

    ASSERT_TRUE(wait_for([&] { return !is_in_view(1); })) << "the new listing is expanded and fills the view";
    // The copy is placed right behind its source, at index 1. That position was out of view
    // before, so seeing it now proves that the list scrolled.
    click(widget(0), u"Duplicate this listing"_s);
    EXPECT_TRUE(wait_for([&] { return cards().size() == 8 && is_in_view(1); }));
}

TEST_F(UploaderPageTest, SelectsFilteredListingsOnly) {
    store({u"Tee"_s, u"Mug"_s, u"Teapot"_s});
    ASSERT_TRUE(open_page_with(u"Tee, Mug, Teapot"_s));
    // Compares the exact list of visible indexes, so a surplus card fails just like a missing one.
    // A card scrolled out of view looks the same as a filtered one, so this needs a list short
    // enough to fit.
    const auto shows = [this](const QList<int>& indexes) {
        return wait_for([&] {
            QList<int> seen;
            for (int i = 0; i < cards().size(); ++i)
                if (is_in_view(i)) seen.append(i);
            return seen == indexes;
        });
    };
    // Labels may contain rich text and line breaks, so each is reduced to plain text with single
    // spaces. Only the beginning is compared, which means that "Selected: 2" would also accept
    // "Selected: 20".
    const auto counts = [this](const QString& text) {
        return wait_for([&] {
            return std::ranges::any_of(page->findChildren<QLabel*>(), [&](const QLabel* label) {
                return QTextDocumentFragment::fromHtml(label->text()).toPlainText().simplified().startsWith(text);
            });
        });
    };
    auto& search = control<QLineEdit>(*page, u"Search by Brand or Title"_s);
    // Spaces and capitals must not matter: " TE " finds Tee and Teapot, but not Mug.
    QTest::keyClicks(&search, u" TE "_s);
    EXPECT_TRUE(shows({0, 2}));
    EXPECT_TRUE(counts(u"Total: 3 Shown: 2 Selected: 0"_s));
    click(*page, u"Select All"_s);
    // Mug is filtered out at this moment, so Select All has to leave it unselected.
    EXPECT_EQ(context->deck.selected_cards(), (QList{cards()[0], cards()[2]}));

    // Mug fails as well but doesn't match the search. The status filter alone would show 1 and 2,
    // and both filters together show only 2.
    for (const int failed : {1, 2}) cards()[failed]->set_status(CardStatus::Failed);
    click(*page, u"Show Failed, Cancelled, or Skipped Listings"_s);
    EXPECT_TRUE(shows({2})) << "failed and matches the search";
    // Tee and Teapot are still selected. Tee hasn't failed, so it is the hidden one.
    EXPECT_TRUE(counts(u"Total: 3 Shown: 1 Selected: 2 (1 hidden)"_s));
    cards()[2]->set_status(CardStatus::Success);
    // Rejecting the question keeps both selected cards, which the following steps still need.
    user.answer = [](QDialog&) { return QDialog::Rejected; };
    click(*page, u"Delete Selected"_s);
    EXPECT_TRUE(user.dialogs.last().message.endsWith(u"One of them is hidden by the filter."_s));
    EXPECT_TRUE(shows({2})) << "a card stays visible when its status changes";
    // The title of Teapot goes to the hidden Tee, because that card is selected. Mug isn't and
    // keeps its own title.
    click(widget(2), u"Apply this Title (EN) to all other selected listings"_s);
    EXPECT_EQ(shown_titles(), u"Teapot, Mug, Teapot"_s) << "bulk actions include hidden cards";

    // Escape clears the search. Teapot has succeeded in the meantime, so Mug is the one card that
    // the status filter still finds.
    QTest::keyClick(&search, Qt::Key_Escape);
    EXPECT_TRUE(shows({1})) << "the status filter is still active";
    click(*page, u"Deselect All"_s);
    EXPECT_TRUE(context->deck.selected_cards().isEmpty());
    click(*page, u"Show All Listings"_s);
    EXPECT_TRUE(shows({0, 1, 2}));
    // The text has no "Shown" part if no filter is active.
    EXPECT_TRUE(counts(u"Total: 3 Selected: 0"_s));
}

/// After the first click, the next listing moves under the mouse pointer. The second click must not delete it.
TEST_F(UploaderPageTest, DoubleClickDeletesOnlyOneListing) {
    store({u"Tee"_s, u"Mug"_s, u"Cap"_s});
    ASSERT_TRUE(open_page_with(u"Tee, Mug, Cap"_s));
    const auto& button = control(widget(0), u"Delete this listing"_s);
    // Taken before the first click, because the button disappears together with its card, and in
    // page coordinates, because the second click needs the same place.
    const QPoint place = button.mapTo(page.get(), button.rect().center());
    // Clicks are sent to the window and not to the button, so Qt delivers them to whatever is
    // under the pointer, as with a real mouse.
    QTest::mouseClick(page->windowHandle(), Qt::LeftButton, {}, place);
    // Waits until the next card lies under the pointer. Otherwise the second click could hit
    // nothing and the test would pass without proving anything.
    ASSERT_TRUE(
        wait_for([&] { return shown_titles() == u"Mug, Cap" && widget(0).isAncestorOf(page->childAt(place)); }));
    // After each click, QTest moves its clock forward by this interval to keep clicks apart.
    // Taking the step back makes the next click the second half of a double click.
    QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
    QTest::mouseClick(page->windowHandle(), Qt::LeftButton, {}, place);
    EXPECT_EQ(shown_titles(), u"Mug, Cap");
}

TEST_F(UploaderPageTest, PressingSpaceTwiceOnSelectAllKeepsSelection) {
    store({u"Tee"_s, u"Mug"_s});
    ASSERT_TRUE(open_page_with(u"Tee, Mug"_s));
    auto& select_all = control(*page, u"Select All"_s);
    select_all.setFocus();
    QTest::keyClick(&select_all, Qt::Key_Space);
    // The button is disabled once everything is selected, and Qt then passes the focus on. The
    // second Space goes to the next widget, which must not be one that clears the selection.
    ASSERT_TRUE(wait_for([&] { return !select_all.isEnabled(); }));
    QTest::keyClick(page->focusWidget(), Qt::Key_Space);
    EXPECT_EQ(context->deck.selected_cards().size(), 2);
}

TEST_F(UploaderPageTest, DeletesSelectedCardsOnlyIfConfirmed) {
    store({u"Tee"_s, u"Mug"_s});
    ASSERT_TRUE(open_page_with(u"Tee, Mug"_s));
    // Clicks a button in the dialog instead of returning a fixed result, so the test also covers
    // what the button is connected to. The result is then the one that the click caused.
    const auto press = [this](const char* button) {
        user.answer = [button](QDialog& dialog) {
            dialog.show();
            QTest::mouseClick(&find<QPushButton>(dialog, button), Qt::LeftButton);
            return dialog.result();
        };
    };
    click(*page, u"Select All"_s);
    press("CancelButton");
    click(*page, u"Delete Selected"_s);
    // Cancelling keeps the cards and their selection, so Delete Selected can be pressed again
    // below without selecting anew.
    EXPECT_EQ(shown_titles(), u"Tee, Mug");
    press("ConfirmButton");
    click(*page, u"Delete Selected"_s);
    EXPECT_EQ(user.dialogs.last().message, u"Are you sure you want to delete 2 selected listings?");
    EXPECT_TRUE(cards().isEmpty());
    // The rows are deleted in the background, so the database is checked until it is empty. This
    // also makes sure that Undo has to write them again.
    EXPECT_TRUE(wait_for([] { return stored().isEmpty(); }));
    EXPECT_TRUE(wait_for([&] { return page->findChild<QWidget*>(u"EmptyStateSubtitle"_s)->isVisible(); }));
    click(*page, u"Undo"_s);
    EXPECT_EQ(shown_titles(), u"Tee, Mug");
    // Showing the cards again isn't enough: without new rows they would be missing at the next
    // start.
    EXPECT_TRUE(wait_for([] { return stored().size() == 2; }));
}

TEST_F(UploaderPageTest, ReportsOnCloseThatRestoredListingCouldNotBeSaved) {
    if (!FullDisk::is_supported()) GTEST_SKIP();
    store({u"Tee"_s, u"Mug"_s});
    ASSERT_TRUE(open_page_with(u"Tee, Mug"_s));
    AUTO_SAVE_ON_EXIT.write(settings, false);
    // The saver is already running, so it has to be told about the changed setting.
    context->saver.apply_settings();
    click(widget(0), u"Delete this listing"_s);
    // Writes the deletion while the disk still has space. An empty text means success, so a later
    // failure can only come from the restored card.
    ASSERT_EQ(context->saver.write_all(), QString());
    // The disk stays full until the test ends, so that the save on closing fails too.
    const FullDisk full;
    click(*page, u"Undo"_s);
    // The restored card has to count as unsaved even though auto-save is off. Otherwise it would
    // be lost without a word.
    EXPECT_FALSE(page->save(Page::CloseReason::ByUser).isEmpty());
}

TEST_F(UploaderPageTest, UndoesBulkCopyByKeyboard) {
    store({u"Tee"_s, u"Mug"_s});
    ASSERT_TRUE(open_page_with(u"Tee, Mug"_s));
    // Gives the second card a text of its own in language 1, which the bulk copy overwrites with
    // the card's title "Mug".
    cards()[1]->set_text(1, Field::Title, u"Tasse"_s);
    click(*page, u"Select All"_s);
    // The button isn't enabled at once after the selection changes, and clicking a disabled button
    // does nothing.
    ASSERT_TRUE(wait_for([&] { return control(*page, u"Bulk Copy to Selected"_s).isEnabled(); }));
    click(*page, u"Bulk Copy to Selected"_s);
    EXPECT_EQ(cards()[1]->text(1, Field::Title), u"Mug"_s);
    // Qt handles keyboard shortcuts only in an active window.
    show_active(*page);
    // Keeps the focus out of the text fields, where Ctrl+Z would undo typing in that field instead
    // of the bulk copy.
    page->findChild<QPushButton*>(u"UndoButton"_s)->setFocus();
    QTest::keyClick(page->focusWidget(), Qt::Key_Z, Qt::ControlModifier);
    // One undo covers both cards: the second gets "Tasse" back, and the first, which had no text
    // in this language, is empty again.
    EXPECT_EQ(cards()[1]->text(1, Field::Title), u"Tasse"_s);
    EXPECT_EQ(cards()[0]->text(1, Field::Title), QString());
}

TEST_F(UploaderPageTest, ReloadsTemplatesFileAndKeepsChosenTemplate) {
    const auto write_templates = [](const QByteArray& text) { put(AppPaths::TEMPLATES_FILE(), text); };
    write_templates(R"({"t1": {"name": "Shirts", "products": {}}})");
    CardRecord record = titled(u"Tee"_s);
    record.template_id = u"t1"_s;
    // store() takes nothing but titles, so the card with a template ID is saved directly.
    DatabaseManager(AppPaths::DB_FILE()).save_card(u"card_1"_s, 1, record);
    ASSERT_TRUE(open_page_with(u"Tee"_s));
    click(*page, u"Expand All"_s);
    // Searches for the box on every call, so the result is also right if a reload has created a
    // new one.
    const auto offered = [&] { return control<QComboBox>(widget(0), u"Apply Template"_s).currentText(); };
    EXPECT_EQ(offered(), u"Shirts (0)");

    // The ID is the same and only the name differs. The card's choice depends on the ID, so it now
    // shows the new name.
    write_templates(R"({"t1": {"name": "Tops", "products": {}}})");
    visit_again();
    EXPECT_EQ(offered(), u"Tops (0)");
    // The file ends too early, as if another program were still writing it. The templates read
    // before and the card's choice must both stay.
    write_templates(R"({"t1": )");
    visit_again();
    EXPECT_EQ(offered(), u"Tops (0)");
    EXPECT_EQ(cards()[0]->template_choice(), u"t1");
    // This file is valid but no longer contains t1. Unlike the broken file, it removes the choice,
    // and it does so without a message.
    write_templates("{}");
    visit_again();
    EXPECT_TRUE(cards()[0]->template_choice().isNull());
    EXPECT_TRUE(user.dialogs.isEmpty());
}

TEST_F(UploaderPageTest, ReportsSaveFailureOnceUntilNextSuccess) {
    if (!FullDisk::is_supported()) GTEST_SKIP();
    store({u"Tee"_s});
    ASSERT_TRUE(open_page_with(u"Tee"_s));
    {
        // The disk is full only inside this block. Afterwards the waiting changes can be written.
        const FullDisk full;
        click(*page, u"New Listing"_s);
        ASSERT_TRUE(wait_for([&] { return dialog_count(u"Listings Not Saved"_s) == 1; }));
        click(widget(1), u"Delete this listing"_s);
        EXPECT_TRUE(wait_for([&] { return shown_titles() == u", Tee"; }))
            << "a card that can't be deleted from the database returns to the list";
        // Typed while saving still fails, so this text must be kept in memory and written once
        // there is space again.
        type_title(0, u"Mug"_s);
    }
    EXPECT_TRUE(wait_for([] { return titles_of(stored()) == u"Mug, Tee"; }));
    EXPECT_EQ(dialog_count(u"Listings Not Deleted"_s), 1);
    // Saving failed for the new card and then for its title, but without a success in between
    // there is only one message.
    EXPECT_EQ(dialog_count(u"Listings Not Saved"_s), 1);
    // The successful save above ended the first failure, so this one is new and has to be reported
    // again.
    const FullDisk full_again;
    type_title(0, u"Cup"_s);
    EXPECT_TRUE(wait_for([&] { return dialog_count(u"Listings Not Saved"_s) == 2; }));
}

TEST_F(UploaderPageTest, SavesPendingTemplateChangesBeforeRun) {
    store({u"Tee"_s});
    ASSERT_TRUE(open_page_with(u"Tee"_s));
    const auto run_all = [this] { click(*page, u"Run All"_s); };
    const auto run_one = [this] { click(widget(0), u"Run This Listing"_s); };
    // Both ways to start a run have to write the templates first, so each gets a round with a new
    // template.
    for (const auto& run : std::initializer_list<std::function<void()>>{run_all, run_one}) {
        cards()[0]->choose_template(CUSTOM_SETTINGS_ID);
        const QString id = context->templates.add(TemplateRecord());
        run();
        // Checked without wait_for(), because the file must be complete by the time the click
        // returns.
        EXPECT_TRUE(contents(AppPaths::TEMPLATES_FILE()).contains(id.toUtf8()));
        // Both kinds of start end in a dialog here. Waiting for it keeps one round from running
        // into the next.
        ASSERT_TRUE(wait_for([this] { return !user.dialogs.isEmpty(); }));
        user.dialogs.clear();
    }
}

TEST_F(UploaderPageTest, OpensListingThatCannotRunAndShowsReason) {
    store({u"Tee"_s});
    ASSERT_TRUE(open_page_with(u"Tee"_s));
    control(widget(0), u"Run This Listing"_s).click();
    EXPECT_TRUE(QGuiApplication::overrideCursor()) << "busy pointer while the listing is checked";
    EXPECT_TRUE(wait_for([&] { return dialog_count(u"Template Required"_s) == 1; }));
    // Qt keeps a stack of override cursors and returns null only if it is empty, so a cursor that
    // was set twice and restored once would be noticed.
    EXPECT_FALSE(QGuiApplication::overrideCursor());
    EXPECT_TRUE(cards()[0]->is_open());
}

TEST_F(UploaderPageTest, FocusesMissingTextThatPreventedRun) {
    const QString image = QDir::homePath() + u"/design.png"_s;
    put_picture(image);
    open_page();
    context->deck.add_new_cards(-1, QList<CardRecord>(30));
    // The order matters. Card 29 is out of view at first, and going there scrolls the list down,
    // which puts card 0 out of view for the second round.
    for (const auto& [index, missing] : {std::pair(29, Field::Title), {0, Field::Brand}}) {
        SCOPED_TRACE(index);
        ASSERT_TRUE(wait_for([&] { return !is_in_view(index); }));
        Card& card = *cards()[index];
        card.set_artwork(ArtworkSide::Front, image);
        card.choose_template(CUSTOM_SETTINGS_ID);
        // Fills in the other one of the two fields, so card 29 lacks only its title and card 0
        // only its brand.
        card.set_text(ENGLISH, missing == Field::Title ? Field::Brand : Field::Title, u"Text"_s);
        card.set_language(language_index(u"de"_s));

        user.dialogs.clear();
        click(*page, u"Run All"_s);
        ASSERT_TRUE(wait_for([&] { return dialog_count(u"Brand or Title Required"_s) == 1; }));
        const auto& field = control<QLineEdit>(widget(index), field_name(missing));
        EXPECT_EQ(page->focusWidget(), &field);
        // A field can have the focus while it is scrolled out of view, so a part of it must be
        // visible too.
        EXPECT_FALSE(field.visibleRegion().isEmpty());
        // Completes this card and marks it as done, so the next Run All stops at card 0 and not
        // here again.
        card.set_text(ENGLISH, missing, u"Text"_s);
        card.set_status(CardStatus::Success);
    }
}

/// After a crash, a log-off or a power failure, listings are restored even without auto-save.
TEST_F(UploaderPageTest, RecoversListingsAfterUnexpectedExit) {
    AUTO_SAVE_ON_EXIT.write(settings, false);
    store({u"Tee"_s});
    open_page();
    // The three cards have different outcomes: Mug is online, Cup may be and Cap isn't. This gives
    // the "One" and "one more" in the message.
    CardRecord online = titled(u"Mug"_s);
    online.automation_status = CardStatus::Success;
    CardRecord unconfirmed = titled(u"Cup"_s);
    unconfirmed.automation_status = CardStatus::Unconfirmed;
    context->deck.add_new_cards(-1, {online, titled(u"Cap"_s), unconfirmed});
    // In the first round, a new page replaces the running one without save(), like a crash. In the
    // second, save() is called for a closing system, which must keep the listings recoverable too.
    for (int start = 0; start < 2; ++start) {
        if (start == 1) {
            EXPECT_EQ(page->save(Page::CloseReason::BySystem), QStringList());
        }
        ASSERT_TRUE(open_page_with(u"Mug, Cap, Cup"_s));
        ASSERT_TRUE(wait_for([&] { return dialog_count(u"Listings Restored"_s) == start + 1; }));
        EXPECT_EQ(
            user.dialogs.last().message,
            u"Last time, Vantrelle ended before you closed it. Your 3 listings have been restored. One is already "
            "on the marketplace, one more may be: check there before you run it again."_s);
    }
    // A regular end without auto-save discards the three recovered cards. Only the card stored at
    // the beginning is left.
    end_program();
    EXPECT_EQ(titles_of(stored()), u"Tee"_s);
    open_page();
    EXPECT_TRUE(wait_for([&] { return page->findChild<EmptyStateWidget*>()->isVisible(); }));
    context->deck.add_new_cards(-1, {CardRecord()});
    open_page();
    EXPECT_TRUE(wait_for([&] { return cards().size() == 1; }));
    EXPECT_EQ(user.dialogs.size(), 2) << "no message about an empty listing";
}

TEST_F(UploaderPageTest, ReportsHowManyRecoveredListingsAreOnline) {
    // Covers the wording for each number: a single listing is "It", one of several is "One", and
    // more get a figure.
    const struct {
        QList<CardStatus::Kind> statuses;
        QString expected;
    } cases[] = {
        {{CardStatus::Success}, u"It is already on the marketplace."_s},
        {{CardStatus::Unconfirmed}, u"It may already be on the marketplace: check there before you run it again."_s},
        {{CardStatus::None, CardStatus::None}, u"None of them is on the marketplace yet."_s},
        {{CardStatus::Success, CardStatus::Success}, u"2 are already on the marketplace."_s},
        {{CardStatus::Unconfirmed, CardStatus::None},
         u"One may already be on the marketplace: check there before you run it again."_s},
        {{CardStatus::Success, CardStatus::Unconfirmed, CardStatus::Unconfirmed},
         u"One is already on the marketplace, 2 more may be: check there before you run them again."_s},
    };
    AUTO_SAVE_ON_EXIT.write(settings, false);
    for (const auto& [statuses, expected] : cases) {
        // Each case starts with a new database, so listings of the case before can't be recovered
        // and counted again.
        QFile::remove(AppPaths::DB_FILE());
        open_page();
        QList<CardRecord> records;
        for (const CardStatus::Kind status : statuses) {
            records.append(titled(u"Tee"_s));
            records.last().automation_status = status;
        }
        context->deck.add_new_cards(-1, records);
        user.dialogs.clear();
        // The page is replaced without save(), which counts as an unexpected exit and leads to the
        // recovery.
        open_page();
        ASSERT_TRUE(wait_for([&] { return dialog_count(u"Listings Restored"_s) == 1; }));
        EXPECT_TRUE(user.dialogs.last().message.endsWith(u" restored. "_s + expected))
            << user.dialogs.last().message.toStdString();
        close_page();
    }
}

TEST_F(UploaderPageTest, ClosingBeforeLoadingFinishesKeepsRecoverableListings) {
    AUTO_SAVE_ON_EXIT.write(settings, false);
    open_page();
    context->deck.add_new_cards(-1, {titled(u"Mug"_s)});
    // This page is closed right after it was opened, before it can show the recovered card. The
    // user hasn't seen the card, so closing must not discard it.
    open_page();
    end_program();
    user.dialogs.clear();
    EXPECT_TRUE(open_page_with(u"Mug"_s)) << "recovered although the program was closed before they were shown";
    ASSERT_TRUE(wait_for([&] { return dialog_count(u"Listings Restored"_s) == 1; }));
    EXPECT_TRUE(
        user.dialogs.last().message.endsWith(u"Your listing has been restored. It isn't on the marketplace yet."_s));

    SQLite::Database other(AppPaths::DB_FILE().toStdString(), SQLite::OPEN_READWRITE, 5000);
    // Background tasks may still use the database. Once they are idle, the lock below doesn't have
    // to compete with them.
    EXPECT_TRUE(wait_for(pools::all_idle));
    other.exec("BEGIN EXCLUSIVE");
    open_page();
    context->deck.add_new_cards(-1, {titled(u"Cap"_s)});
    // Makes sure that there is something to lose. Otherwise the close below would not test
    // discarding.
    ASSERT_TRUE(page->has_unsaved_work());
    end_program();
    other.exec("ROLLBACK");
    EXPECT_TRUE(open_page_with(u"Mug"_s)) << "only the new listings are discarded if the database was locked";
}

TEST_F(UploaderPageTest, SavesListingsToNewDatabaseIfOldOneIsDamaged) {
    QStringList titles;
    // Only one of the forty cards is edited below, but the new database must receive all of them.
    for (int i = 0; i < 40; ++i) titles.append(u"Tee %1"_s.arg(i));
    store(titles);
    ASSERT_TRUE(open_page_with(titles.join(u", "_s)));
    // Overwrites the file while the page is open, so the listings now exist only in memory. The
    // edit that follows causes the save that finds the damage.
    put(AppPaths::DB_FILE(), QByteArray(50'000, 'x'));
    cards()[0]->set_text(ENGLISH, Field::Title, u"Mug"_s);
    titles[0] = u"Mug"_s;
    EXPECT_TRUE(wait_for([&] { return dialog_count(u"Database Replaced"_s) == 1; }));
    EXPECT_TRUE(wait_for([&] { return titles_of(stored()) == titles.join(u", "_s); }));
}

TEST_F(UploaderPageTest, KeepsCopyOfTextsSavedByAnotherComputer) {
    store({u"Tee"_s, u"Mug"_s});
    ASSERT_TRUE(open_page_with(u"Tee, Mug"_s));
    // Writes to the file without the page's knowledge, as another computer would: the row now says
    // "Shirt" while the page still shows "Tee".
    DatabaseManager(AppPaths::DB_FILE()).save_card(u"card_Tee"_s, 1, titled(u"Shirt"_s));
    // Changing the other card causes a save, which is when the foreign change is noticed.
    cards()[1]->set_text(ENGLISH, Field::Title, u"Cup"_s);
    ASSERT_TRUE(wait_for([&] { return dialog_count(u"Database Restored"_s) == 1; }));
    EXPECT_TRUE(user.dialogs.last().message.endsWith(
        u"Some listings had different texts in the changed database, so a copy was kept."_s));
    const QStringList copies = QDir(AppPaths::UPLOADER_DIR()).entryList({u"data.db.replaced-*"_s});
    ASSERT_EQ(copies.size(), 1);
    EXPECT_TRUE(user.dialogs.last().details.contains(copies[0]));
    // The texts on this page win. "Shirt" is overwritten by "Tee" and remains only in the copy.
    EXPECT_TRUE(wait_for([&] { return titles_of(stored()) == u"Tee, Cup"; }));
}

TEST_F(UploaderPageTest, KeepsSeparateCopiesOfFilesReplacedWithinOneSecond) {
    store({u"Tee"_s, u"Mug"_s});
    ASSERT_TRUE(open_page_with(u"Tee, Mug"_s));
    // The time is read once, when the lambda is created, and then stands still. Both copies get
    // the same time, so a name made of the time alone would let the second replace the first.
    clock_time::set_source([now = clock_time::now()] { return now; });
    for (const int file : {1, 2}) {
        // Finishes the writes of the round before, so the change that follows meets a file the
        // saver is done with.
        EXPECT_EQ(context->saver.write_all(), QString());
        DatabaseManager(AppPaths::DB_FILE()).save_card(u"card_Tee"_s, 1, titled(u"Shirt %1"_s.arg(file)));
        cards()[1]->set_text(ENGLISH, Field::Title, u"Cup %1"_s.arg(file));
        EXPECT_TRUE(wait_for([&] { return dialog_count(u"Database Restored"_s) == file; }));
    }
    // An empty source brings back the real clock. The frozen one would carry over into later
    // tests.
    clock_time::set_source({});
    EXPECT_EQ(QDir(AppPaths::UPLOADER_DIR()).entryList({u"data.db.replaced-*.zip"_s}).size(), 2);
}

TEST_F(UploaderPageTest, ReportsTextsReplacedDuringCloseAtNextStart) {
    AUTO_SAVE_ON_EXIT.write(settings, true);
    store({u"Tee"_s, u"Mug"_s});
    ASSERT_TRUE(open_page_with(u"Tee, Mug"_s));
    user.answer = [this](QDialog& dialog) {
        const bool is_closing = dialog_count(u"Database Restored"_s) == 1;
        // The first time, the dialog is kept off the screen, so its dismissal doesn't count as
        // reading and it returns at the next start. The second time it is really shown, and after
        // that it must stay away.
        dialog.setAttribute(Qt::WA_DontShowOnScreen, is_closing);
        dialog.reject();  // simulates pressing Escape
        return dialog.result();
    };
    // The function changes the row during the shutdown, when it is too late for a dialog. The
    // count is therefore still 0 right afterwards, and the message has to wait for the next start.
    end_program([] { DatabaseManager(AppPaths::DB_FILE()).save_card(u"card_Tee"_s, 1, titled(u"Shirt"_s)); });
    EXPECT_EQ(dialog_count(u"Database Restored"_s), 0);
    for (const int start : {1, 2}) {
        ASSERT_TRUE(open_page_with(u"Tee, Mug"_s));
        ASSERT_TRUE(wait_for([&] { return dialog_count(u"Database Restored"_s) == start; })) << start;
        end_program();
    }
    ASSERT_TRUE(open_page_with(u"Tee, Mug"_s));
    EXPECT_FALSE(wait_for([&] { return dialog_count(u"Database Restored"_s) > 2; }, 1))
        << "not shown again after the user has read it";
    end_program();
    const QString copy = QDir(AppPaths::UPLOADER_DIR()).entryList({u"data.db.replaced-*"_s}).value(0);
    EXPECT_TRUE(user.dialogs.last().details.contains(copy));
    // Restores the copy to prove that it is a complete backup: it contains the foreign "Shirt" and
    // also "Mug", which nobody changed.
    restore::unpack(
        AppPaths::UPLOADER_DIR() + u'/' + copy, backup_items(), [](auto&) {}, TaskControl({}, {}));
    restore::replace_files();
    EXPECT_EQ(titles_of(stored()), u"Shirt, Mug"_s);
}
