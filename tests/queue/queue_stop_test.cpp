/*
 * Checks how an AutomationQueue behaves when it is paused, cancelled or loses cards while a run is
 * under way. The tests drive the queue through a QueueHarness whose scripted workers and browser
 * do nothing by themselves, so each test decides when a run progresses, ends or gets its browser.
 * Workers count from 1 in the order in which they start, across several runs of the queue, so
 * worker 2 may well belong to card 3 or to a second run of card 1. A bare call of
 * harness.worker(n) waits for that worker; without it, a following cancel or pause would hit a
 * card that is still being prepared. Much of the difficulty lies in reports that arrive after the
 * queue has given up on a worker.
 */
#include "automation/run/automation_settings.h"
#include "queue/queue_harness.h"
#include "store/list/card_history.h"

#include <SQLiteCpp/Database.h>

#include <QTest>

using testing::ElementsAre;
using Phase = Card::RunPhase;
using State = AutomationQueue::State;

// Passed with FailureKind::Cancelled to play a worker that has noticed the cancellation and
// confirms its end.
const QString CANCELLED_BY_USER = u"Automation was cancelled by the user."_s;

class QueueStop : public QueueTest {
protected:
    // Cards from an earlier call stay in the deck, so a second call in the same test offers them
    // to the queue again, along with the new ones.
    void run_all(int count) {
        for (int i = 0; i < count; ++i) harness.add_card();
        harness.run_all();
    }
};

// --- Pause -----------------------------------------------------------------------------------------------------------

TEST_F(QueueStop, PausesRunningCardAndQueue) {
    run_all(2);
    const ScriptedWorker& worker = harness.worker(1);
    worker.progress(40, u"Uploading..."_s);
    // The same button starts an idle queue, pauses a running one and resumes a paused one, so the
    // meaning of this call depends on the state reached so far.
    harness.queue.on_run_all_clicked();
    EXPECT_EQ(harness.queue.state(), State::Paused);
    EXPECT_TRUE(worker.is_paused());
    EXPECT_EQ(harness.statuses().first(), u"Paused");
    EXPECT_EQ(harness.card(1).progress(), 40);
    EXPECT_EQ(harness.card(1).run_phase(), Phase::Paused);

    harness.queue.toggle_pause_from_card(&harness.card(1));
    EXPECT_FALSE(worker.is_paused());
    // Resuming brings back the worker's last message, which "Paused" had only covered.
    EXPECT_EQ(harness.statuses().first(), u"Uploading...");
    EXPECT_EQ(harness.queue.state(), State::Running);

    // The worker succeeds although its card is paused. The result must count, but the queue has to
    // stay paused and hold back card 2.
    harness.queue.toggle_pause_from_card(&harness.card(1));
    worker.succeed();
    EXPECT_EQ(harness.statuses().first(), u"Success");
    QTest::qWait(300);  // if the queue weren't paused, the next run would have started by now
    EXPECT_EQ(harness.workers.size(), 1);
    harness.queue.on_run_all_clicked();
    // Waits for the second worker, which shows that the resumed queue does move on to card 2.
    harness.worker(2);
}

TEST_F(QueueStop, StartsPreparedCardPaused) {
    // Keeps the browser start pending until finish_start(), so that the pause comes when the card
    // has no worker yet. The queue must remember it and pass it on to the worker created later.
    harness.browser.is_starting_slowly = true;
    run_all(1);
    ASSERT_TRUE(wait_for([this] { return harness.browser.requests == 1; }));
    harness.queue.on_run_all_clicked();
    harness.browser.finish_start();
    EXPECT_TRUE(harness.worker(1).is_paused());
    harness.queue.on_run_all_clicked();
    EXPECT_FALSE(harness.worker(1).is_paused());
}

TEST_F(QueueStop, IgnoresPauseAfterLastCard) {
    run_all(1);
    harness.worker(1).succeed();
    // The only card is already done, so there is nothing left to pause. If the click still paused
    // the queue, it would never become idle here.
    harness.queue.on_run_all_clicked();
    EXPECT_TRUE(wait_until_idle());
}

