#include "automation/run/automation_settings.h"
#include "queue/queue_page.h"
#include "store/list/card_history.h"

#include <SQLiteCpp/Database.h>

#include <QTest>

using testing::ElementsAre;
using Phase = Card::RunPhase;
using State = AutomationQueue::State;

const QString CANCELLED_BY_USER = u"Automation was cancelled by the user."_s;

class QueueStop : public QueueTest {
protected:
    void run_all(int count) {
        for (int i = 0; i < count; ++i) page.add_card();
        page.run_all();
    }
};

// --- Pause -----------------------------------------------------------------------------------------------------------

TEST_F(QueueStop, APauseHoldsTheRunningCardAndTheQueue) {
    run_all(2);
    const ScriptedWorker& worker = page.worker(1);
    worker.progress(40, u"Uploading..."_s);
    page.queue.on_run_all_clicked();
    EXPECT_EQ(page.queue.state(), State::Paused);
    EXPECT_TRUE(worker.is_paused());
    EXPECT_EQ(page.statuses().first(), u"Paused");
    EXPECT_EQ(page.card(1).progress(), 40);
    EXPECT_EQ(page.card(1).run_phase(), Phase::Paused);

    page.queue.toggle_pause_from_card(&page.card(1));
    EXPECT_FALSE(worker.is_paused());
    EXPECT_EQ(page.statuses().first(), u"Uploading...");
    EXPECT_EQ(page.queue.state(), State::Running);

    page.queue.toggle_pause_from_card(&page.card(1));
    worker.succeed();
    EXPECT_EQ(page.statuses().first(), u"Success");
    QTest::qWait(300);  // the next card would have begun by now
    EXPECT_EQ(page.workers.size(), 1);
    page.queue.on_run_all_clicked();
    page.worker(2);
}

TEST_F(QueueStop, ACardThatIsBeingPreparedStartsPaused) {
    page.browser.is_starting_slowly = true;
    run_all(1);
    ASSERT_TRUE(wait_for([this] { return page.browser.requests == 1; }));
    page.queue.on_run_all_clicked();
    page.browser.finish_start();
    EXPECT_TRUE(page.worker(1).is_paused());
    page.queue.on_run_all_clicked();
    EXPECT_FALSE(page.worker(1).is_paused());
}

TEST_F(QueueStop, APauseAfterTheLastCardIsTooLate) {
    run_all(1);
    page.worker(1).succeed();
    page.queue.on_run_all_clicked();
    EXPECT_TRUE(becomes_idle());
}

TEST_F(QueueStop, ResumingAfterTheLastCardEndedEndsTheRun) {
    run_all(1);
    page.worker(1);
    page.queue.on_run_all_clicked();
    page.worker(1).succeed();
    EXPECT_EQ(page.queue.state(), State::Paused);
    page.queue.on_run_all_clicked();
    EXPECT_EQ(page.queue.state(), State::Idle);
    EXPECT_EQ(page.card(1).run_phase(), Phase::Idle);
    EXPECT_TRUE(wait_for([this] { return titles() == QStringList{u"Queue Complete"_s}; }));
}

// --- Cancel one ------------------------------------------------------------------------------------------------------

TEST_F(QueueStop, ACancelledCardEndsAndTheNextOneRuns) {
    run_all(2);
    page.worker(1);
    page.queue.on_run_all_clicked();  // a pause ends with the card
    page.cancel(1);
    EXPECT_THAT(page.browser.events, ElementsAre(u"worker cancelled"_s, u"browser closed"_s));
    EXPECT_EQ(page.card(1).run_phase(), Phase::Held);
    page.worker(1).progress(50, u"Still at it..."_s);
    EXPECT_EQ(page.statuses().first(), u"Cancelled");
    page.worker(1).fail(CANCELLED_BY_USER, FailureKind::Cancelled);
    page.worker(2).succeed();
    ASSERT_TRUE(becomes_idle());
    EXPECT_EQ(page.statuses(), (QStringList{u"Cancelled"_s, u"Success"_s}));
    ASSERT_TRUE(is_told(u"Queue Complete"_s));
    EXPECT_TRUE(user.dialogs.last().message.endsWith(u"1 succeeded, 1 cancelled."_s));
    user.dialogs.clear();

    run_all(1);
    page.worker(3).fail(u"Something broke."_s);
    EXPECT_TRUE(wait_for([this] { return titles().contains(u"Automation Error"_s); }))
        << "the cancellation must not have used up the dialog";
}

