/*
 * Checks how the queue treats listings that change around a run: edited texts, Design IDs typed or
 * removed while queued, and templates that lose products. Each test drives a shared harness, ends
 * the runs through its scripted workers, and compares the jobs, statuses and dialogs. Workers are
 * numbered by run and cards by position, so the two numbers often differ. Tests that depend on
 * typing pauses replace the clock and move it by hand.
 */
#include "automation/run/automation_settings.h"
#include "foundation/clock.h"
#include "queue_harness.h"
#include "store/database/store_worker.h"
#include "store/list/status_words.h"
#include "store/list/unsent_changes.h"
#include "store/records/store_settings.h"

#include <QTest>

using namespace std::chrono_literals;

/// Tests of edits to listings that are already uploaded.
class QueueEdits : public QueueTest {
protected:
    // The tests install clock functions that refer to their local variables. The source is reset
    // here, because those variables end with the test body.
    ~QueueEdits() override { clock_time::set_source({}); }

    /// Adds a listing that was uploaded as a draft.
    Card& add_submitted_card() {
        // The ID follows the card's number, so card 2 gets DESIGN2. The tests use the same IDs
        // when their workers succeed.
        Card& card = harness.add_card();
        mark_sent(card, u"Save Draft"_s, u"DESIGN%1"_s.arg(card.number()));
        return card;
    }
    // Returns the details of the first dialog with this title, or an empty text if there was none.
    QString details_of(const QString& title) const {
        const auto dialog = std::ranges::find(user.dialogs, title, &QueueUser::Shown::title);
        return dialog == user.dialogs.end() ? QString() : dialog->details;
    }
};

TEST_F(QueueEdits, AreListedInMessagesUntilUploaded) {
    for (int i = 0; i < 3; ++i) add_submitted_card();
    harness.card(2).set_text(ENGLISH, Field::Title, u"Better"_s);
    harness.card(3).set_text(ENGLISH, Field::Title, u"Better, too"_s);
    harness.queue.on_run_all_clicked();
    ASSERT_TRUE(wait_for_message(u"No Valid Listings"_s));
    EXPECT_EQ(
        details_of(u"No Valid Listings"_s),
        u"Changed but not uploaded: #2, #3. \"Run Edit Listing\" uploads the changes.\nAlready uploaded: #1 to #3."_s);

    // The failure makes #2 eligible for Run All. #3 is edited as well, but its last upload
    // succeeded, so it is only named in the messages.
    harness.run(2);
    harness.worker(1).fail(u"The page changed."_s);
    ASSERT_TRUE(wait_until_idle());
    harness.run_all();
    EXPECT_EQ(harness.worker(2).job.card_number, 2) << "a failed edit is uploaded again";
    harness.worker(2).fail(u"The page changed."_s);
    ASSERT_TRUE(wait_for_message(u"Queue Complete"_s));
    EXPECT_EQ(details_of(u"Queue Complete"_s),
              u"Changed but not uploaded: #2, #3. \"Run Edit Listing\" uploads the changes."_s);
    harness.run_all();
    harness.worker(3).succeed(u"Save Draft"_s, u"DESIGN2"_s);
    ASSERT_TRUE(wait_until_idle());
    // One run by hand and two by Run All, all of them for #2. #3 was never started.
    EXPECT_EQ(harness.workers.size(), 3);
    EXPECT_FALSE(UnsentChanges(harness.card(2)).is_listing_changed());
}

// If texts are left out of an upload, a successful run must not mark them as sent. After "Better",
// the listing still counts as changed. Back at "Title 1", it matches the first upload again and
// doesn't.
TEST_F(QueueEdits, KeepSkippedTextsMarkedAsChanged) {
    SKIP_UPLOAD_LISTING.write(harness.settings, true);
    Card& card = add_submitted_card();
    const SentListing old = card.design().sent;
    for (const bool is_text_new : {true, false}) {
        card.set_text(ENGLISH, Field::Title, is_text_new ? u"Better"_s : u"Title 1"_s);
        harness.run(1);
        ScriptedWorker& worker = harness.worker(is_text_new ? 1 : 2);
        EXPECT_EQ(worker.job.design.sent, old);
        // The worker reports the old texts as the marketplace's content, since it didn't send the
        // new ones.
        worker.result.listing = old;
        worker.succeed(u"Save Draft"_s, u"DESIGN1"_s);
        ASSERT_TRUE(wait_until_idle());
        EXPECT_EQ(UnsentChanges(card).is_listing_changed(), is_text_new);
    }
}