TEST_F(QueueStop, FinishesWhenResumedAfterLastCard) {
    run_all(1);
    harness.worker(1);
    harness.queue.on_run_all_clicked();
    // Unlike in the test above, the pause comes before the success. The queue then stays paused
    // even with no card left, and ends only when resumed.
    harness.worker(1).succeed();
    EXPECT_EQ(harness.queue.state(), State::Paused);
    harness.queue.on_run_all_clicked();
    EXPECT_EQ(harness.queue.state(), State::Idle);
    EXPECT_EQ(harness.card(1).run_phase(), Phase::Idle);
    EXPECT_TRUE(wait_for([this] { return titles() == QStringList{u"Queue Complete"_s}; }));
}

// --- Cancel one card -------------------------------------------------------------------------------------------------

TEST_F(QueueStop, RunsNextCardAfterCancel) {
    run_all(2);
    harness.worker(1);
    harness.queue.on_run_all_clicked();  // pauses the queue; cancelling the card ends the pause
    harness.cancel(1);
    EXPECT_THAT(harness.browser.events, ElementsAre(u"worker cancelled"_s, u"browser closed"_s));
    // A card that is done keeps this phase as long as the queue has others to run, and returns to
    // Idle when the queue ends.
    EXPECT_EQ(harness.card(1).run_phase(), Phase::AwaitingQueueEnd);
    // A cancelled worker may go on reporting for a while. Its progress must not replace the final
    // status.
    harness.worker(1).progress(50, u"Still at it..."_s);
    EXPECT_EQ(harness.statuses().first(), u"Cancelled");
    harness.worker(1).fail(CANCELLED_BY_USER, FailureKind::Cancelled);
    harness.worker(2).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.statuses(), (QStringList{u"Cancelled"_s, u"Success"_s}));
    ASSERT_TRUE(wait_for_message(u"Queue Complete"_s));
    EXPECT_TRUE(user.dialogs.last().message.endsWith(u"1 succeeded, 1 cancelled."_s));
    // Empties the list so that the check below can only find a dialog from the second run.
    user.dialogs.clear();

    run_all(1);
    harness.worker(3).fail(u"Something broke."_s);
    EXPECT_TRUE(wait_for([this] { return titles().contains(u"Automation Error"_s); }))
        << "a cancellation doesn't count as the first error";
}

TEST_F(QueueStop, KeepsSuccessDespiteLateCancel) {
    run_all(1);
    harness.worker(1);
    harness.cancel(1);
    // The worker had finished its upload before the cancellation took effect. The status must tell
    // what really happened, so Success replaces Cancelled.
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.statuses(), QStringList{u"Success"_s});
    // Gives a dialog that is still waiting in the event loop the chance to appear before the test
    // claims there is none.
    QCoreApplication::processEvents();
    EXPECT_TRUE(user.dialogs.isEmpty()) << "a cancelled queue needs no final message";
}

TEST_F(QueueStop, ReusesStartingBrowserAfterCancel) {
    harness.browser.is_starting_slowly = true;
    run_all(2);
    ASSERT_TRUE(wait_for([this] { return harness.browser.requests == 1; }));
    // Card 1 is cancelled while its browser is still starting. Card 2 should take over that start
    // instead of closing the browser and requesting another.
    harness.cancel(1);
    EXPECT_EQ(harness.statuses().first(), u"Cancelled");
    ASSERT_TRUE(wait_for([this] { return harness.statuses().last() == u"Preparing..."; }));
    harness.browser.is_starting_slowly = false;
    harness.browser.finish_start();
    // The first worker already belongs to card 2, because card 1 was cancelled before it got one.
    EXPECT_EQ(harness.worker(1).job.listings_data.text(0, Field::Title), u"Title 2");
    EXPECT_TRUE(harness.browser.events.isEmpty());
    EXPECT_EQ(harness.statuses().first(), u"Cancelled");
}

TEST_F(QueueStop, RemovesCancelledWaitingCard) {
    run_all(3);
    harness.worker(1);
    EXPECT_EQ(harness.card(2).run_phase(), Phase::Waiting);
    harness.cancel(2);
    EXPECT_EQ(harness.statuses()[1], u"Cancelled");
    EXPECT_EQ(harness.card(2).run_phase(), Phase::AwaitingQueueEnd);
    harness.worker(1).succeed();
    // With card 2 out of the queue, the second worker gets card 3.
    EXPECT_EQ(harness.worker(2).job.listings_data.text(0, Field::Title), u"Title 3");
}

