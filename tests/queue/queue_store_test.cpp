#include "automation/run/automation_settings.h"
#include "queue_page.h"

#include <QSemaphore>

namespace {

class QueueStore : public QueueTest {
protected:
    QueueStore() { SUBMIT_ACTION.write(page.settings, u"publish"_s); }

    /// Changes the store as if another computer had uploaded the listing with this number.
    void upload_elsewhere(int number) {
        ASSERT_EQ(page.saver.write_all(), QString());
        CardRecord record = page.card(number).record();
        record.design = record.design.saved(page.card(number).content_to_send(), u"Publish"_s, ADDRESS);
        record.automation_status = CardStatus::Success;
        DatabaseManager(QDir::homePath() + u"/data.db"_s).save_card(page.card(number).id, number, record);
    }
    void wait_for_end_of_checks() {
        EXPECT_TRUE(wait_for([this] { return !page.queue.is_about_to_run(); }));
    }

    const QString ADDRESS = KnownDesign::entered_by_user(u"A1"_s).edit_url;
};

}  // namespace

TEST_F(QueueStore, SkipsListingUploadedOnAnotherComputer) {
    for (int i = 0; i < 3; ++i) page.add_card();
    upload_elsewhere(1);
    page.run(1);
    wait_for_end_of_checks();
    EXPECT_EQ(page.card(1).design().edit_url, ADDRESS);
    EXPECT_EQ(page.queue.state(), AutomationQueue::State::Idle)
        << "the user clicked to upload a new listing, not to edit it";
    upload_elsewhere(2);
    page.run_all();
    EXPECT_EQ(page.worker(1).job.listings_data.text(ENGLISH, Field::Title), u"Title 3"_s);
    EXPECT_EQ(page.statuses().first(2), QStringList({u"Success"_s, u"Success"_s}));
    page.worker(1).succeed();
    ASSERT_TRUE(becomes_idle());
    EXPECT_EQ(page.workers.size(), 1U);
    page.run(1);
    EXPECT_TRUE(page.worker(2).is_edit_mode()) << "the user can now see that this is an edit";
    page.worker(2).succeed(u"Publish"_s, ADDRESS);
    ASSERT_TRUE(becomes_idle());
}

TEST_F(QueueStore, PrefersResultOfRunToStoredDesign) {
    for (const bool fails : {false, true}) {
        SCOPED_TRACE(fails);
        const int number = static_cast<int>(page.deck.cards().size()) + 1;
        page.add_card();
        page.run(number);
        const ScriptedWorker& worker = page.worker(static_cast<std::size_t>(number));
        upload_elsewhere(number);
        page.card(number).set_text(ENGLISH, Field::Title, u"typed %1"_s.arg(number));
        ASSERT_EQ(page.saver.write_all(), QString());
        EXPECT_FALSE(page.card(number).is_edit_mode());
        if (!fails) {
            ASSERT_TRUE(worker.announce_submission());
            worker.succeed(u"Publish"_s, KnownDesign::entered_by_user(u"B2"_s).edit_url);
        } else {
            worker.fail(u"The title is too long."_s);
        }
        ASSERT_TRUE(becomes_idle());
        EXPECT_EQ(page.card(number).design().design_id, fails ? QString() : u"B2"_s);
    }
    user.answer = [] { return false; };
    page.queue.on_run_all_clicked();
    ASSERT_TRUE(message_appears(u"Run All?"_s));
    EXPECT_EQ(message_of(u"Run All?"_s), u"#2 was uploaded before and will be uploaded again as a new design."_s);
}

/// A listing from a restored backup may have different texts and a different template than when it was uploaded.
TEST_F(QueueStore, AsksBeforeResubmittingRestoredListing) {
    for (int i = 0; i < 2; ++i) page.add_card();
    ASSERT_EQ(page.saver.write_all(), QString());
    StoreChanges changes;
    changes.past_submissions = {
        {.id = page.card(1).id, .content = 1, .template_id = 2, .sent_on = QDate(2026, 12, 24)}};
    DatabaseManager(QDir::homePath() + u"/data.db"_s).write(changes);
    const QString question = u"#1 was uploaded before and will be uploaded again as a new design."_s;
    user.answer = [] { return false; };
    page.run(1);
    ASSERT_TRUE(message_appears(u"Run This Listing?"_s));
    EXPECT_EQ(message_of(u"Run This Listing?"_s), question);
    EXPECT_FALSE(page.queue.has_tasks());
    user.answer = {};
    page.run_all();
    EXPECT_EQ(message_of(u"Run All?"_s), question);
    page.worker(1).succeed(u"Publish"_s, ADDRESS);
    page.worker(2).fail(u"The title is too long."_s);
    ASSERT_TRUE(becomes_idle());
    page.card(1).set_status(CardStatus::Failed);
    user.dialogs.clear();
    page.run_all();
    EXPECT_EQ(questions(), 0) << "the listing itself has been uploaded since";
    page.worker(3).succeed();
    page.worker(4).succeed();
    ASSERT_TRUE(becomes_idle());
}

TEST_F(QueueStore, StartsRunIfDiskDoesNotRespond) {
    page.add_card();
    ASSERT_EQ(page.saver.write_all(), QString());
    QSemaphore disk;
    pools::store().start([&disk] { disk.acquire(); });
    page.run(1);
    EXPECT_TRUE(wait_for([this] { return page.queue.has_tasks(); }));
    disk.release();
    page.worker(1).succeed();
    ASSERT_TRUE(becomes_idle());
}
