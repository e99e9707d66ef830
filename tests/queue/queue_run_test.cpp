/*
 * Runs an automation queue from start to end with scripted workers and a fake browser, and checks
 * which cards run, in which order, how they end and what the user is told. A test adds cards,
 * starts the queue for one card or for all, fetches a worker by its number and ends that run with
 * succeed() or fail(), after which the queue goes on. Worker numbers count runs, not cards, so a
 * card that is run again gets a further worker. Fetching a worker also waits until it runs, which
 * keeps test and queue in step. Questions are answered inside the queue's call, but messages
 * arrive through the event loop, so tests wait for them.
 */
#include "automation/run/automation_log.h"
#include "automation/run/automation_settings.h"
#include "foundation/app_config.h"
#include "foundation/clock.h"
#include "queue/queue_harness.h"
#include "store/artwork/artwork.h"
#include "store/list/unsent_changes.h"

#include <QImage>
#include <QSemaphore>
#include <QSignalSpy>
#include <QTest>

#include <SQLiteCpp/SQLiteCpp.h>

#include <csignal>

#include <fcntl.h>
#include <unistd.h>

using testing::ElementsAre;
using Phase = Card::RunPhase;
using State = AutomationQueue::State;

// Adds nothing to the fixture. It gives these tests a suite name of their own, by which they can
// be filtered.
class QueueRun : public QueueTest {};

TEST_F(QueueRun, RunsEveryReadyCardOnceInListOrder) {
    for (int i = 0; i < 3; ++i) harness.add_card();
    harness.run_all();
    for (std::size_t number = 1; number <= 3; ++number) {
        const ScriptedWorker& worker = harness.worker(number);
        EXPECT_EQ(worker.job.listings_data.text(0, Field::Title), u"Title %1"_s.arg(number));
        EXPECT_EQ(worker.job.card_number, number);
        EXPECT_EQ(worker.job.amazon_email, u"seller@example.com");
        EXPECT_EQ(worker.job.password, u"secret");
        // The overview still contains the running card but no finished one: 3 rows during the
        // first run, 1 during the third.
        EXPECT_EQ(harness.queue.overview().rows.size(), 4 - static_cast<int>(number));
        // The address passed here becomes the design's address, which is why the cards are in edit
        // mode at the end.
        worker.succeed(u"Save Draft"_s, u"DESIGN%1"_s.arg(number));
    }
    // The closing message is delivered through a queued connection, so it can arrive after the
    // last call to succeed() has returned.
    ASSERT_TRUE(wait_for([this] { return !user.dialogs.isEmpty(); }));
    EXPECT_THAT(titles(), ElementsAre(u"Queue Complete"_s));
    EXPECT_EQ(harness.queue.state(), State::Idle);
    EXPECT_EQ(harness.workers.size(), 3);
    EXPECT_EQ(harness.statuses(), (QStringList{u"Success"_s, u"Success"_s, u"Success"_s}));
    for (const Card* const card : harness.deck.cards()) {
        EXPECT_TRUE(card->is_edit_mode());
        EXPECT_EQ(card->run_phase(), Phase::Idle);
    }
    // The browser stays open because this test doesn't turn on CLOSE_BROWSER_AFTER_QUEUE.
    EXPECT_TRUE(harness.browser.is_open);
}

TEST_F(QueueRun, SkipsUploadedListingsAndNewOnesWithoutImage) {
    // The status alone makes Run All treat this card as uploaded; it has no design ID.
    harness.add_card().set_status(CardStatus::Success);
    const QString gone = QDir::homePath() + u"/gone.png"_s;
    Card& without_image = harness.add_card();
    without_image.set_artwork(ArtworkSide::Front, gone);
    Card& edited = harness.add_card();
    edited.set_artwork(ArtworkSide::Front, gone);
    // With a design ID the card is an edit of an existing design, so the missing image file
    // doesn't prevent its run.
    edited.apply_design_id(u"DESIGN1"_s);
    harness.add_card().set_artwork(ArtworkSide::Front, {});  // the user hasn't chosen an image yet
    Card& mended = harness.add_card();
    mended.set_artwork(ArtworkSide::Front, gone);

    harness.run_all();
    EXPECT_TRUE(harness.worker(1).job.is_edit_mode());
    // A card that Run All skips isn't idle at once. It stays in this phase while the queue is
    // running.
    EXPECT_EQ(harness.card(1).run_phase(), Phase::AwaitingQueueEnd);
    EXPECT_EQ(without_image.run_phase(), Phase::AwaitingQueueEnd);
    // The image is repaired after the queue has chosen its cards. The card doesn't join this run,
    // but the final message no longer lists it: it names #2 and not #5.
    mended.set_artwork(ArtworkSide::Front, harness.image);
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_for_message(u"Queue Complete"_s));
    // Card 4 isn't named either. A card without any image path counts as unfinished, not as one
    // whose file has disappeared.
    EXPECT_EQ(user.dialogs.last().details, u"Skipped because the image file is missing: #2.");
    // Both pointers are fetched before the removal, so the numbers still fit. Cards 1 to 3 remain
    // for the second attempt.
    harness.deck.remove({&harness.card(4), &harness.card(5)});
    EXPECT_EQ(harness.workers.size(), 1);
    // A missing file leaves the status untouched in Run All. The same problem marks the card as
    // skipped if the user runs it alone.
    EXPECT_EQ(without_image.status(), CardStatus::None);

    harness.queue.on_run_all_clicked();
    ASSERT_TRUE(wait_for_message(u"No Valid Listings"_s));
    EXPECT_TRUE(user.dialogs.last().details.startsWith(
        u"No image, or the image file is missing: #2.\nAlready uploaded: #1, #3."_s));
}