// --- Cancel all ------------------------------------------------------------------------------------------------------

TEST_F(QueueStop, CanRunAgainRightAfterCancelAll) {
    run_all(3);
    harness.worker(1);
    harness.queue.on_cancel_all_clicked();
    // The queue is idle at once, though worker 1 has not reported its end. The next run may
    // therefore overlap with the old worker.
    EXPECT_EQ(harness.queue.state(), State::Idle);
    EXPECT_THAT(harness.browser.events, ElementsAre(u"worker cancelled"_s, u"browser closed"_s));
    ASSERT_TRUE(wait_for([this] { return harness.statuses().count(u"Cancelled"_s) == 3; }));

    harness.run_all();
    harness.worker(2);
    // Both reports come from the first run, while card 1 is already in its second. They must
    // neither end the new run nor change its status, so the card still shows "Preparing..." below.
    harness.worker(1).fail(CANCELLED_BY_USER, FailureKind::Cancelled);
    harness.worker(1).progress(99, u"Late"_s);
    EXPECT_EQ(harness.queue.overview().rows.size(), 3);
    EXPECT_EQ(harness.statuses().first(), u"Preparing...");
    EXPECT_TRUE(user.dialogs.isEmpty());
}

TEST_F(QueueStop, CancelAllStopsChecksBeforeRun) {
    harness.add_card();
    harness.queue.on_run_all_clicked();
    // Both requests are cancelled while their checks may still be running in the background.
    harness.run(1);
    harness.queue.handle_cancel_all_request();
    ASSERT_TRUE(wait_for(pools::all_idle));
    // The pools are idle, but their results may still have to reach this thread. The wait lets
    // them arrive, so that a card queued by mistake would show up.
    QTest::qWait(50);
    EXPECT_FALSE(harness.queue.has_tasks());
    EXPECT_EQ(harness.statuses(), QStringList{u""_s});
}

TEST_F(QueueStop, ClosesBrowserThatStartsAfterCancel) {
    harness.browser.is_starting_slowly = true;
    run_all(1);
    ASSERT_TRUE(wait_for([this] { return harness.browser.requests == 1; }));
    harness.queue.on_cancel_all_clicked();
    harness.run_all();
    // Leaves enough time for the second run to request a browser too early.
    QTest::qWait(200);
    EXPECT_EQ(harness.browser.requests, 1) << "two browsers can't use the same profile";
    harness.browser.finish_start();
    // Nobody wants the first browser any more, so it is closed as soon as it has started. Only
    // then may the second run make its own request.
    EXPECT_FALSE(harness.browser.is_open);
    ASSERT_TRUE(wait_for([this] { return harness.browser.requests == 2; }));
    harness.browser.finish_start();
    // Still number 1, since the cancelled run never got as far as a worker.
    harness.worker(1).succeed();
    EXPECT_TRUE(wait_until_idle());
}

TEST_F(QueueStop, WatchdogRepeatsCancelUntilWorkerEnds) {
    run_all(1);
    harness.worker(1);
    harness.queue.on_cancel_all_clicked();
    // The first cancel comes from the click, the second from the watchdog, because the worker has
    // not reported its end.
    EXPECT_TRUE(wait_for([this] { return harness.workers[0]->cancels == 2; }));
    std::weak_ptr<CardWorker> worker = harness.workers[0];
    // Drops the harness's own reference. If the queue or its watchdog still owned the worker, it
    // would not expire.
    harness.workers.clear();
    EXPECT_TRUE(worker.expired());
}

// --- Late reports ----------------------------------------------------------------------------------------------------

