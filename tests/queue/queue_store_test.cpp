/*
 * Puts the store at odds with the listings in memory and checks what the queue makes of it. A
 * second DatabaseManager writes to the same data.db that the harness uses, so the program learns
 * of an upload or a past submission only by reading the store. The tests then start runs and play
 * the worker's part with succeed() and fail(). Workers are numbered from 1 in the order they
 * start, so a skipped listing uses up no number.
 */
#include "automation/run/automation_settings.h"
#include "queue_harness.h"

#include <QSemaphore>

namespace {

class QueueStore : public QueueTest {
protected:
    // Without this setting a job doesn't publish, and these tests are about submitted listings.
    QueueStore() { SUBMIT_ACTION.write(harness.settings, u"publish"_s); }

    /// Changes the store as if another computer had uploaded the listing with this number.
    void upload_elsewhere(int number) {
        // Saving first leaves no unsaved change in memory that could later be written over the
        // record stored below. If it fails, ASSERT_EQ leaves only this function, not the test.
        ASSERT_EQ(harness.saver.write_all(), QString());
        CardRecord record = harness.card(number).record();
        // The record is a copy: the listing in memory stays without a design, and only the store
        // gets ADDRESS.
        record.design = record.design.saved(content_to_send(harness.card(number)), u"Publish"_s, ADDRESS);
        record.automation_status = CardStatus::Success;
        DatabaseManager(QDir::homePath() + u"/data.db"_s).save_card(harness.card(number).id, number, record);
    }
    // For runs that may end without a worker, so that there is none to wait for.
    void wait_for_end_of_checks() {
        EXPECT_TRUE(wait_for([this] { return !harness.queue.is_about_to_run(); }));
    }

    const QString ADDRESS = KnownDesign::entered_by_user(u"A1"_s).edit_url;
};

}  // namespace

TEST_F(QueueStore, SkipsListingUploadedOnAnotherComputer) {
    for (int i = 0; i < 3; ++i) harness.add_card();
    upload_elsewhere(1);
    harness.run(1);
    wait_for_end_of_checks();
    // The check before the run has brought the stored design into memory.
    EXPECT_EQ(harness.card(1).design().edit_url, ADDRESS);
    EXPECT_EQ(harness.queue.state(), AutomationQueue::State::Idle)
        << "the user clicked to upload a new listing, not to edit it";
    upload_elsewhere(2);
    harness.run_all();
    // Listings 1 and 2 count as uploaded, and the earlier click started no worker, so the first
    // worker of the test gets the third listing.
    EXPECT_EQ(harness.worker(1).job.listings_data.text(ENGLISH, Field::Title), u"Title 3"_s);
    EXPECT_EQ(harness.statuses().first(2), QStringList({u"Success"_s, u"Success"_s}));
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.workers.size(), 1U);
    harness.run(1);
    EXPECT_TRUE(harness.worker(2).is_edit_mode()) << "the user can now see that this is an edit";
    harness.worker(2).succeed(u"Publish"_s, ADDRESS);
    ASSERT_TRUE(wait_until_idle());
}

TEST_F(QueueStore, PrefersResultOfRunToStoredDesign) {
    for (const bool fails : {false, true}) {
        SCOPED_TRACE(fails);
        // Each pass adds one listing and starts one worker, so this number fits both: 1 in the
        // pass that succeeds, 2 in the one that fails.
        const int number = static_cast<int>(harness.deck.cards().size()) + 1;
        harness.add_card();
        harness.run(number);
        const ScriptedWorker& worker = harness.worker(static_cast<std::size_t>(number));
        // Must follow the start of the run; otherwise the check before the run would find the
        // upload and skip the listing.
        upload_elsewhere(number);
        // A typed title gives the saver something to write for a listing whose stored record has
        // changed meanwhile.
        harness.card(number).set_text(ENGLISH, Field::Title, u"typed %1"_s.arg(number));
        ASSERT_EQ(harness.saver.write_all(), QString());
        EXPECT_FALSE(harness.card(number).is_edit_mode());
        if (!fails) {
            ASSERT_TRUE(worker.announce_submission());
            worker.succeed(u"Publish"_s, KnownDesign::entered_by_user(u"B2"_s).edit_url);
        } else {
            worker.fail(u"The title is too long."_s);
        }
        ASSERT_TRUE(wait_until_idle());
        // ADDRESS belongs to A1, which must not show up in either pass: a success sets B2, and a
        // failure leaves the design empty.
        EXPECT_EQ(harness.card(number).design().design_id, fails ? QString() : u"B2"_s);
    }
    user.answer = [] { return false; };
    harness.queue.on_run_all_clicked();
    ASSERT_TRUE(wait_for_message(u"Run All?"_s));
    EXPECT_EQ(message_of(u"Run All?"_s), u"#2 was uploaded before and will be uploaded again as a new design."_s);
}

/// A listing from a restored backup may have different texts and a different template than when it was uploaded.
TEST_F(QueueStore, AsksBeforeResubmittingRestoredListing) {
    for (int i = 0; i < 2; ++i) harness.add_card();
    ASSERT_EQ(harness.saver.write_all(), QString());
    StoreChanges changes;
    changes.past_submissions = {
        {.id = harness.card(1).id, .content = 1, .template_id = 2, .sent_on = QDate(2026, 12, 24)}};
    DatabaseManager(QDir::homePath() + u"/data.db"_s).write(changes);
    const QString question = u"#1 was uploaded before and will be uploaded again as a new design."_s;
    user.answer = [] { return false; };
    harness.run(1);
    ASSERT_TRUE(wait_for_message(u"Run This Listing?"_s));
    EXPECT_EQ(message_of(u"Run This Listing?"_s), question);
    EXPECT_FALSE(harness.queue.has_tasks());
    user.answer = {};
    harness.run_all();
    EXPECT_EQ(message_of(u"Run All?"_s), question);
    harness.worker(1).succeed(u"Publish"_s, ADDRESS);
    harness.worker(2).fail(u"The title is too long."_s);
    ASSERT_TRUE(wait_until_idle());
    // Makes Run All take the first listing again although it has been uploaded. Worker 3 is for
    // this one, worker 4 for the second, which failed.
    harness.card(1).set_status(CardStatus::Failed);
    user.dialogs.clear();
    harness.run_all();
    EXPECT_EQ(questions(), 0) << "the listing itself has been uploaded since";
    harness.worker(3).succeed();
    harness.worker(4).succeed();
    ASSERT_TRUE(wait_until_idle());
}

TEST_F(QueueStore, StartsRunIfDiskDoesNotRespond) {
    harness.add_card();
    ASSERT_EQ(harness.saver.write_all(), QString());
    QSemaphore disk;
    // The semaphore starts at 0, so this task blocks a store thread until release().
    pools::store().start([&disk] { disk.acquire(); });
    harness.run(1);
    // EXPECT rather than ASSERT, because release() must be reached even on failure: the blocked
    // task refers to a local variable.
    EXPECT_TRUE(wait_for([this] { return harness.queue.has_tasks(); }));
    disk.release();
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_until_idle());
}