TEST_F(QueueStop, ACancelThatComesTooLateLeavesTheSuccess) {
    run_all(1);
    page.worker(1);
    page.cancel(1);
    page.worker(1).succeed();
    ASSERT_TRUE(becomes_idle());
    EXPECT_EQ(page.statuses(), QStringList{u"Success"_s});
    QCoreApplication::processEvents();
    EXPECT_TRUE(user.dialogs.isEmpty()) << "the user has stopped waiting for the queue";
}

TEST_F(QueueStop, ACardCancelledWhileTheBrowserStartsLeavesItToTheNext) {
    page.browser.is_starting_slowly = true;
    run_all(2);
    ASSERT_TRUE(wait_for([this] { return page.browser.requests == 1; }));
    page.cancel(1);
    EXPECT_EQ(page.statuses().first(), u"Cancelled");
    ASSERT_TRUE(wait_for([this] { return page.statuses().last() == u"Preparing..."; }));
    page.browser.is_starting_slowly = false;
    page.browser.finish_start();
    EXPECT_EQ(page.worker(1).job.listings_data.text(0, Field::Title), u"Title 2");
    EXPECT_TRUE(page.browser.events.isEmpty());
    EXPECT_EQ(page.statuses().first(), u"Cancelled");
}

TEST_F(QueueStop, AWaitingCardLeavesTheQueue) {
    run_all(3);
    page.worker(1);
    EXPECT_EQ(page.card(2).run_phase(), Phase::Waiting);
    page.cancel(2);
    EXPECT_EQ(page.statuses()[1], u"Cancelled");
    EXPECT_EQ(page.card(2).run_phase(), Phase::Held);
    page.worker(1).succeed();
    EXPECT_EQ(page.worker(2).job.listings_data.text(0, Field::Title), u"Title 3");
}

// --- Cancel all ------------------------------------------------------------------------------------------------------

TEST_F(QueueStop, AfterCancelAllThePageIsIdleAndCanRunAgainAtOnce) {
    run_all(3);
    page.worker(1);
    page.queue.on_cancel_all_clicked();
    EXPECT_EQ(page.queue.state(), State::Idle);
    EXPECT_THAT(page.browser.events, ElementsAre(u"worker cancelled"_s, u"browser closed"_s));
    ASSERT_TRUE(wait_for([this] { return page.statuses().count(u"Cancelled"_s) == 3; }));

    page.run_all();
    page.worker(2);
    page.worker(1).fail(CANCELLED_BY_USER, FailureKind::Cancelled);
    page.worker(1).progress(99, u"Late"_s);
    EXPECT_EQ(page.queue.overview().rows.size(), 3);
    EXPECT_EQ(page.statuses().first(), u"Preparing...");
    EXPECT_TRUE(user.dialogs.isEmpty());
}

TEST_F(QueueStop, CancelAllAlsoStopsARunThatIsAboutToStart) {
    page.add_card();
    page.queue.on_run_all_clicked();
    page.run(1);
    page.queue.handle_cancel_all_request();
    ASSERT_TRUE(wait_for(pools::all_idle));
    QTest::qWait(50);
    EXPECT_FALSE(page.queue.has_tasks());
    EXPECT_EQ(page.statuses(), QStringList{u""_s});
}

TEST_F(QueueStop, ABrowserThatStartsTooLateIsClosed) {
    page.browser.is_starting_slowly = true;
    run_all(1);
    ASSERT_TRUE(wait_for([this] { return page.browser.requests == 1; }));
    page.queue.on_cancel_all_clicked();
    page.run_all();
    QTest::qWait(200);
    EXPECT_EQ(page.browser.requests, 1) << "two browsers would fight for one profile";
    page.browser.finish_start();
    EXPECT_FALSE(page.browser.is_open);
    ASSERT_TRUE(wait_for([this] { return page.browser.requests == 2; }));
    page.browser.finish_start();
    page.worker(1).succeed();
    EXPECT_TRUE(becomes_idle());
}

TEST_F(QueueStop, TheWatchdogAsksAgainUntilTheCancelledWorkerIsGone) {
    run_all(1);
    page.worker(1);
    page.queue.on_cancel_all_clicked();
    EXPECT_TRUE(wait_for([this] { return page.workers[0]->cancels == 2; }));
    std::weak_ptr<CardWorker> worker = page.workers[0];
    page.workers.clear();
    EXPECT_TRUE(worker.expired());
}

// --- Late reports ----------------------------------------------------------------------------------------------------