TEST_F(QueueRun, DoesNotStartWithIncompleteCard) {
    harness.add_card();
    Card& card = harness.add_card(u"us_de"_s);
    // A brand that consists of spaces counts as missing.
    card.set_text(0, Field::Brand, u"  "_s);
    const QSignalSpy shown(&harness.queue, &AutomationQueue::incomplete_card_found);
    harness.queue.on_run_all_clicked();
    ASSERT_TRUE(wait_for_message(u"Brand or Title Required"_s));
    ASSERT_EQ(shown.count(), 1);
    EXPECT_EQ(shown[0][0].value<Card*>(), &card);
    EXPECT_TRUE(user.dialogs[0].message.startsWith(u"Listing #2 cannot start"));
    // add_card() fills in the English texts only, so the German listing lacks both fields, while
    // the English one lacks just the brand blanked above. The template's markets determine which
    // languages are checked.
    EXPECT_EQ(user.dialogs[0].details,
              u"Brand & Title for the DE listing (Germany (.de))\nBrand for the EN listing (United States (.com))");
    EXPECT_FALSE(harness.queue.has_tasks());

    // The new cards get the numbers 3 to 5. The message still describes the first incomplete card
    // in full and sums up the others as a range.
    for (int i = 0; i < 3; ++i) harness.add_card().set_text(0, Field::Title, {});
    harness.queue.on_run_all_clicked();
    // The title is the same as that of the first message, so waiting for the title would succeed
    // at once. The number of dialogs shows that a new one has arrived.
    ASSERT_TRUE(wait_for([&] { return user.dialogs.size() == 2; }));
    EXPECT_TRUE(user.dialogs.last().details.endsWith(u"\nTexts are also missing in: #3 to #5."_s));

    // A missing template is reported before missing texts, although cards 3 to 5 still have no
    // title.
    card.choose_template({});
    harness.queue.on_run_all_clicked();
    ASSERT_TRUE(wait_for_message(u"Template Required"_s));
    EXPECT_EQ(user.dialogs.size(), 3);
    EXPECT_EQ(user.dialogs.last().details, u"Listings without a template: #2");
    // The check comes before anything is queued, so a refused start leaves the status of all five
    // cards empty.
    EXPECT_EQ(harness.statuses(), QStringList(5, u""_s));
    EXPECT_EQ(harness.queue.state(), State::Idle);
}

TEST_F(QueueRun, AddsSingleCardToRunningQueue) {
    const Card& first = harness.add_card();
    harness.add_card();
    harness.run(2);
    // Waits until card 2 is running, so that the request for card 1 meets a busy queue.
    harness.worker(1);
    EXPECT_EQ(first.run_phase(), Phase::Idle);
    harness.run(1);
    // The request isn't necessarily handled within the call, so the phase has to be awaited.
    EXPECT_TRUE(wait_for([&] { return first.run_phase() == Phase::Waiting; }));
    EXPECT_EQ(first.status(), CardStatus::Queued);
    EXPECT_EQ(harness.workers.size(), 1);
    // The cards run in the order of the requests here: the first worker belongs to card 2, the
    // second to card 1.
    harness.worker(1).succeed();
    harness.worker(2).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.statuses(), (QStringList{u"Success"_s, u"Success"_s}));
}

TEST_F(QueueRun, RunsTwoCardsStartedTogether) {
    harness.add_card();
    harness.add_card();
    // The three requests follow each other without returning to the event loop, so the later ones
    // come before the first run has begun. The repeated request must not lead to a third worker.
    harness.run(1);
    harness.run(2);
    harness.run(2);  // second click of a double click on the run button
    harness.worker(1).succeed();
    harness.worker(2).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.workers.size(), 2);
    EXPECT_EQ(harness.statuses(), (QStringList{u"Success"_s, u"Success"_s}));
}

TEST_F(QueueRun, SkipsSingleNewListingWithoutImage) {
    const Card& card = harness.add_card();
    // The card keeps its path, but the file is gone. The shared image belongs to the harness, and
    // each test's fixture writes it anew.
    QFile::remove(harness.image);
    harness.run(1);
    ASSERT_TRUE(wait_for_message(u"Image Missing"_s));
    EXPECT_EQ(harness.statuses(), QStringList{u"Skipped"_s});
    EXPECT_FALSE(harness.queue.has_tasks());
    EXPECT_EQ(card.run_phase(), Phase::Idle);
}

TEST_F(QueueRun, ReportsMissingDataOfSingleListingInOrder) {
    // This card lacks template, title and image at once. The test repairs one after the other and
    // so shows the order of the checks: template, texts, image.
    Card& card = harness.add_card({});
    card.set_artwork(ArtworkSide::Front, {});
    card.set_text(0, Field::Title, {});
    const QSignalSpy shown(&harness.queue, &AutomationQueue::incomplete_card_found);
    harness.run(1);
    ASSERT_TRUE(wait_for_message(u"Template Required"_s));
    card.choose_template(CUSTOM_SETTINGS_ID);
    harness.run(1);
    ASSERT_TRUE(wait_for_message(u"Brand or Title Required"_s));
    // The signal has been emitted for the missing template and for the missing title.
    EXPECT_EQ(shown.count(), 2);
    // Missing settings or texts leave the status alone, since the run is refused. The missing
    // image below marks the card as skipped.
    EXPECT_EQ(card.status(), CardStatus::None);
    card.set_text(0, Field::Title, u"Title"_s);
    harness.run(1);
    ASSERT_TRUE(wait_for_message(u"Image Missing"_s));
    EXPECT_EQ(card.status(), CardStatus::Skipped);
}