TEST_F(QueueEdits, StoreSubmittedContentWithNewDesign) {
    Card& card = harness.add_card();
    harness.run(1);
    SentListing sent;
    // A made-up fingerprint that wasn't computed from the card's title. Finding it in the card
    // later shows that the content comes from the worker's result.
    sent.set_text_fingerprint(ENGLISH, Field::Title, 5);
    harness.worker(1).result.listing = sent;
    harness.worker(1).succeed(u"Publish"_s, u"DESIGN1"_s);
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(card.design().sent, sent);
    ASSERT_EQ(harness.saver.write_all(), QString());
    // Opens the database separately, so the comparison covers what was really written and not the
    // card in memory.
    StoreWorker store(QDir::homePath() + u"/data.db"_s);
    const auto stored = store.load_cards(store.card_ids(DatabaseManager::CardSet::Session).ids).cards;
    EXPECT_EQ(stored.first().data->design.sent, sent);
}

TEST_F(QueueEdits, WaitUntilUserStopsTyping) {
    auto now = clock_time::now();
    // The function reads the variable by reference, so each later addition to it moves the clock.
    clock_time::set_source([&now] { return now; });
    for (int i = 0; i < 2; ++i) harness.add_card();
    // This text is typed before the card is queued, so the card doesn't have to wait.
    harness.card(1).type_text(ENGLISH, Field::Title, u"A cat"_s);
    harness.run_all();
    EXPECT_EQ(harness.worker(1).job.card_number, 1);
    harness.worker(1).succeed();
    EXPECT_EQ(harness.worker(2).job.card_number, 2);
    harness.worker(2).succeed();
    ASSERT_TRUE(wait_until_idle());

    for (int i = 0; i < 3; ++i) harness.add_card();
    harness.run_all();
    // Waits until card 3 runs, so that cards 4 and 5 are still queued when the typing starts.
    harness.worker(3);
    harness.card(4).type_text(ENGLISH, Field::Title, u"A ne"_s);
    harness.worker(3).succeed();
    EXPECT_EQ(harness.worker(4).job.card_number, 5) << "the other cards run first";
    EXPECT_EQ(status_words::line(harness.card(4)), u"Queued");
    harness.worker(4).succeed();
    // Only now is no other card left to run, so the queue waits for card 4 and its status says
    // why.
    ASSERT_TRUE(wait_for([&] { return harness.card(4).blocks_queue(); }));
    EXPECT_EQ(status_words::line(harness.card(4)), u"Queued, waiting for you to stop typing");
    harness.card(4).type_text(ENGLISH, Field::Title, u"A new cat"_s);
    // The last keystroke restarted the pause, so 29 seconds aren't enough. One more second makes
    // it 30, and the run starts with the final text.
    now += 29s;
    QTest::qWait(700);  // if the queue didn't wait for the user to stop typing, the run would have started by now
    EXPECT_EQ(harness.workers.size(), 4);
    now += 1s;
    EXPECT_EQ(harness.worker(5).job.listings_data.text(ENGLISH, Field::Title), u"A new cat");
    harness.worker(5).succeed();
    ASSERT_TRUE(wait_until_idle());
}

/// The run must wait until the user stops typing, because a partially typed Design ID may belong to another design.
TEST_F(QueueEdits, ApplyUnconfirmedDesignIdAfterTyping) {
    auto now = clock_time::now();
    clock_time::set_source([&now] { return now; });
    SUBMIT_ACTION.write(harness.settings, u"publish"_s);
    for (int i = 0; i < 2; ++i) harness.add_card();
    // Card 1 keeps the queue busy, so card 2 is still queued when its ID is typed.
    harness.run_all();
    harness.worker(1);
    harness.card(2).set_typed_design_id(u"DESIGN2"_s);
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_for([this] { return harness.card(2).blocks_queue(); }));
    harness.card(2).set_typed_design_id(u"DESIGN22"_s);
    now += 30s;
    EXPECT_EQ(harness.worker(2).job.design.design_id, u"DESIGN22");
}