TEST_F(QueueStop, ALateSuccessCountsAndPreventsASecondUpload) {
    enum Second { NotStarted, Waiting, Prepared, Running };
    for (const Second second : {NotStarted, Waiting, Prepared, Running}) {
        SCOPED_TRACE(second);
        page.deck.remove(page.deck.cards());
        page.workers.clear();
        ANALYTICS_SUBMISSION_LOG.write(page.settings, {});
        page.browser.is_starting_slowly = false;
        run_all(2);
        page.worker(1);
        page.queue.on_cancel_all_clicked();
        const std::shared_ptr<ScriptedWorker> late = page.workers[0];

        page.browser.is_starting_slowly = second == Prepared;
        page.browser.requests = 0;
        if (second == Waiting) {
            page.run(2);
            page.worker(2);
        }
        if (second != NotStarted) {
            page.run(1);
            ASSERT_TRUE(wait_for([this] { return page.card(1).run_phase() != Phase::Idle; }));
        }
        if (second == Running) page.worker(2);
        if (second == Prepared) {
            ASSERT_TRUE(wait_for([this] { return page.browser.requests == 1; }));
        }
        late->succeed(u"Publish"_s, u"DESIGN1"_s);

        EXPECT_EQ(page.statuses().first(), u"Success");
        EXPECT_TRUE(page.card(1).is_edit_mode());
        EXPECT_EQ(ANALYTICS_SUBMISSION_LOG.read(page.settings).size(), 1);
        if (second == Running) {
            EXPECT_EQ(page.workers[1]->cancels, 1);
        }
        if (second == Waiting) page.worker(2).succeed();
        ASSERT_TRUE(becomes_idle());
        EXPECT_EQ(page.statuses().first(), u"Success");
        if (second == Prepared) page.browser.finish_start();
    }
}

TEST_F(QueueStop, WhatMayBeOnlineRunsAgainOnlyWhenTheUserSaysSo) {
    run_all(1);
    page.worker(1);
    page.queue.on_cancel_all_clicked();
    page.worker(1).fail(MAYBE_SUBMITTED, FailureKind::MaybeSubmitted);
    EXPECT_EQ(page.statuses().first(), u"Maybe submitted");
    EXPECT_EQ(page.queue.state(), State::Idle);
    ASSERT_TRUE(wait_for([this] { return titles() == QStringList{u"Check the Marketplace"_s}; }));
    EXPECT_EQ(user.dialogs[0].message, u"Listing #1 may already have been submitted.");

    page.queue.on_run_all_clicked();
    ASSERT_TRUE(is_told(u"No Valid Listings"_s));
    EXPECT_TRUE(user.dialogs.last().details.contains(u"#1"_s));
    run_all(1);
    EXPECT_EQ(page.worker(2).job.listings_data.text(0, Field::Title), u"Title 2");
    page.worker(2).succeed();
    ASSERT_TRUE(wait_for([this] { return titles().last() == u"Queue Complete"; }));
    EXPECT_TRUE(user.dialogs.last().details.contains(u"submitted: #1."_s)) << "#2 is known to be online";

    user.answer = [] { return false; };
    page.run(1);
    ASSERT_TRUE(is_told(u"Run Again?"_s));
    EXPECT_FALSE(page.queue.has_tasks());
    user.answer = [] { return true; };
    page.run(1);
    page.worker(3).fail(u"Something broke."_s);
    ASSERT_TRUE(becomes_idle());
    user.dialogs.clear();
    page.queue.on_run_all_clicked();
    ASSERT_TRUE(is_told(u"No Valid Listings"_s)) << "the user has agreed to that one run";
}

TEST_F(QueueStop, AProgramThatDiesWhileItSubmitsPublishesNothingTwice) {
    run_all(2);
    const ScriptedWorker& worker = page.worker(1);
    SQLite::Database other_program((QDir::homePath() + u"/data.db"_s).toStdString(), SQLite::OPEN_READWRITE, 5000);
    other_program.exec("BEGIN EXCLUSIVE");
    QTimer::singleShot(500, &page.queue, [&other_program] { other_program.exec("ROLLBACK"); });
    ASSERT_TRUE(worker.may_submit());
    worker.progress(99, u"Almost there..."_s);
    StoreKeeper store(QDir::homePath() + u"/data.db"_s);
    QList<StoredCard> left;
    ASSERT_TRUE(wait_for([&] {
        left = store.load_cards(store.card_ids(DatabaseManager::Which::Undecided).ids).cards;
        return left.size() == 2;
    }));
    EXPECT_EQ(left[0].data->automation_status, CardStatus::Unproven);

    QueuePage next_start;
    next_start.deck.append_stored_cards(left);
    next_start.run_all();
    EXPECT_EQ(next_start.worker(1).job.listings_data.text(0, Field::Title), u"Title 2");
    next_start.worker(1).succeed();
    EXPECT_TRUE(wait_for([&] { return next_start.queue.state() == State::Idle; }));
    EXPECT_EQ(next_start.workers.size(), 1);
}