TEST_F(QueueRun, SkipsUnusableArtworkWithReason) {
    const QString photo = QDir::homePath() + u"/photo.jpg"_s;
    const QString text = QDir::homePath() + u"/text.png"_s;
    // Both files contain plain text. The first is rejected for its extension, the second has the
    // right extension and is rejected for its content.
    for (const QString& path : {photo, text}) put(path, "no picture");
    harness.add_card().set_artwork(ArtworkSide::Front, photo);
    harness.add_card();
    // The front image of this card is usable, so the test also proves that the back image is
    // checked.
    harness.add_card().set_artwork(ArtworkSide::Back, text);
    const QString broken_copy = QDir::homePath() + u"/copy.png"_s;
    ASSERT_TRUE(QFile::copy(harness.image, broken_copy));
    // Cutting the copy in half keeps the beginning of a real PNG file. It must be reported as
    // incomplete, not as a file of another kind.
    ASSERT_TRUE(QFile::resize(broken_copy, QFileInfo(broken_copy).size() / 2));
    harness.add_card().set_artwork(ArtworkSide::Front, broken_copy);
    harness.run_all();
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_for_message(u"Queue Complete"_s));
    // Card 2 is the only one that gets a worker. The rejected cards don't stop the queue.
    EXPECT_EQ(harness.workers.size(), 1);
    EXPECT_EQ(harness.statuses(), (QStringList{u"Skipped"_s, u"Success"_s, u"Skipped"_s, u"Skipped"_s}));
    EXPECT_EQ(harness.card(4).status_note(), u"copy.png: The file is incomplete.");
    EXPECT_EQ(harness.card(1).status_note(), u"photo.jpg: Error: Only PNG files are accepted.");
    EXPECT_EQ(harness.card(3).status_note(), u"text.png: Error: Could not read the PNG file.");
    // The files exist but can't be used, and the final message lists these cards by number. The
    // reason for each is in its status note.
    EXPECT_TRUE(user.dialogs.last().details.contains(u"#1, #3, #4."));

    // Running the same card alone shows its reason in the message itself.
    harness.run(3);
    ASSERT_TRUE(wait_for_message(u"Image Missing"_s));
    EXPECT_EQ(user.dialogs.last().details, harness.card(3).status_note());
}

TEST_F(QueueRun, IgnoresFrontArtworkOfUploadedDesign) {
    const QString photo = QDir::homePath() + u"/photo.png"_s;
    QImage picture(artwork::RECOMMENDED_SIZE, QImage::Format_RGB32);
    picture.fill(Qt::red);
    // The explicit format overrides the extension, so JPEG data ends up in a file named .png.
    ASSERT_TRUE(picture.save(photo, "JPG"));
    harness.add_card().set_artwork(ArtworkSide::Front, photo);
    Card& online = harness.add_card();
    online.set_artwork(ArtworkSide::Front, photo);
    // Card 2 uses the same faulty file as card 1, but its design already exists, so the front
    // image is neither checked nor mentioned in a note.
    online.apply_design_id(u"ABC"_s);
    harness.run(1);
    ASSERT_TRUE(wait_for_message(u"Image Missing"_s));
    EXPECT_EQ(harness.card(1).status_note(),
              u"photo.png: Error: This is a JPEG file with the extension .png. Please save the image as a PNG.");
    harness.run(2);
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(online.status(), CardStatus::Success);
    EXPECT_EQ(online.status_note(), QString());
}

TEST_F(QueueRun, WarnsIfTemplateDoesNotPrintBack) {
    Card& card = harness.add_card(u"us_de"_s);
    // The template also sells in Germany. Without German texts the card would be refused before
    // its run.
    card.copy_texts(ENGLISH, Card::ALL_OTHER_LANGUAGES);
    card.set_artwork(ArtworkSide::Back, harness.image);
    harness.run(1);
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(card.status(), CardStatus::Success);
    // An unused back image is no reason to skip the card. The run succeeds and the card gets a
    // note.
    EXPECT_EQ(card.status_note(), u"The template doesn't use the back image.");
}

TEST_F(QueueRun, WarnsIfTemplateHasNoCountry) {
    // The product is enabled but names no markets. This doesn't prevent the run either; it leads
    // to a note on the successful card.
    harness.templates.set(
        u"nowhere"_s, TemplateRecord(json::parse(R"({"name": "Nowhere", "products": {"tee": {"enabled": true}}})")));
    // The deck has its own list of templates, which must be updated before a card can refer to the
    // new one.
    harness.follow_templates();
    const Card& card = harness.add_card(u"nowhere"_s);
    harness.run(1);
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(card.status(), CardStatus::Success);
    EXPECT_EQ(card.status_note(), u"No market is selected in the template.");
}

TEST_F(QueueRun, ContinuesAfterFailedCard) {
    // Stays 0 if no dialog opens, becomes 1 if the wait for the second worker times out and 2 if
    // that worker appears while the dialog is open.
    int statuses_while_dialog_is_open = 0;
    user.answer = [&] {
        // Wait for the second run, because the queue must continue while the dialog is open.
        statuses_while_dialog_is_open = wait_for([this] { return harness.workers.size() >= 2; }) ? 2 : 1;
        return true;
    };
    for (int i = 0; i < 3; ++i) harness.add_card();
    harness.run_all();
    // The tags must reach note, message and log unchanged, as the checks below compare the raw
    // text.
    harness.worker(1).fail(u"The page <b>changed</b>."_s);
    harness.worker(2).fail(u"The page changed again."_s);
    EXPECT_EQ(statuses_while_dialog_is_open, 2);
    // The warnings have to be set before succeed(), which sends a copy of the result.
    harness.worker(3).result.warnings = {u"No such color: Pink"_s};
    harness.worker(3).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.statuses(), (QStringList{u"Failed"_s, u"Failed"_s, u"Success"_s}));
    EXPECT_EQ(harness.card(1).status_note(), u"The page <b>changed</b>.");
    EXPECT_EQ(harness.card(3).status_note(), u"No such color: Pink");
    ASSERT_TRUE(wait_for_message(u"Queue Complete"_s));
    // The second failure opens no error dialog of its own. It appears in the count of the closing
    // message.
    EXPECT_THAT(titles(), ElementsAre(u"Automation Error"_s, u"Queue Complete"_s));
    EXPECT_EQ(user.dialogs[1].message, u"All listings in the queue have been processed: 1 succeeded, 2 failed.");
    EXPECT_EQ(user.dialogs[0].message, u"Listing #1: The page <b>changed</b>.");
    EXPECT_EQ(AutomationLog::instance().entries().first().details,
              Json({{"card_number", 1}, {"raw_error", "The page <b>changed</b>."}}));
}