/// The user can remove the Design ID of a queued listing by pressing Escape in its field.
TEST_F(QueueEdits, AreSkippedIfDesignIdIsRemovedWhileQueued) {
    // In publish mode, no question about turning drafts back into drafts gets in the way.
    SUBMIT_ACTION.write(harness.settings, u"publish"_s);
    // Records content sent from here together with the ID. In contrast, gets_id only enters an ID,
    // as for a design that was created elsewhere.
    const auto is_uploaded = [](Card& card) { mark_sent(card, u"Save Draft"_s, u"DESIGN2"_s); };
    const auto is_new = [](Card&) {};
    const auto gets_id = [](Card& card) { card.apply_design_id(u"DESIGN2"_s); };
    const auto loses_id = [](Card& card) { card.apply_design_id({}); };
    const struct {
        const char* name;
        std::function<void(Card&)> before;
        std::function<void(Card&)> while_queued;
        QString design_id;  ///< design that the run edits; empty if it creates a new one
        // True if the listing was queued as an edit and lost its ID without a reset. A run would
        // then create a second design, so the user has to start it explicitly.
        bool is_skipped = false;
    } cases[] = {
        {"sent from here", is_uploaded, loses_id, {}, true},
        {"never sent from here", gets_id, loses_id, {}, true},
        {"not confirmed", gets_id, [](Card& card) { card.set_typed_design_id(u" "_s); }, {}, true},
        {"reset", gets_id, &Card::cancel_edit_mode, {}},
        {"reset, and sent from here", is_uploaded, &Card::cancel_edit_mode, {}},
        {"another one", gets_id, [](Card& card) { card.apply_design_id(u"OTHER"_s); }, u"OTHER"_s},
        {"typed only now", is_new, gets_id, u"DESIGN2"_s},
        {"typed by mistake", is_new, [&](Card& card) { gets_id(card), loses_id(card); }, {}},
    };
    auto now = clock_time::now();
    clock_time::set_source([&now] { return now; });
    // Counts the runs across all cases, because they share one harness and its list of workers.
    std::size_t runs = 0;
    for (const auto& [name, before, while_queued, design_id, is_skipped] : cases) {
        SCOPED_TRACE(name);
        harness.deck.remove(harness.deck.cards());
        for (int i = 0; i < 2; ++i) harness.add_card();
        before(harness.card(2));
        // The run of card 1 stays open while card 2 is queued and changed. Its failure below lets
        // the queue go on to card 2.
        harness.run(1);
        harness.worker(++runs);
        harness.run(2);
        ASSERT_TRUE(wait_for([this] { return harness.queue.overview().rows.size() == 2; }));
        while_queued(harness.card(2));
        now += 30s;  // long enough for typing to count as finished
        harness.worker(runs).fail(u"The page changed."_s);
        if (is_skipped) {
            ASSERT_TRUE(wait_until_idle());
            EXPECT_EQ(harness.statuses(), (QStringList{u"Failed"_s, u"Skipped"_s}));
            EXPECT_TRUE(harness.card(2).status_note().endsWith(u"press \"Run This Listing\"."_s));
            // Run All must not take up the skipped listing either. Only card 1 runs again, so the
            // number of workers grows by one.
            harness.run_all();
            harness.worker(++runs).fail(u"The page changed."_s);
            ASSERT_TRUE(wait_until_idle());
            EXPECT_EQ(harness.statuses(), (QStringList{u"Failed"_s, u"Skipped"_s}));
            EXPECT_EQ(harness.workers.size(), runs);
            harness.run(2);  // the user runs only this listing, and confirms if asked
        }
        const ScriptedWorker& worker = harness.worker(++runs);
        // The ID is read when the run starts, not when the listing is queued: DESIGN2 replaced by
        // OTHER gives a job for OTHER.
        EXPECT_EQ(worker.job.design.design_id, design_id);
        worker.fail(u"The page changed."_s);
        ASSERT_TRUE(wait_until_idle());
    }
    // Only the first case asks: its listing was sent from here, and it is started by hand after
    // being skipped. The dialogs of all cases are counted together.
    EXPECT_EQ(titles().count(u"Run Again?"_s), 1) << "designs that this listing never uploaded need no question";
}

/// The user may have published the drafts on the marketplace. Saving them as drafts again would unpublish them.
TEST_F(QueueEdits, AskAboutDraftsOncePerQueue) {
    for (int i = 0; i < 3; ++i) add_submitted_card();
    Card& fresh = harness.add_card();
    // Declines the question, so the run must not enter the queue.
    user.answer = [] { return false; };
    harness.run(1);
    ASSERT_TRUE(wait_for_message(u"Save as a Draft?"_s));
    EXPECT_FALSE(harness.queue.has_tasks());

    user.dialogs.clear();
    // The second listing starts while the first question is still open. It must not cause another
    // one, since the answer applies to the whole queue.
    user.answer = [this] {  // starts another listing while the question is open
        harness.run(2);
        return wait_for([this] { return !harness.queue.is_about_to_run(); });
    };
    harness.run(1);
    harness.worker(1);
    user.answer = {};
    harness.run(3);
    harness.run(4);
    ASSERT_TRUE(wait_for([this] { return harness.queue.overview().rows.size() == 4; }));
    // Card 4 had no design when it was queued. It becomes a draft while waiting, which must not
    // lead to a question either.
    fresh.set_design(fresh.design().saved(content_to_send(fresh), u"Save Draft"_s, u"DESIGN4"_s));
    for (int run = 1; run <= 4; ++run) harness.worker(run).succeed(u"Save Draft"_s, u"DESIGN%1"_s.arg(run));
    ASSERT_TRUE(wait_for_message(u"Queue Complete"_s));
    EXPECT_EQ(titles(), (QStringList{u"Save as a Draft?"_s, u"Queue Complete"_s}));
    EXPECT_EQ(harness.statuses(), QStringList(4, u"Success"_s));
    // The queue had ended, so the earlier approval no longer counts and the question appears a
    // second time.
    harness.run(1);
    harness.worker(5).succeed();
    EXPECT_EQ(titles().count(u"Save as a Draft?"_s), 2);
}