TEST_F(QueueStop, ARunThatStopsBeforeItsLastClickHasSubmittedNothing) {
    page.add_card();
    for (const std::size_t run : {1, 2}) {
        page.run_all();
        ASSERT_TRUE(page.worker(run).may_submit());
        if (run == 2) page.queue.on_cancel_all_clicked();  // which waits for no report
        EXPECT_TRUE(page.card(1).design().may_be_submitted);
        page.worker(run).fail(CANCELLED_BY_USER, FailureKind::Cancelled);
        EXPECT_FALSE(page.card(1).design().may_be_submitted);
        ASSERT_TRUE(becomes_idle());
    }
}

TEST_F(QueueStop, AFullDiskKeepsNoDesignFromTheMarketplace) {
    if (!FullDisk::works()) GTEST_SKIP();
    run_all(1);
    page.worker(1);
    const FullDisk full;
    EXPECT_TRUE(page.worker(1).may_submit());
}

TEST_F(QueueStop, AnEditThatMayHaveBeenSavedIsSavedAgainOnlyWhenTheUserSaysSo) {
    page.add_card().apply_design_id(u"DESIGN1"_s);
    page.run_all();
    page.worker(1).fail(MAYBE_SUBMITTED, FailureKind::MaybeSubmitted);
    ASSERT_TRUE(becomes_idle());
    page.queue.on_run_all_clicked();
    ASSERT_TRUE(is_told(u"No Valid Listings"_s));
    page.run(1);
    page.worker(2);
    EXPECT_TRUE(titles().contains(u"Run Again?"_s));
}

// --- Cards and pages that go away ------------------------------------------------------------------------------------

TEST_F(QueueStop, ADeletedCardLeavesWhenItsRunHasReported) {
    run_all(3);
    page.worker(1);
    page.queue.on_run_all_clicked();
    page.deck.remove({&page.card(1), &page.card(2)});
    EXPECT_EQ(page.statuses(), (QStringList{u"Cancelling..."_s, u"Queued"_s}));
    EXPECT_EQ(page.workers[0]->cancels, 1);
    page.worker(1).fail(CANCELLED_BY_USER, FailureKind::Cancelled);
    EXPECT_EQ(page.statuses(), QStringList{u"Queued"_s});
    EXPECT_EQ(page.queue.state(), State::Paused) << "a deletion starts no upload";
    page.queue.on_run_all_clicked();
    EXPECT_EQ(page.worker(2).job.listings_data.text(0, Field::Title), u"Title 3");
    page.deck.let_go();  // without a word
    page.worker(2).succeed();
    EXPECT_TRUE(becomes_idle());
    EXPECT_TRUE(user.dialogs.isEmpty());
}

TEST_F(QueueStop, ADeletedCardWhoseDesignGotOnlineStaysUntilItIsDeletedAgain) {
    struct Case {
        bool is_all_cancelled;
        bool has_answer;
    };
    for (const auto& [is_all_cancelled, has_answer] :
         {Case{false, true}, {true, true}, {false, false}, {true, false}}) {
        SCOPED_TRACE(is_all_cancelled);
        SCOPED_TRACE(has_answer);
        page.workers.clear();
        user.dialogs.clear();
        run_all(1);
        page.worker(1);
        const std::shared_ptr<ScriptedWorker> worker = page.workers[0];
        if (is_all_cancelled) page.queue.on_cancel_all_clicked();
        page.deck.remove({&page.card(1)});
        page.deck.remove({&page.card(1)});  // an impatient user
        if (has_answer)
            worker->succeed(u"Publish"_s, u"DESIGN1"_s);
        else
            worker->fail(u"The connection broke."_s, FailureKind::MaybeSubmitted);
        EXPECT_EQ(page.statuses(), QStringList{has_answer ? u"Success"_s : u"Maybe submitted"_s});
        EXPECT_TRUE(is_told(u"Listing Not Deleted"_s));
        ASSERT_TRUE(becomes_idle());
        const auto reports_listing = [](const QueueUser::Shown& shown) {
            return !shown.is_question && shown.message.contains(u"#1");
        };
        EXPECT_EQ(std::ranges::count_if(user.dialogs, reports_listing), 1) << "no second message about its submission";
        page.deck.remove({&page.card(1)});
        EXPECT_TRUE(page.deck.cards().isEmpty());
    }
}