TEST_F(QueueRun, ReportsSingleListingInOneMessage) {
    harness.add_card().set_status(CardStatus::Unconfirmed);  // none of the messages below may mention this listing
    // Counts the workers across all cases, because the cases share one queue and its workers are
    // numbered consecutively.
    std::size_t run = 0;
    const auto fail = [&](FailureKind kind) { harness.worker(++run).fail(u"The page changed."_s, kind); };
    // The order of the cases matters. The same failure leads to an error message the first time,
    // but only to the closing message the second time.
    const struct {
        const char* name;
        std::function<void()> end_run;
        QStringList titles;
    } cases[] = {
        {"success", [&] { harness.worker(++run).succeed(); }, {u"Queue Complete"_s}},
        {"unknown outcome", [&] { fail(FailureKind::Unconfirmed); }, {u"Check the Marketplace"_s}},
        {"first failure", [&] { fail(FailureKind::Failed); }, {u"Automation Error"_s}},
        {"second failure", [&] { fail(FailureKind::Failed); }, {u"Queue Complete"_s}},
        {"success after a pause",
         [&] {
             // This kind of failure pauses the queue and puts the card back. Run All then resumes
             // it, and the same card gets another worker, so one listing leads to two messages.
             fail(FailureKind::MarketplaceUnreachable);
             harness.queue.on_run_all_clicked();
             harness.worker(++run).succeed();
         },
         {u"Automation Paused"_s, u"Queue Complete"_s}},
    };
    for (const auto& [name, end_run, expected] : cases) {
        SCOPED_TRACE(name);
        user.dialogs.clear();
        harness.run(harness.add_card().number());
        end_run();
        ASSERT_TRUE(wait_until_idle());
        // Delivers messages that were posted just as the queue became idle, so that a surplus
        // message would be noticed by the comparison below.
        QCoreApplication::processEvents();
        EXPECT_EQ(titles(), expected);
        // The cards of the cases have the numbers 2 to 6, so "#1" can only refer to the
        // unconfirmed listing from the beginning.
        EXPECT_FALSE(user.dialogs.last().details.contains(u"#1"_s)) << user.dialogs.last().details.toStdString();
    }

    harness.run(harness.add_card().number());
    const Card& second = harness.add_card();
    harness.run(second.number());
    // The second card must have joined the queue before the first run ends. Otherwise, the first
    // would be treated as a single listing.
    ASSERT_TRUE(wait_for([&] { return second.run_phase() != Phase::Idle; }));
    // A single listing with this outcome gets just "Check the Marketplace". With two listings in
    // the queue, a closing message is expected as well.
    fail(FailureKind::Unconfirmed);
    harness.worker(++run).succeed();
    EXPECT_TRUE(wait_for_message(u"Queue Complete"_s)) << "another listing was queued, too";
}

/// All questions come before the first upload, since the user may leave the computer afterwards.
TEST_F(QueueRun, AsksBeforeUploadingHiddenListingsOrUnpublishing) {
    for (int i = 0; i < 3; ++i) harness.add_card();
    // The ID comes from the user and not from a run, so the queue can't know whether the design
    // has been published.
    harness.card(2).apply_design_id(u"DESIGN2"_s);
    harness.queue.set_hidden_predicate([this](const Card& card) { return &card == &harness.card(3); });
    // Declines each question. The queue must then return to idle without having created a worker.
    user.answer = [] { return false; };
    harness.queue.on_run_all_clicked();
    ASSERT_TRUE(wait_for_message(u"Run All?"_s));
    // One question covers both concerns: the hidden card 3 and the possibly published design of
    // card 2.
    EXPECT_EQ(user.dialogs.last().message,
              u"3 listings will be uploaded, one of which is hidden by your filter or search.\n\n"
              "#2 may already be published. This run will turn it back into a draft.");
    EXPECT_EQ(harness.queue.state(), State::Idle);
    harness.run(2);
    ASSERT_TRUE(wait_for_message(u"Save as a Draft?"_s));
    EXPECT_TRUE(harness.workers.empty());

    // Without an answer function, the simulated user confirms everything.
    user.answer = {};
    harness.run(2);
    // From this run on, the queue knows that the design of card 2 is a draft, so saving it as a
    // draft again takes nothing offline.
    harness.worker(1).succeed(u"Save Draft"_s, u"DESIGN2"_s);
    ASSERT_TRUE(wait_until_idle());
    user.dialogs.clear();
    harness.queue.set_hidden_predicate([](const Card&) { return false; });
    // A change after the upload makes the listing differ from what was sent, which gives the
    // second run something to upload.
    harness.card(2).set_text(0, Field::Title, u"New title"_s);
    EXPECT_TRUE(UnsentChanges(harness.card(2)).is_listing_changed());
    harness.run(2);
    harness.worker(2).succeed(u"Save Draft"_s, u"DESIGN2"_s);
    ASSERT_TRUE(wait_until_idle());
    user.dialogs.clear();
    // Card 2 has been uploaded, so cards 1 and 3 remain. They get the workers 3 and 4.
    harness.run_all();
    EXPECT_EQ(questions(), 0) << "the design is known to be a draft";
    harness.worker(3).succeed();
    harness.worker(4).succeed();
    ASSERT_TRUE(wait_until_idle());
}