TEST_F(QueueStop, LateSuccessPreventsSecondUpload) {
    // How far the second run of card 1 has come when the first run, cancelled earlier, reports its
    // success: not requested, queued behind card 2, waiting for its browser, or already with its
    // own worker.
    enum Second { NotStarted, Waiting, Prepared, Running };
    for (const Second second : {NotStarted, Waiting, Prepared, Running}) {
        SCOPED_TRACE(second);
        // Clears what the previous pass left behind. Worker numbers start at 1 again, and the log
        // must be empty because each pass expects exactly one entry.
        harness.deck.remove(harness.deck.cards());
        harness.workers.clear();
        ANALYTICS_SUBMISSION_LOG.write(harness.settings, {});
        harness.browser.is_starting_slowly = false;
        run_all(2);
        harness.worker(1);
        harness.queue.on_cancel_all_clicked();
        const std::shared_ptr<ScriptedWorker> late = harness.workers[0];

        // Set only now, since the first run would otherwise never have got its worker.
        harness.browser.is_starting_slowly = second == Prepared;
        harness.browser.requests = 0;
        // Card 2 occupies the queue, so that card 1 has to wait behind it.
        if (second == Waiting) {
            harness.run(2);
            harness.worker(2);
        }
        if (second != NotStarted) {
            harness.run(1);
            ASSERT_TRUE(wait_for([this] { return harness.card(1).run_phase() != Phase::Idle; }));
        }
        if (second == Running) harness.worker(2);
        if (second == Prepared) {
            ASSERT_TRUE(wait_for([this] { return harness.browser.requests == 1; }));
        }
        // The listing is online now. Whatever the second run is doing, it has to stop before it
        // uploads the same listing again.
        late->succeed(u"Publish"_s, u"DESIGN1"_s);

        EXPECT_EQ(harness.statuses().first(), u"Success");
        EXPECT_TRUE(harness.card(1).is_edit_mode());
        EXPECT_EQ(ANALYTICS_SUBMISSION_LOG.read(harness.settings).size(), 1);
        if (second == Running) {
            // The second worker is already at work, so dropping the card from the queue isn't
            // enough; the worker must be cancelled too.
            EXPECT_EQ(harness.workers[1]->cancels, 1);
        }
        if (second == Waiting) harness.worker(2).succeed();
        ASSERT_TRUE(wait_until_idle());
        EXPECT_EQ(harness.statuses().first(), u"Success");
        // Releases the browser start that is still pending, so that it can't disturb the next
        // pass.
        if (second == Prepared) harness.browser.finish_start();
    }
}

TEST_F(QueueStop, AsksBeforeRunningUnconfirmedListingAgain) {
    run_all(1);
    harness.worker(1);
    harness.queue.on_cancel_all_clicked();
    harness.worker(1).fail(MAYBE_SUBMITTED, FailureKind::Unconfirmed);
    // A late report normally leaves a cancelled card alone. This one gets through because the
    // listing may be online, which the user has to know.
    EXPECT_EQ(harness.statuses().first(), u"Maybe submitted");
    EXPECT_EQ(harness.queue.state(), State::Idle);
    ASSERT_TRUE(wait_for([this] { return titles() == QStringList{u"Check the Marketplace"_s}; }));
    EXPECT_EQ(user.dialogs[0].message, u"Listing #1 may already have been submitted.");

    harness.queue.on_run_all_clicked();
    // Run All leaves out a listing that may have been submitted, and here there is no other.
    ASSERT_TRUE(wait_for_message(u"No Valid Listings"_s));
    EXPECT_TRUE(user.dialogs.last().details.contains(u"#1"_s));
    run_all(1);
    EXPECT_EQ(harness.worker(2).job.listings_data.text(0, Field::Title), u"Title 2");
    harness.worker(2).succeed();
    ASSERT_TRUE(wait_for([this] { return titles().last() == u"Queue Complete"; }));
    // The full stop right after #1 matters: a list such as "#1, #2." would not match.
    EXPECT_TRUE(user.dialogs.last().details.contains(u"submitted: #1."_s)) << "#2 was uploaded successfully";

    // Running the card by itself is possible, but only after a question. A "no" must leave the
    // queue empty.
    user.answer = [] { return false; };
    harness.run(1);
    ASSERT_TRUE(wait_for_message(u"Run Again?"_s));
    EXPECT_FALSE(harness.queue.has_tasks());
    user.answer = [] { return true; };
    harness.run(1);
    harness.worker(3).fail(u"Something broke."_s);
    ASSERT_TRUE(wait_until_idle());
    // Removes the earlier "No Valid Listings" dialog, which would satisfy the next check at once.
    user.dialogs.clear();
    harness.queue.on_run_all_clicked();
    ASSERT_TRUE(wait_for_message(u"No Valid Listings"_s)) << "the user approved only one more run";
}