TEST_F(QueueStop, ACardThatCannotBeDeletedComesBackButNotIntoTheQueue) {
    if (!FullDisk::works()) GTEST_SKIP();
    run_all(2);
    page.worker(1);
    ASSERT_EQ(page.saver.write_all(), QString());
    {
        const FullDisk full;
        page.deck.remove({&page.card(2)});
        EXPECT_EQ(page.deck.cards().size(), 1);
        ASSERT_TRUE(wait_for([this] { return page.deck.cards().size() == 2; }));
    }
    EXPECT_EQ(page.card(2).run_phase(), Phase::Idle);
    page.worker(1).succeed();
    ASSERT_TRUE(becomes_idle());
    EXPECT_EQ(page.statuses(), QStringList({u"Success"_s, u"Cancelled"_s}));
}

TEST_F(QueueStop, ARunWhoseLastCardIsTakenAwayInAPauseEnds) {
    for (const bool deletes : {false, true}) {
        run_all(2);
        page.worker(page.workers.size() + 1);
        page.queue.on_run_all_clicked();
        page.workers.back()->succeed();
        deletes ? page.deck.remove({&page.card(2)}) : page.cancel(2);
        EXPECT_EQ(page.queue.state(), State::Idle);
        page.deck.remove(page.deck.cards());
    }
}

/// The uploaded listings were to become new designs. As edits they would turn what is published into drafts.
TEST_F(QueueStop, AListingWhoseResetIsTakenBackLeavesTheQueue) {
    CardHistory history(page.deck);
    for (int i = 0; i < 3; ++i) page.add_card();
    for (const int number : {2, 3}) {
        mark_sent(page.card(number), u"Publish"_s, u"DESIGN%1"_s.arg(number));
    }
    history.change({&page.card(2), &page.card(3)}, u"Edit mode reset in %1."_s, &Card::cancel_edit_mode);
    page.run_all();
    page.worker(1);
    history.undo();
    EXPECT_EQ(page.card(2).status(), CardStatus::Success);
    page.worker(1).succeed();
    ASSERT_TRUE(becomes_idle());
    EXPECT_EQ(page.workers.size(), 1);
    EXPECT_EQ(page.card(3).design().design_id, u"DESIGN3"_s);
}

TEST_F(QueueStop, AListingThatGetsADesignWhileItWaitsMakesNoDraftOfItUnasked) {
    for (int i = 0; i < 3; ++i) page.add_card();
    page.card(3).apply_design_id(u"DESIGN3"_s);  // of which the user is asked
    page.run_all();
    page.worker(1);
    page.card(2).apply_design_id(u"DESIGN2"_s);
    page.card(3).apply_design_id(u"DESIGN4"_s);
    page.worker(1).succeed();
    ASSERT_TRUE(becomes_idle());
    EXPECT_EQ(page.statuses(), QStringList({u"Success"_s, u"Skipped"_s, u"Skipped"_s}));
    EXPECT_EQ(page.workers.size(), 1);
}

TEST_F(QueueStop, AnUploadedListingWhoseEditWasCalledOffIsNotSentByRunAll) {
    for (int i = 0; i < 2; ++i) page.add_card();
    mark_sent(page.card(2), u"Publish"_s, u"DESIGN2"_s);
    page.card(2).set_status(CardStatus::Cancelled);
    page.run_all();
    page.worker(1).succeed();
    ASSERT_TRUE(becomes_idle());
    EXPECT_EQ(page.workers.size(), 1);
}

TEST_F(QueueStop, APausedRunEndsWhenItsOnlyListingIsDeletedAndWantedAgain) {
    CardHistory history(page.deck);
    run_all(1);
    page.worker(1);
    page.queue.on_run_all_clicked();
    history.remove({&page.card(1)});
    history.remove({&page.card(1)});
    history.undo();
    EXPECT_FALSE(history.can_undo());
    page.worker(1).fail({}, FailureKind::Cancelled);
    EXPECT_TRUE(becomes_idle());
    EXPECT_EQ(page.statuses(), QStringList{u"Cancelled"_s});
    EXPECT_EQ(page.card(1).run_phase(), Phase::Idle);
}

TEST_F(QueueStop, ThePageMayGoWhileACardRuns) {
    auto other = std::make_unique<QueuePage>();
    other->add_card();
    other->run_all();
    const std::shared_ptr<ScriptedWorker> worker = [&] {
        other->worker(1);
        return other->workers[0];
    }();
    other->queue.handle_cancel_all_request();
    other.reset();
    worker->succeed();
}