/// If the user imports the same workbook twice, the second import creates new listings for designs that may already be
/// online. Run All must not upload these designs again without asking.
TEST_F(QueueRun, AsksBeforeUploadingContentOfAnotherListing) {
    for (int i = 0; i < 4; ++i) harness.add_card();
    // Both `sent` and `lost` have the content of card 1: one with a known address, the other
    // without one but possibly online. `with_other_template` has the content of card 2 except for
    // the template.
    CardRecord sent = harness.card(1).record();
    sent.design.edit_url = u"DESIGN1"_s;
    sent.automation_status = CardStatus::Success;
    CardRecord lost = harness.card(1).record();
    lost.design.may_be_online_without_url = true;
    CardRecord with_other_template = harness.card(2).record();
    with_other_template.template_id = u"another"_s;
    with_other_template.design.may_be_online_without_url = true;
    // Stores the deck's own cards first. An empty string means that no error occurred.
    ASSERT_EQ(harness.saver.write_all(), QString());
    // The earlier cards are written directly to the database and don't appear in the deck, like
    // those of a previous import.
    DatabaseManager(QDir::homePath() + u"/data.db"_s)
        .save_many_cards(
            {{u"earlier_1"_s, 1, sent}, {u"earlier_2"_s, 2, with_other_template}, {u"earlier_3"_s, 3, lost}});
    bool is_known = false;
    // The finder reads the database in the background and reports through the callback. Asking
    // sooner could meet incomplete knowledge.
    harness.deck.resubmission_finder().read([&] { is_known = true; });
    ASSERT_TRUE(wait_for([&] { return is_known; }));
    const auto asked = [this] {
        // Removes the previous question, which has the same title and would end the wait below too
        // early.
        user.dialogs.clear();
        harness.queue.on_run_all_clicked();
        return wait_for_message(u"Run All?"_s) ? user.dialogs.last().message : QString();
    };
    user.answer = [] { return false; };
    // Card 1 is named once although two stored cards match it. Card 2 isn't named, since the
    // stored card with its texts has another template.
    EXPECT_EQ(asked(), u"#1 was uploaded before and will be uploaded again as a new design.");
    // The copy follows its original as #2 and has the same content, so both are reported.
    harness.deck.duplicate(harness.card(1));
    EXPECT_EQ(asked(), u"#1, #2 were uploaded before and will be uploaded again as new designs.");
    EXPECT_TRUE(harness.workers.empty());

    user.answer = {};
    user.dialogs.clear();
    // Removes the card with the uploaded content and its copy. Three cards are left, and since
    // every earlier attempt was declined, their workers start at number 1.
    harness.deck.remove({harness.deck.cards()[0], harness.deck.cards()[1]});
    harness.run_all();
    EXPECT_EQ(questions(), 0) << "the remaining listings are new";
    for (int run = 1; run <= 3; ++run) harness.worker(run).succeed();
    ASSERT_TRUE(wait_until_idle());
}

TEST_F(QueueRun, AsksIfLockedStoreHidesEarlierUploads) {
    harness.add_card();
    ASSERT_EQ(harness.saver.write_all(), QString());
    SQLite::Database other_program((QDir::homePath() + u"/data.db"_s).toStdString(), SQLite::OPEN_READWRITE, 5000);
    // Holds an exclusive lock through a second connection, as another program might, so the finder
    // can't read the earlier uploads.
    other_program.exec("BEGIN EXCLUSIVE");
    user.answer = [] { return false; };
    harness.queue.on_run_all_clicked();
    ASSERT_TRUE(wait_for_message(u"Run All?"_s));
    EXPECT_TRUE(message_of(u"Run All?"_s).contains(u"Vantrelle can't tell whether this one was uploaded before"_s));
    harness.run(1);
    ASSERT_TRUE(wait_for_message(u"Run This Listing?"_s));
    // A single run can't rely on the store either, and gives the same explanation under its own
    // title.
    EXPECT_EQ(message_of(u"Run This Listing?"_s), message_of(u"Run All?"_s));
    user.dialogs.clear();
    // Releases the lock while Run All is waiting. The simulated user would still decline, so a
    // question would keep run_all() from seeing any tasks.
    QTimer::singleShot(500, &harness.queue, [&other_program] { other_program.exec("ROLLBACK"); });
    harness.run_all();
    EXPECT_EQ(questions(), 0) << "Run All waits until the store is available";
}

TEST_F(QueueRun, AsksAgainIfEarlierUploadsBecomeKnown) {
    harness.add_card();
    CardRecord sent = harness.card(1).record();
    sent.automation_status = CardStatus::Success;
    // This earlier upload has a time but no address. Together with its status, that is enough to
    // recognize it.
    sent.design.sent_at = u"2026-12-24T20:00:00"_s;
    ASSERT_EQ(harness.saver.write_all(), QString());
    DatabaseManager(QDir::homePath() + u"/data.db"_s).save_card(u"earlier"_s, 2, sent);
    SQLite::Database other_program((QDir::homePath() + u"/data.db"_s).toStdString(), SQLite::OPEN_READWRITE, 5000);
    other_program.exec("BEGIN EXCLUSIVE");
    // The first question comes while the store is locked. The answer releases the lock, waits
    // until the finder has read the store, and confirms. The second question comes with the finder
    // ready and is declined.
    user.answer = [&] {
        if (harness.deck.resubmission_finder().is_ready()) return false;
        other_program.exec("ROLLBACK");
        return wait_for([&] { return harness.deck.resubmission_finder().is_ready(); });
    };
    harness.queue.on_run_all_clicked();
    // The first confirmation was given without knowing about the earlier upload, so it doesn't
    // count for the second, more specific question.
    ASSERT_TRUE(wait_for([this] { return titles().count(u"Run All?"_s) == 2; }));
    EXPECT_EQ(user.dialogs.last().message, u"#1 was uploaded before and will be uploaded again as a new design."_s);
    EXPECT_TRUE(harness.workers.empty());
}

TEST_F(QueueRun, ReportsMissingLoginOncePerQueue) {
    StoredLogin(harness.settings).forget();
    for (int run = 1; run <= 2; ++run) {
        // Each pass starts with two new cards, so the second pass is a separate queue and must
        // report the missing login again.
        harness.deck.remove(harness.deck.cards());
        harness.add_card();
        harness.add_card();
        harness.run_all();
        ASSERT_TRUE(wait_until_idle());
        EXPECT_EQ(harness.statuses(), (QStringList{u"Failed"_s, u"Failed"_s}));
        ASSERT_TRUE(wait_for([&] { return titles().count(u"Queue Complete"_s) == run; }));
        // Both cards fail for the same reason, but the message appears once per queue: after the
        // second pass the count is 2, not 4.
        EXPECT_EQ(titles().count(u"Amazon Credentials Required"_s), run);
    }
    // The login is checked before the browser is requested.
    EXPECT_EQ(harness.browser.requests, 0);
}