TEST_F(QueueStop, PublishesNothingTwiceAfterCrash) {
    run_all(2);
    const ScriptedWorker& worker = harness.worker(1);
    SQLite::Database other_program((QDir::homePath() + u"/data.db"_s).toStdString(), SQLite::OPEN_READWRITE, 5000);
    // Locks the database for half a second, so the note about the submission can't be stored right
    // away. It must still get there.
    other_program.exec("BEGIN EXCLUSIVE");
    QTimer::singleShot(500, &harness.queue, [&other_program] { other_program.exec("ROLLBACK"); });
    ASSERT_TRUE(worker.announce_submission());
    worker.progress(99, u"Almost there..."_s);
    // Reads the cards as a new program start would find them. The first worker never reports an
    // end, which stands for the crash.
    StoreWorker store(QDir::homePath() + u"/data.db"_s);
    QList<StoredCard> left;
    ASSERT_TRUE(wait_for([&] {
        left = store.load_cards(store.card_ids(DatabaseManager::CardSet::Session).ids).cards;
        return left.size() == 2;
    }));
    EXPECT_EQ(left[0].data->automation_status, CardStatus::Unconfirmed);

    QueueHarness next_start;
    next_start.deck.append_stored_cards(left);
    next_start.run_all();
    EXPECT_EQ(next_start.worker(1).job.listings_data.text(0, Field::Title), u"Title 2");
    next_start.worker(1).succeed();
    EXPECT_TRUE(wait_for([&] { return next_start.queue.state() == State::Idle; }));
    // One worker for two cards: card 1 is left out because its upload may have gone through.
    EXPECT_EQ(next_start.workers.size(), 1);
}

TEST_F(QueueStop, CancelBeforeFinalClickSubmitsNothing) {
    harness.add_card();
    // The first pass reports the cancellation to a queue that is still running, the second to one
    // that has already stopped. Both must clear the mark set by the announcement, or the card
    // would count as possibly online.
    for (const std::size_t run : {1, 2}) {
        harness.run_all();
        ASSERT_TRUE(harness.worker(run).announce_submission());
        if (run == 2) harness.queue.on_cancel_all_clicked();  // stops the queue before the worker reports its result
        EXPECT_TRUE(harness.card(1).design().may_be_online_without_url);
        harness.worker(run).fail(CANCELLED_BY_USER, FailureKind::Cancelled);
        EXPECT_FALSE(harness.card(1).design().may_be_online_without_url);
        ASSERT_TRUE(wait_until_idle());
    }
}

/// Without the draft's edit URL, the next run would create a second design.
TEST_F(QueueStop, KeepsDraftThatAbortedRunHasFound) {
    run_all(1);
    // The worker has found the draft before it fails. The card must take over its ID even though
    // the queue no longer waits for this run.
    harness.worker(1).result.autosaved_draft = u"DESIGN1"_s;
    harness.queue.on_cancel_all_clicked();
    harness.worker(1).fail(u"The page changed."_s);
    EXPECT_EQ(harness.card(1).design().edit_url, u"DESIGN1");
    EXPECT_EQ(harness.statuses().first(), u"Cancelled");
    EXPECT_TRUE(user.dialogs.isEmpty());
}

TEST_F(QueueStop, SubmitsDespiteFullDisk) {
    if (!FullDisk::is_supported()) GTEST_SKIP();
    run_all(1);
    harness.worker(1);
    // Fills the disk only after the worker has started, so that just the announcement is affected.
    // Failing to store the note must not prevent the submission.
    const FullDisk full;
    EXPECT_TRUE(harness.worker(1).announce_submission());
}

TEST_F(QueueStop, AsksBeforeRepeatingUnconfirmedEdit) {
    // A card with a design ID edits an existing design. An unconfirmed edit needs the same care as
    // an unconfirmed upload.
    harness.add_card().apply_design_id(u"DESIGN1"_s);
    harness.run_all();
    harness.worker(1).fail(MAYBE_SUBMITTED, FailureKind::Unconfirmed);
    ASSERT_TRUE(wait_until_idle());
    harness.queue.on_run_all_clicked();
    ASSERT_TRUE(wait_for_message(u"No Valid Listings"_s));
    harness.run(1);
    harness.worker(2);
    EXPECT_TRUE(titles().contains(u"Run Again?"_s));
}

