/*
 * Closes the uploader page during a run or with unsaved listings, and checks what it asks, whether
 * it may close and what it stores. Listings are saved to the database first and loaded by the
 * page, then Run All passes their jobs to scripted workers, which finish only when the test tells
 * them to. Questions are answered by a callback that also records the default button and the
 * explanation, so a test can check them after the page has decided.
 */
#include "uploader/uploader_page_fixture.h"

#include <QMessageBox>

namespace {

class ClosingUploaderPage : public UploaderPageTest {
protected:
    /// Opens the page with two listings and starts Run All. The run ends only if the test calls its worker.
    void start_run() {
        StoredLogin(settings).save(u"seller@example.com"_s, u"secret"_s);
        const QString image = QDir::homePath() + u"/design.png"_s;
        put_picture(image);
        for (const QString& title : {u"Tee"_s, u"Mug"_s}) {
            CardRecord record = titled(title);
            record.image_path = image;
            record.template_id = CUSTOM_SETTINGS_ID;
            record.texts.set_text(0, Field::Brand, u"Brand"_s);
            DatabaseManager(AppPaths::DB_FILE()).save_card(u"card_"_s + title, title == u"Tee" ? 1 : 2, record);
        }
        EXPECT_TRUE(open_page_with(u"Tee, Mug"_s));
        // Has to be set before Run All is clicked, so that the queue gets scripted workers from
        // the start. The test shares ownership of each worker and can still inspect it when the
        // queue has let go of it.
        page->findChild<AutomationQueue*>()->set_worker_factory([this](const auto&, CardJob job, auto pause) {
            workers.push_back(std::make_shared<ScriptedWorker>(std::move(job), browser(), std::move(pause)));
            return workers.back();
        });
        click(*page, u"Run All"_s);
        // The run starts some time after the click, and a worker can't be told its result before
        // it has run. Throwing ends the whole test, whereas a failed ASSERT would only leave this
        // helper.
        if (!wait_for([&] { return !workers.empty() && workers[0]->has_run; }))
            throw std::runtime_error("Run All never began.");
    }
    FakeBrowser& browser() const { return static_cast<FakeBrowser&>(*context->browser); }

    /// Presses a button in the question that the page asks before it closes. Returns whether the page may close.
    bool answer_close_question(const QString& pressed) {
        // Reads the default button and the explanation before the click, which ends the dialog and
        // determines its result.
        user.answer = [&](QDialog& dialog) {
            dialog.show();
            for (const auto* const button : dialog.findChildren<QPushButton*>())
                if (button->isDefault()) default_button = button->text();
            if (const auto* const box = qobject_cast<QMessageBox*>(&dialog)) consequences = box->informativeText();
            click(dialog, pressed);
            return dialog.result();
        };
        const bool may_close = page->confirm_close();
        // Removes the callback, so that later dialogs don't overwrite what was recorded here.
        user.answer = {};
        return may_close;
    }

    std::vector<std::shared_ptr<ScriptedWorker>> workers;
    // This and the next field describe the last question answered. They keep their old values if
    // the page closes without asking.
    QString default_button;
    QString consequences;
};

}  // namespace

TEST_F(ClosingUploaderPage, StoresStatusesWhenClosedDuringRun) {
    start_run();
    EXPECT_TRUE(page->is_using_browser());

    // The first worker reports its result while the program is ending. The page has to take this
    // late result into account before the listings are stored.
    end_program([&] { workers[0]->fail(MAYBE_SUBMITTED, FailureKind::Unconfirmed); });
    // The second listing must not start any more, so no second worker is created.
    EXPECT_EQ(workers.size(), 1U);
    EXPECT_GE(workers[0]->cancels, 1);
    EXPECT_FALSE(page->is_using_browser());
    EXPECT_FALSE(browser().is_open);
    const QList<CardRecord> records = stored();
    ASSERT_EQ(titles_of(records), u"Tee, Mug");
    // It is unknown whether the first listing was submitted, so it must not be stored as
    // cancelled. The second one never started and can be.
    EXPECT_EQ(records[0].automation_status, CardStatus::Unconfirmed);
    EXPECT_EQ(records[1].automation_status, CardStatus::Cancelled);
    for (const FakeUser::Shown& dialog : user.dialogs)
        EXPECT_EQ(dialog.title, u"Check the Marketplace") << "only this message may be queued while closing";
}

/// Without auto-save, the list is empty at the next start, which users may not expect after hours of work.
TEST_F(ClosingUploaderPage, AsksBeforeDiscardingListings) {
    struct Case {
        QString pressed;
        bool closes, keeps;
    };
    // Keeping the listings closes the page and turns auto-save on. Closing without saving leaves
    // it off, and cancelling changes nothing.
    for (const Case& answer : {Case{u"Keep Listings"_s, true, true}, Case{u"Close Without Saving"_s, true, false},
                               Case{u"Cancel"_s, false, false}}) {
        // Needed in each round, because "Keep Listings" in the first one turns the setting on.
        AUTO_SAVE_ON_EXIT.write(settings, false);
        open_page();
        EXPECT_FALSE(page->has_unsaved_work());
        Card& listing = *context->deck.add_new_cards(-1, {CardRecord()}).last();
        EXPECT_FALSE(page->has_unsaved_work()) << "an empty listing is no unsaved work";
        listing.set_text(ENGLISH, Field::Title, u"Tee"_s);
        mark_sent(listing);
        EXPECT_TRUE(page->has_unsaved_work()) << "the user may want to edit an uploaded listing later";

        EXPECT_EQ(answer_close_question(answer.pressed), answer.closes) << answer.pressed.toStdString();
        EXPECT_EQ(default_button, u"Keep Listings");
        EXPECT_EQ(AUTO_SAVE_ON_EXIT.read(settings), answer.keeps) << answer.pressed.toStdString();
    }
}

TEST_F(ClosingUploaderPage, AsksOnceBeforeStoppingRun) {
    start_run();
    EXPECT_TRUE(page->has_unsaved_work());
    // Both listings count as not uploaded, including the one that is running.
    EXPECT_FALSE(answer_close_question(u"Cancel"_s));
    EXPECT_EQ(user.dialogs.last().message, u"2 listings haven't been uploaded yet. Close anyway?");
    EXPECT_EQ(default_button, u"Cancel");

    // With auto-save off, there are two reasons to ask: the run and the unsaved listings. They
    // must share one dialog, so the total is two, one for each call so far.
    AUTO_SAVE_ON_EXIT.write(settings, false);
    EXPECT_TRUE(answer_close_question(u"Close Without Saving"_s));
    EXPECT_TRUE(consequences.startsWith(u"2 listings haven't been uploaded yet. If you close without saving"_s));
    EXPECT_EQ(default_button, u"Cancel");
    EXPECT_EQ(user.dialogs.size(), 2);

    AUTO_SAVE_ON_EXIT.write(settings, true);
    // Finishing the first listing starts the second, so the next question is about one listing and
    // uses the singular.
    workers[0]->succeed();
    ASSERT_TRUE(wait_for([&] { return workers.size() == 2 && workers[1]->has_run; }));
    EXPECT_TRUE(answer_close_question(u"Close Anyway"_s));
    EXPECT_EQ(user.dialogs.last().message, u"One listing hasn't been uploaded yet. Close anyway?");
    workers[1]->succeed();
    EXPECT_TRUE(wait_for([&] { return !page->has_unsaved_work(); }));
}