/// If the login fails, all other listings would fail, too, and retrying a wrong password could lock the account.
TEST_F(QueueRun, PausesAndRequeuesCardIfAllWouldFail) {
    for (int i = 0; i < 2; ++i) harness.add_card();
    harness.run_all();
    std::size_t attempts = 0;
    for (const FailureKind kind : {FailureKind::LoginRefused, FailureKind::SignInUnfinished, FailureKind::WrongAccount,
                                   FailureKind::MarketplaceUnreachable, FailureKind::OtherPageShown}) {
        const ScriptedWorker& worker = harness.worker(++attempts);
        // The card that caused the pause is the first to run again, so every attempt in this loop
        // is for card 1.
        EXPECT_EQ(worker.job.listings_data.text(0, Field::Title), u"Title 1");
        worker.fail(u"Do this, then press Resume Automation."_s, kind);
        // Checked without waiting: the queue has to pause within the worker's report, before
        // another card could start.
        EXPECT_EQ(harness.queue.state(), State::Paused);
        EXPECT_FALSE(harness.queue.is_using_browser()) << "the user may have to clear the browser's data";
        EXPECT_EQ(harness.statuses(), (QStringList{u"Queued"_s, u"Queued"_s}));
        ASSERT_TRUE(wait_for([&] { return user.dialogs.size() == static_cast<int>(attempts); }));
        EXPECT_EQ(user.dialogs.last().message, u"Do this, then press Resume Automation.");
        EXPECT_EQ(user.dialogs.last().details, u"Listing #1 comes first when you resume.");
        // While the queue is paused, this click resumes it instead of starting a new one.
        harness.queue.on_run_all_clicked();
    }
    // Five attempts have failed by now. The sixth belongs to card 1 again and the seventh to card
    // 2, which has been waiting all the time.
    harness.worker(++attempts).succeed();
    harness.worker(++attempts).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.statuses(), (QStringList{u"Success"_s, u"Success"_s}));
}

TEST_F(QueueRun, PausesAfterTwoServerErrorsInARow) {
    for (int i = 0; i < 8; ++i) harness.add_card();
    harness.run_all();
    // Runs 1, 3 and 5 fail with a server error, but the success of run 2 and the rejection in run
    // 4 each end the series. Run 6 doesn't, so the error of run 7 is the second in a row and
    // pauses the queue.
    harness.worker(1).fail(u"Error 503."_s, FailureKind::UnconfirmedServerError);
    harness.worker(2).succeed();
    harness.worker(3).fail(u"Error 503."_s, FailureKind::UnconfirmedServerError);
    harness.worker(4).fail(u"The marketplace rejected it."_s);
    harness.worker(5).fail(u"Error 503."_s, FailureKind::UnconfirmedServerError);
    EXPECT_EQ(harness.queue.state(), State::Running) << "the marketplace has responded in between";
    // An empty listing in the result tells the queue that the run failed before it submitted
    // anything.
    harness.worker(6).result.listing = {};
    harness.worker(6).fail(u"No such product."_s);  // doesn't end the series of errors, because nothing was submitted
    harness.worker(7).fail(u"Error 503."_s, FailureKind::UnconfirmedServerError);
    EXPECT_EQ(harness.queue.state(), State::Paused);
    EXPECT_TRUE(wait_for_message(u"Marketplace Unavailable"_s));
    harness.queue.on_run_all_clicked();
    harness.worker(8).succeed();
    ASSERT_TRUE(wait_for_message(u"Check the Marketplace"_s));
    // These cards aren't queued again after the pause, because a repeated run might submit them
    // twice. Worker and card numbers therefore match in this test.
    EXPECT_EQ(message_of(u"Check the Marketplace"_s),
              u"These listings may already have been submitted: #1, #3, #5, #7.");
    EXPECT_EQ(harness.statuses().count(u"Maybe submitted"_s), 4);
}

TEST_F(QueueRun, PausesIfTwoTemplatesCannotBePublished) {
    const QString limit = u"It says: You have reached today's limit."_s;
    harness.templates.set(
        u"us"_s,
        TemplateRecord(json::parse(R"({"name": "US", "products": {"tee": {"enabled": true, "markets": ["US"]}}})")));
    harness.follow_templates();
    // Cards 1 and 2 use the new template, cards 3 to 5 use custom settings, for which a job has no
    // template data.
    for (int i = 0; i < 5; ++i) harness.add_card(i < 2 ? u"us"_s : CUSTOM_SETTINGS_ID);
    harness.run_all();
    // The first failure doesn't pause the queue, because the cause may be a faulty template.
    harness.worker(1).fail(limit, FailureKind::PublishingClosed);
    EXPECT_FALSE(harness.worker(2).job.template_data) << "a listing with another template runs next";
    // The reason differs from the first one, so this failure doesn't pause the queue although it
    // comes from another template. The queue goes on until the limit has been reported twice more.
    harness.worker(2).fail(u"It says: The title is taken."_s, FailureKind::PublishingClosed);
    harness.worker(3).fail(limit, FailureKind::PublishingClosed);
    harness.worker(4).fail(limit, FailureKind::PublishingClosed);
    EXPECT_EQ(harness.queue.state(), State::Paused);
    EXPECT_TRUE(wait_for_message(u"Automation Paused"_s));
    EXPECT_TRUE(message_of(u"Automation Paused"_s).contains(limit));
    harness.queue.on_run_all_clicked();
    harness.worker(5).fail(limit, FailureKind::PublishingClosed);
    // Usually, two failures with the same template don't pause the queue, because the template may be the cause. They
    // do now, because no listing with another template is waiting that could be tried instead.
    harness.worker(6).fail(limit, FailureKind::PublishingClosed);
    EXPECT_EQ(harness.queue.state(), State::Paused);
    harness.queue.on_run_all_clicked();
    // One card is left after the second pause. Its success ends the queue.
    harness.worker(7).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.statuses().last(), u"Success");
}