// --- Deleted cards and closed pages ----------------------------------------------------------------------------------

TEST_F(QueueStop, RemovesDeletedCardAfterItsRun) {
    run_all(3);
    harness.worker(1);
    harness.queue.on_run_all_clicked();
    // Card 1 is running and card 2 is waiting. The waiting card disappears at once, while the
    // running one stays until its worker has ended, since it might still be submitted.
    harness.deck.remove({&harness.card(1), &harness.card(2)});
    EXPECT_EQ(harness.statuses(), (QStringList{u"Cancelling..."_s, u"Queued"_s}));
    EXPECT_EQ(harness.workers[0]->cancels, 1);
    harness.worker(1).fail(CANCELLED_BY_USER, FailureKind::Cancelled);
    EXPECT_EQ(harness.statuses(), QStringList{u"Queued"_s});
    EXPECT_EQ(harness.queue.state(), State::Paused) << "a deletion doesn't resume the queue";
    harness.queue.on_run_all_clicked();
    EXPECT_EQ(harness.worker(2).job.listings_data.text(0, Field::Title), u"Title 3");
    // Remove all cards from the list, as when a backup is restored. The queue must then end without a message about
    // them.
    harness.deck.unload();
    harness.worker(2).succeed();
    EXPECT_TRUE(wait_until_idle());
    EXPECT_TRUE(user.dialogs.isEmpty());
}

TEST_F(QueueStop, KeepsDeletedCardIfItWasSubmitted) {
    struct Case {
        bool is_all_cancelled;
        bool has_answer;
    };
    // Combines a deletion before and after Cancel All with a worker that succeeds or can't tell
    // whether it submitted. In all four cases the card must stay, as its listing is or may be
    // online.
    for (const auto& [is_all_cancelled, has_answer] :
         {Case{false, true}, {true, true}, {false, false}, {true, false}}) {
        SCOPED_TRACE(is_all_cancelled);
        SCOPED_TRACE(has_answer);
        harness.workers.clear();
        user.dialogs.clear();
        run_all(1);
        harness.worker(1);
        const std::shared_ptr<ScriptedWorker> worker = harness.workers[0];
        if (is_all_cancelled) harness.queue.on_cancel_all_clicked();
        harness.deck.remove({&harness.card(1)});
        harness.deck.remove({&harness.card(1)});  // second click of a double click on the delete button
        if (has_answer)
            worker->succeed(u"Publish"_s, u"DESIGN1"_s);
        else
            worker->fail(u"The connection broke."_s, FailureKind::Unconfirmed);
        EXPECT_EQ(harness.statuses(), QStringList{has_answer ? u"Success"_s : u"Maybe submitted"_s});
        EXPECT_TRUE(wait_for_message(u"Listing Not Deleted"_s));
        ASSERT_TRUE(wait_until_idle());
        const auto reports_listing = [](const QueueUser::Shown& shown) {
            return !shown.is_question && shown.message.contains(u"#1");
        };
        EXPECT_EQ(std::ranges::count_if(user.dialogs, reports_listing), 1)
            << "no second message about the same listing";
        // The run is over and its result is known, so the card can now be deleted, which also
        // empties the deck for the next case.
        harness.deck.remove({&harness.card(1)});
        EXPECT_TRUE(harness.deck.cards().isEmpty());
    }
}

TEST_F(QueueStop, RestoresUndeletableCardOutsideQueue) {
    if (!FullDisk::is_supported()) GTEST_SKIP();
    run_all(2);
    harness.worker(1);
    // Saves everything beforehand, so that the full disk can only affect the deletion.
    ASSERT_EQ(harness.saver.write_all(), QString());
    {
        const FullDisk full;
        harness.deck.remove({&harness.card(2)});
        EXPECT_EQ(harness.deck.cards().size(), 1);
        // The card leaves the list at once and returns when the deletion can't be stored.
        ASSERT_TRUE(wait_for([this] { return harness.deck.cards().size() == 2; }));
    }
    // The returned card isn't queued again, so the queue ends after card 1.
    EXPECT_EQ(harness.card(2).run_phase(), Phase::Idle);
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.statuses(), QStringList({u"Success"_s, u"Cancelled"_s}));
}