TEST_F(QueueEdits, AreNamedIfRunAllMayUnpublishThem) {
    harness.add_card();
    // The new card is #1, so the published ones become #2 and #4 and the drafts #3 and #5. The
    // message groups them by what is known about them.
    for (const QString& action : {u"Publish"_s, u"Save Draft"_s, u"Publish"_s, u"Save Draft"_s}) {
        Card& card = harness.add_card();
        mark_sent(card, action, u"DESIGN%1"_s.arg(card.number()));
        // Run All skips listings that were uploaded successfully, so they are marked as failed to
        // be included.
        card.set_status(CardStatus::Failed);
    }
    user.answer = [] { return false; };
    harness.queue.on_run_all_clicked();
    ASSERT_TRUE(wait_for_message(u"Run All?"_s));
    EXPECT_EQ(message_of(u"Run All?"_s),
              u"#2, #4 may already be published. This run will turn them back into drafts.\n\n"
              "#3, #5: If you have since published one of these drafts on the marketplace, this run will turn it back "
              "into a draft.");
}

/// Edits keep a design's products, so publishing could offer products that the user has removed from the template.
TEST_F(QueueEdits, AskBeforePublishingProductsRemovedFromTemplate) {
    // Replaces the template with one that sells only the tee in the given country. It can be
    // called again while the queue runs.
    const auto offer = [this](const QString& markets) {
        harness.templates.set(
            u"tees"_s,
            TemplateRecord(Json{{"name", "Tees"},
                                {"products", {{"tee", {{"enabled", true}, {"markets", {markets.toStdString()}}}}}}}));
    };
    SUBMIT_ACTION.write(harness.settings, u"publish"_s);
    offer(u"US"_s);
    harness.follow_templates();
    // Cards 1 to 4 use the template. Card 5 has its own settings, so there is no template that
    // could have lost a product, and the message leaves it out.
    for (int i = 0; i < 5; ++i) {
        Card& card = harness.add_card(i == 4 ? QString(CUSTOM_SETTINGS_ID) : u"tees"_s);
        mark_sent(card, u"Save Draft"_s, u"DESIGN%1"_s.arg(i + 1));
        KnownDesign design = card.design();
        // The first card lists the countries in a different order. All three must still share one
        // line in the message.
        design.sent.add_offer(u"STANDARD_PULLOVER_HOODIE"_s,
                              i == 0 ? QStringList{u"US"_s, u"DE"_s} : QStringList{u"DE"_s, u"US"_s});
        design.sent.add_offer(u"tee"_s, {u"US"_s});
        card.set_design(design);
        card.set_status(CardStatus::Failed);
    }
    // Run All skips this card, so it must not appear in the question.
    harness.card(4).set_status(CardStatus::Success);
    harness.run_all();
    EXPECT_EQ(
        message_of(u"Run All?"_s),
        u"Some drafts contain products or countries that their template no longer has. They will go on sale, too, "
        u"unless you have removed them on the marketplace:\n"
        "#1 to #3: Pullover hoodie in Germany and the United States.");
    harness.worker(1).succeed(u"Publish"_s, u"DESIGN1"_s);
    // Card 2 has to be running before the template changes, so that the change affects only the
    // cards that are still queued.
    harness.worker(2);
    // The tee moves from the United States to the UK. The drafts still offer it in the United
    // States, which the user's approval of the hoodie didn't cover, so card 3 is skipped when its
    // turn comes.
    offer(u"UK"_s);
    harness.worker(2).succeed(u"Publish"_s, u"DESIGN2"_s);
    EXPECT_EQ(harness.worker(3).job.card_number, 5) << "the user hasn't approved selling the tee in the United States";
    EXPECT_EQ(harness.card(3).status(), CardStatus::Skipped);
    EXPECT_TRUE(harness.card(3).status_note().contains(u"tee in the United States"_s));
    EXPECT_TRUE(harness.card(3).status_note().endsWith(u"press \"Run Edit Listing\"."_s));
}