TEST_F(QueueRun, EditsAutosavedDraftInNextRun) {
    harness.add_card();
    harness.run_all();
    // The marketplace may have saved a draft before the run failed. Its ID must be set before
    // fail(), which sends a copy of the result.
    harness.worker(1).result.autosaved_draft = u"DESIGN1"_s;
    harness.worker(1).fail(u"No such product."_s);
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.statuses().first(), u"Failed");
    harness.run_all();
    // The failed run has still given the card its design, so the next run edits the draft instead
    // of creating a second one.
    EXPECT_TRUE(harness.worker(2).job.design.edit_url.contains(u"DESIGN1"));
    EXPECT_EQ(questions(), 0) << "the design is known to be a draft";
    harness.worker(2).fail(u"Cancelled"_s, FailureKind::Cancelled);
    ASSERT_TRUE(wait_until_idle());
    harness.run_all();
    // A cancelled edit doesn't count as an upload, so Run All includes the card again and keeps
    // the design.
    EXPECT_TRUE(harness.worker(3).job.is_edit_mode()) << "the draft has not been uploaded by a run yet";
}

TEST_F(QueueRun, RetriesBrowserWithNextCard) {
    harness.add_card();
    harness.add_card();
    harness.browser.failure = {u"Chrome Not Found"_s, u"Please install Chrome."_s, u"no binary"_s};
    harness.queue.on_run_all_clicked();
    // Wait for the first card to fail before clearing the failure. FakeBrowser looks at `failure`
    // when a start finishes, so the next attempt succeeds.
    ASSERT_TRUE(wait_for([this] { return harness.statuses().first() == u"Failed"; }));
    harness.browser.failure.reset();
    // No worker was created for card 1, because its browser didn't start. The first worker belongs
    // to card 2.
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.statuses(), (QStringList{u"Failed"_s, u"Success"_s}));
    EXPECT_TRUE(titles().contains(u"Chrome Not Found"_s));
    EXPECT_EQ(user.dialogs[0].message, u"Please install Chrome."_s);

    // The user installs another driver and clicks Run All. If that driver doesn't match either, the message reappears.
    harness.browser.failure = {
        u"Driver Version Mismatch"_s, u"Please get another driver."_s, u"version"_s, {{u"Go"_s}}};
    // Card 1 failed before and card 3 is new, so Run All queues these two. Unlike the missing
    // browser above, this failure pauses the queue and neither card fails.
    harness.add_card();
    harness.run_all();
    for (int times = 1; times <= 2; ++times) {
        ASSERT_TRUE(wait_for([&] { return titles().count(u"Driver Version Mismatch"_s) == times; }));
        EXPECT_TRUE(user.dialogs.last().details.contains(u"Go"));
        EXPECT_EQ(harness.queue.state(), State::Paused);
        EXPECT_EQ(harness.statuses(), (QStringList{u"Queued"_s, u"Success"_s, u"Queued"_s}));
        // The first pass resumes with the failure still present, so the message must appear a
        // second time. Only then does the browser start.
        if (times == 2) harness.browser.failure.reset();
        harness.queue.on_run_all_clicked();
    }
    harness.worker(2).succeed();
    harness.worker(3).succeed();
    EXPECT_TRUE(wait_until_idle());
}

/// A network folder doesn't respond if its computer is off.
TEST_F(QueueRun, NamesUnresponsiveFolder) {
    harness.add_card();
    const int file = ::open(QFile::encodeName(harness.image).constData(), O_RDONLY);
    // The kernel sends SIGIO to the holder of a lease when someone else opens the file. By
    // default, this signal would end the test program.
    std::signal(SIGIO, SIG_IGN);
    ASSERT_EQ(::fcntl(file, F_SETLEASE, F_WRLCK), 0) << "needed to block every attempt to open the file";
    QSemaphore pictures;
    // Occupies every thread of the file pool, so that tasks submitted to it later have to wait.
    for (int i = 0; i < pools::files().maxThreadCount(); ++i) pools::files().start([&] { pictures.acquire(); });
    harness.queue.on_run_all_clicked();
    EXPECT_TRUE(wait_for_message(u"Waiting for Artwork"_s));
    // The message names the folder and not the image, since the folder is what doesn't respond.
    EXPECT_TRUE(user.dialogs.first().message.endsWith(u'\n' + QDir::homePath()))
        << user.dialogs.first().message.toStdString();
    ::close(file);
    // Releases one permit for each blocked task. With fewer, some tasks would keep waiting for a
    // semaphore that ends with this test.
    pictures.release(pools::files().maxThreadCount());
    harness.worker(1).succeed();
    EXPECT_TRUE(wait_until_idle());
}

TEST_F(QueueRun, FailsCardWhoseTemplateWasDeleted) {
    harness.add_card();
    Card& card = harness.add_card(u"us_de"_s);
    // The template includes Germany, so the card needs German texts to get past the check when the
    // queue starts.
    card.set_text(language_index(u"de"), Field::Brand, u"Marke"_s);
    card.set_text(language_index(u"de"), Field::Title, u"Titel"_s);
    harness.queue.on_run_all_clicked();
    // Card 1 has custom settings and is running, so card 2 is still waiting when its template is
    // deleted.
    EXPECT_FALSE(harness.worker(1).job.template_data);

    // Delete the template while its card is queued. The card still offers it until the Uploader page is shown again.
    harness.templates.remove(u"us_de"_s);
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_until_idle());
    // The template is looked up again when the card's turn comes. Without it, the card fails
    // before a worker is created.
    EXPECT_EQ(harness.workers.size(), 1);
    EXPECT_EQ(harness.statuses().last(), u"Failed");
    ASSERT_TRUE(wait_for([this] { return !user.dialogs.isEmpty(); }));
    EXPECT_TRUE(user.dialogs[0].message.endsWith(u"Please select a template or choose 'Custom settings'."));
}