TEST_F(QueueStop, FinishesIfLastCardIsRemovedDuringPause) {
    for (const bool deletes : {false, true}) {
        run_all(2);
        // The workers aren't cleared between the passes, so this waits for worker 1 in the first
        // pass and worker 2 in the second.
        harness.worker(harness.workers.size() + 1);
        harness.queue.on_run_all_clicked();
        harness.workers.back()->succeed();
        if (deletes)
            harness.deck.remove({&harness.card(2)});
        else
            harness.cancel(2);
        // Card 1 is done and card 2 is gone, so the queue ends without being resumed.
        EXPECT_EQ(harness.queue.state(), State::Idle);
        harness.deck.remove(harness.deck.cards());
    }
}

/// If the user resets the edit mode of a published listing, its next run uploads it as a new design, here as a draft.
/// If the user undoes the reset while the listing is queued, the run would instead turn the published design into a
/// draft.
TEST_F(QueueStop, RemovesListingWhoseResetIsUndone) {
    CardHistory history(harness.deck);
    for (int i = 0; i < 3; ++i) harness.add_card();
    for (const int number : {2, 3}) {
        mark_sent(harness.card(number), u"Publish"_s, u"DESIGN%1"_s.arg(number));
    }
    // Resets both cards in a single step, so the one undo below restores both while they are
    // queued.
    history.apply({&harness.card(2), &harness.card(3)}, u"Edit mode reset in %1."_s, &Card::cancel_edit_mode);
    harness.run_all();
    harness.worker(1);
    history.undo();
    EXPECT_EQ(harness.card(2).status(), CardStatus::Success);
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.workers.size(), 1);
    EXPECT_EQ(harness.card(3).design().design_id, u"DESIGN3"_s);
}

TEST_F(QueueStop, SkipsListingThatGetsDesignIdWhileQueued) {
    for (int i = 0; i < 3; ++i) harness.add_card();
    harness.card(3).apply_design_id(u"DESIGN3"_s);  // the user approves turning this design into a draft
    harness.run_all();
    harness.worker(1);
    // Card 2 had no design when it was queued, and the approval for card 3 covered DESIGN3, not
    // DESIGN4. Running either would change a design the user was never asked about.
    harness.card(2).apply_design_id(u"DESIGN2"_s);
    harness.card(3).apply_design_id(u"DESIGN4"_s);
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.statuses(), QStringList({u"Success"_s, u"Skipped"_s, u"Skipped"_s}));
    EXPECT_EQ(harness.workers.size(), 1);
}

TEST_F(QueueStop, RunAllSkipsUploadedListingWithCancelledEdit) {
    for (int i = 0; i < 2; ++i) harness.add_card();
    mark_sent(harness.card(2), u"Publish"_s, u"DESIGN2"_s);
    // The status alone suggests that the listing still has to be uploaded. Run All must also
    // notice that it already has a design.
    harness.card(2).set_status(CardStatus::Cancelled);
    harness.run_all();
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.workers.size(), 1);
}

TEST_F(QueueStop, FinishesIfDeletionOfOnlyListingIsUndone) {
    CardHistory history(harness.deck);
    run_all(1);
    harness.worker(1);
    harness.queue.on_run_all_clicked();
    history.remove({&harness.card(1)});
    // Deleting the running card twice must create only one undo step, so a single undo empties the
    // history.
    history.remove({&harness.card(1)});
    history.undo();
    EXPECT_FALSE(history.can_undo());
    harness.worker(1).fail({}, FailureKind::Cancelled);
    // The queue was paused before the deletion, yet it must end by itself once its only worker
    // has.
    EXPECT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.statuses(), QStringList{u"Cancelled"_s});
    EXPECT_EQ(harness.card(1).run_phase(), Phase::Idle);
}

TEST_F(QueueStop, SurvivesPageClosedDuringRun) {
    auto other = std::make_unique<QueueHarness>();
    other->add_card();
    other->run_all();
    // Shares ownership of the worker, so that it outlives the harness and can report to a queue
    // that no longer exists.
    const std::shared_ptr<ScriptedWorker> worker = [&] {
        other->worker(1);
        return other->workers[0];
    }();
    other->queue.handle_cancel_all_request();
    other.reset();
    // There is nothing to compare afterwards; the test passes if this report doesn't crash.
    worker->succeed();
}