TEST_F(QueueRun, WaitsForRequestedTexts) {
    for (int i = 0; i < 2; ++i) harness.add_card();
    // Card 1 is waiting for its texts, so the queue lets card 2 run first.
    harness.card(1).set_text_request(Card::TextRequest::Generation);
    harness.run_all();
    EXPECT_EQ(harness.worker(1).job.listings_data.text(0, Field::Title), u"Title 2");
    harness.worker(1).succeed();
    QTest::qWait(300);  // if the queue didn't wait for the texts, the next run would have started by now
    // The queue stays in the running state although no worker is busy, because card 1 is still
    // due.
    EXPECT_EQ(harness.queue.state(), State::Running);
    EXPECT_EQ(harness.workers.size(), 1);
    // The title is set after the request is cleared, and yet the job contains it. The queue must
    // not create the job inside set_text_request(), or it would upload the old title.
    harness.card(1).set_text_request(Card::TextRequest::None);
    harness.card(1).set_text(0, Field::Title, u"Generated"_s);
    EXPECT_EQ(harness.worker(2).job.listings_data.text(0, Field::Title), u"Generated");
    harness.worker(2).succeed();
    ASSERT_TRUE(wait_until_idle());

    harness.add_card().set_text_request(Card::TextRequest::Generation);
    harness.run_all();
    // Card 3 is the only one left and has no worker. Cancelling it must end the queue immediately
    // instead of waiting for its texts.
    harness.cancel(3);
    EXPECT_EQ(harness.queue.state(), State::Idle);
    EXPECT_EQ(harness.card(1).run_phase(), Phase::Idle);
}

TEST_F(QueueRun, DetectsChangesOfQueuedAndRunningCards) {
    for (int i = 0; i < 2; ++i) harness.add_card();
    harness.run_all();
    // The changes below must come after the first job was created, so that card 1 changes during
    // its run and card 2 while it is queued.
    harness.worker(1);
    harness.card(1).set_text(0, Field::Title, u"Without the typing error"_s);
    harness.card(2).set_text(0, Field::Brand, {});
    harness.worker(1).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(harness.workers.size(), 1) << "a listing without a brand can't run";
    EXPECT_EQ(harness.statuses(), (QStringList{u"Success"_s, u"Failed"_s}));
    EXPECT_EQ(harness.card(1).status_note(),
              u"The listing was changed during its upload. The marketplace has the previous version.");
    // Texts are checked again just before a run, because they can change after the check at the
    // start of the queue.
    EXPECT_EQ(harness.card(2).status_note(), u"Preparation failed: Missing: Brand for the EN listing");
}

TEST_F(QueueRun, ClosesBrowserAfterLastCardIfEnabled) {
    CLOSE_BROWSER_AFTER_QUEUE.write(harness.settings, true);
    harness.add_card();
    harness.add_card();
    harness.run_all();
    harness.worker(1).succeed();
    // The second worker is running at this point, so the check below proves that the browser isn't
    // closed between two cards.
    harness.worker(2);
    EXPECT_TRUE(harness.browser.is_open);
    harness.worker(2).succeed();
    ASSERT_TRUE(wait_until_idle());
    EXPECT_FALSE(harness.browser.is_open);
}

TEST_F(QueueRun, LogsEachSubmissionWithTime) {
    // Fixes the clock at a time with 120000 microseconds, which the log shows as ".120000".
    clock_time::set_source([] {
        const QDateTime day(QDate(2026, 3, 3), QTime(14, 5, 9));
        return clock_time::TimePoint(std::chrono::seconds(day.toSecsSinceEpoch()) + std::chrono::microseconds(120000));
    });
    for (int i = 0; i < 3; ++i) harness.add_card();
    // An existing design is logged as EDIT, a new one as CREATE.
    harness.card(2).apply_design_id(u"DESIGN1"_s);
    harness.queue.on_run_all_clicked();
    harness.worker(1).succeed(u"Publish"_s);
    harness.worker(2).succeed(u"Save Draft"_s);
    // An action other than publishing or saving a draft isn't logged, so three runs lead to two
    // entries.
    harness.worker(3).succeed(u"Something else"_s);
    ASSERT_TRUE(wait_until_idle());
    // The clock's source outlives this test. Without this call, later tests in the same process
    // would still see the fixed time.
    clock_time::set_source({});
    EXPECT_THAT(ANALYTICS_SUBMISSION_LOG.read(harness.settings),
                ElementsAre(u"2026-03-03T14:05:09.120000,Publish,1,CREATE"_s,
                            u"2026-03-03T14:05:09.120000,Save Draft,1,EDIT"_s));
}

TEST_F(QueueRun, CancelsEveryCardOfLongQueue) {
    for (int i = 0; i < 60; ++i) harness.add_card();
    harness.run_all();
    // Card 1 is running, so 59 of the 60 cards are waiting.
    ASSERT_TRUE(wait_for([this] { return harness.statuses().count(u"Queued"_s) == 59; }));
    // The message of a progress report becomes the card's status text.
    harness.worker(1).progress(40, u"Uploading..."_s);
    EXPECT_EQ(harness.statuses().first(), u"Uploading...");
    harness.queue.on_cancel_all_clicked();
    // The queue is idle as soon as the call returns. The statuses and phases of a long queue may
    // follow later, so they are awaited below.
    EXPECT_EQ(harness.queue.state(), State::Idle);
    ASSERT_TRUE(wait_for([this] { return harness.statuses().count(u"Cancelled"_s) == 60; }));
    ASSERT_TRUE(wait_for([this] { return harness.card(60).run_phase() == Phase::Idle; }));
}
