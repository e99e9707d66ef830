/*
 * Replays events on one simulated listing, such as runs, edits, crashes, restores and typed Design
 * IDs, and checks what the user would then see: the status line, the answer to Run All and the
 * questions before a single run. The driver class owns a harness with scripted workers, and its
 * event functions either play a run through such a worker, change the card or swap the database
 * file. A table of stories combines these events, while the later tests step into the middle of a
 * run. State passes between sessions through files in the home directory, so each driver deletes
 * the old database and settings first.
 */
#include "automation/run/automation_settings.h"
#include "queue_harness.h"
#include "store/database/store_recovery.h"
#include "store/list/card_history.h"
#include "store/list/status_words.h"

#include <QFile>

namespace {

/// Listing with the template "Shirts". The functions simulate its runs, changes by the user, and other events.
class Listing {
public:
    // The files must be gone before start() creates the harness, or a listing from an earlier test
    // could be loaded. The template is set before the card that refers to it is added.
    Listing() {
        QFile::remove(QDir::homePath() + u"/data.db"_s);
        QFile::remove(QDir::homePath() + u"/settings.conf"_s);
        start();
        set_price(20);
        harness_->add_card(u"shirts"_s);
    }
    ~Listing() { end(); }

    // Looks the card up through the current harness on each call. Don't keep the reference across
    // a restart or a restore, since both destroy the harness.
    Card& card() { return harness_->card(1); }
    QueueHarness& harness() { return *harness_; }

    // The first argument is the action chosen in the settings, the second the button that the
    // worker reports as clicked.
    void gets_saved_as_draft() { upload(u"draft"_s, u"Save Draft"_s); }
    void gets_published() { upload(u"publish"_s, u"Publish"_s); }
    // The submission is announced first, then the run fails as unconfirmed, so the design may or
    // may not exist on the marketplace.
    void gets_saved_as_draft_without_response() { end_run(u"draft"_s, FailureKind::Unconfirmed); }
    void gets_published_without_response() { end_run(u"publish"_s, FailureKind::Unconfirmed); }
    void gets_refused() { end_run(u"publish"_s, FailureKind::Failed); }
    void gets_cancelled_before_final_click() { end_run(u"publish"_s, FailureKind::Cancelled); }
    // The worker has started but hasn't announced a submission when the cancel arrives, so this
    // run adds no doubt about what is online. The function returns right after the click, without
    // waiting for the queue to become idle.
    void gets_cancelled_in_queue() {
        run(u"draft"_s);
        harness_->queue.on_cancel_all_clicked();
    }
    // Publishes successfully, but with a check that found 30 in the US instead of the template's
    // 20. The check must be in the result before succeed() ends the run.
    void gets_published_with_other_price() {
        run(u"publish"_s);
        harness_->workers.back()->result.check = {
            .finding = DesignCheck::Differs,
            .differences = {
                {ListingDifference::Price, u"the price in the US is 30"_s, {{u"price TEE US"_s, u"20"_s}}}}};
        succeed(u"Publish"_s);
    }
    // Fails without announcing a submission, yet the result names a draft that the marketplace
    // saved by itself. The address is set before fail(), which hands the result over.
    void gets_autosaved_as_draft() {
        run(u"publish"_s);
        harness_->workers.back()->result.autosaved_draft = ADDRESS;
        harness_->workers.back()->fail(u"It ended."_s);
        wait_until_idle();
    }
    void crashes_while_publishing() { crash(u"publish"_s); }
    void crashes_while_saving_draft() { crash(u"draft"_s); }

    void gets_another_title() { card().set_text(ENGLISH, Field::Title, u"Better"_s); }
    // Must be the title that the harness gives to card 1. Only then does the content match what
    // was sent, so that "edited and reverted" ends as "Success" without "(changed since)".
    void gets_old_title() { card().set_text(ENGLISH, Field::Title, u"Title 1"_s); }
    // Makes the same edit as gets_another_title(), but through the history, and takes it back at
    // once. The history is local, so the undo has to happen here.
    void undoes_bulk_edit_of_title() {
        CardHistory history(harness_->deck);
        history.apply({&card()}, u"Title replaced in %1."_s,
                      [](Card& each) { each.set_text(ENGLISH, Field::Title, u"Better"_s); });
        history.undo();
    }
    void gets_higher_price() { set_price(25); }
    // Writes the template again at the same price, now with the hoodie disabled. The flag is a
    // member, so the product stays disabled when a restart rebuilds the template.
    void loses_hoodie_in_template() {
        has_hoodie_ = false;
        set_price(price_);
    }
    void gets_another_design_id() { card().apply_design_id(u"OTHER"_s); }
    void loses_design_id() { card().apply_design_id({}); }
    // This is the ID within ADDRESS, so the card points again to the design that the simulated
    // runs created.
    void gets_old_design_id() { card().apply_design_id(u"DESIGN1"_s); }
    void gets_loaded_after_restart() { restart(); }
    void gets_deleted() { harness_->deck.remove({&card()}); }
    void gets_backed_up() { copy_store(BACKUP); }
    // Pending changes are written and the old session is ended before the files are touched. The
    // submissions recorded in the current store are then carried into the backup, and the backup
    // takes its place. That is why a listing published after the backup still counts as uploaded
    // afterwards, instead of being uploaded twice.
    void gets_restored_from_backup() {
        harness_->saver.write_all();
        end();
        harness_.reset();
        transfer_submissions(STORE, {}, BACKUP);
        start_with(BACKUP);
    }
    // Writes a successful publication straight into the database, past the card in memory, which
    // knows nothing of it until gets_searched_in_store() runs. Pending changes are saved first, so
    // that they can't overwrite the record later.
    void gets_published_on_another_computer() {
        harness_->saver.write_all();
        // A copy of the card's record, so the changes below don't reach the card in memory.
        CardRecord there = card().record();
        there.design = there.design.saved(content_to_send(card()), u"Publish"_s, ADDRESS);
        there.automation_status = CardStatus::Success;
        DatabaseManager(STORE).save_card(card().id, 1, there);
    }
    // The search reports its end through a callback, so this waits for it. Otherwise, the story
    // would check the card before the result has arrived.
    void gets_searched_in_store() {
        bool has_searched = false;
        harness_->deck.resubmission_finder().update_known_submissions(std::chrono::seconds(5),
                                                                      [&has_searched] { has_searched = true; });
        wait_for([&has_searched] { return has_searched; });
    }

    /// Clicks Run All. Returns "runs" if the listing is queued, otherwise why it is skipped.
    QString run_all() {
        // Run All is always tested in publish mode, whatever action the last event left in the
        // settings.
        SUBMIT_ACTION.write(harness_->settings, u"publish"_s);
        // Searches the dialogs anew on each call, because the message appears only some time after
        // the click.
        const auto message = [this] {
            return std::ranges::find(harness_->user.dialogs, u"No Valid Listings"_s, &QueueUser::Shown::title);
        };
        const auto has_message = [&] { return message() != harness_->user.dialogs.end(); };
        harness_->queue.on_run_all_clicked();
        // Either outcome ends the wait: a message that explains why nothing runs, or a task in the
        // queue. If neither comes, the function returns "nothing", which matches no expected text,
        // so the story fails.
        wait_for([&] { return has_message() || harness_->queue.has_tasks(); });
        if (has_message()) return message()->details;
        return harness_->queue.has_tasks() ? u"runs"_s : u"nothing"_s;
    }
    /// Returns whether a run that saves drafts could unpublish the design.
    bool may_be_unpublished() {
        // The eligibility is built after the action is written, so it judges a run that saves
        // drafts.
        SUBMIT_ACTION.write(harness_->settings, u"draft"_s);
        return RunEligibility(harness_->settings, harness_->deck, harness_->templates).may_unpublish(card());
    }
    /// Returns the question that the user is asked after clicking the listing's own run button; empty if there is none.
    /// `action` is what the run should do: "draft" or "publish".
    QString question(const QString& action) {
        SUBMIT_ACTION.write(harness_->settings, action);
        return RunEligibility(harness_->settings, harness_->deck, harness_->templates).question_about(card()).text;
    }

private:
    // Serves the first session and each later one. Every new harness gets the picture and the
    // login that a run needs.
    void start() {
        harness_ = std::make_unique<QueueHarness>();
        put_picture(harness_->image);
        StoredLogin(harness_->settings).save(u"seller@example.com"_s, u"secret"_s);
    }
    // Background work must have finished before the harness is destroyed or its database file is
    // replaced.
    void end() {
        harness_->queue.on_cancel_all_clicked();
        wait_for(pools::all_idle);
    }
    /// Simulates a restart after a crash. Uses a copy of the store, since the old harness still saves its listings.
    void restart() {
        // The copy comes before end(), whose cancel click could otherwise change what is stored.
        // After a crash while publishing, the copy still holds the announced submission, so the
        // listing is loaded as "Maybe submitted", not as "Cancelled".
        copy_store(SNAPSHOT);
        end();
        harness_.reset();
        start_with(SNAPSHOT);
    }
    void copy_store(const QString& copy) {
        // Without this, changes that the saver still holds back would be missing from the copy.
        harness_->saver.write_all();
        copy_card_store(STORE, copy);
    }
    // Makes the given file the current database and loads it into a new session. The file is
    // moved, not copied, so it no longer exists under its old name.
    void start_with(const QString& store) {
        // QFile::rename() doesn't overwrite an existing file, so the old database has to be
        // removed first.
        QFile::remove(STORE);
        QFile::rename(store, STORE);
        start();
        // The template is rebuilt from price_ and has_hoodie_ before the cards are loaded. After a
        // price change to 25 and a restart, the template therefore still differs from the price
        // that was sent.
        set_price(price_);
        harness_->deck.append_stored_cards(DatabaseManager(STORE).load_cards());
    }
    // Replaces the whole template, so it serves for changes of the price and of the products. It
    // needs an existing harness, and it remembers the price for later sessions.
    void set_price(int dollars) {
        price_ = dollars;
        harness_->templates.set_upload_options(prices_, harness_->settings);
        Json record = json::parse(R"({"name": "Shirts", "products": {
            "STANDARD_TSHIRT": {"enabled": true, "markets": ["US"]},
            "STANDARD_PULLOVER_HOODIE": {"markets": ["US"]}}})");
        record["products"]["STANDARD_TSHIRT"]["prices"]["US"] = dollars;
        // Without the hoodie, the product stays in the template with its market, and only its
        // enabled flag is false.
        record["products"]["STANDARD_PULLOVER_HOODIE"]["enabled"] = has_hoodie_;
        harness_->templates.set(u"shirts"_s, TemplateRecord(record));
        harness_->follow_templates();
    }
    // Starts a run of card 1 and returns while it is still open. The caller decides how it ends.
    void run(const QString& action) {
        SUBMIT_ACTION.write(harness_->settings, action);
        // Computed before the run starts, while it is still the number of the next worker. After
        // two runs in this session, it is 3. A restart creates a new harness, so the count starts
        // again.
        const std::size_t number = harness_->workers.size() + 1;
        harness_->run(1);
        // Lets the worker report the template's products as offered, so that a later change of the
        // template can be compared with what was sent.
        harness_->worker(number).offer_template_products();
    }
    // The submission is stored, but no result ever is, because the session ends while the worker
    // is still open.
    void crash(const QString& action) {
        run(action);
        if (!harness_->workers.back()->announce_submission())
            throw std::runtime_error("The submission was not stored.");
        restart();
    }
    void upload(const QString& action, const QString& button) {
        run(action);
        succeed(button);
    }
    void succeed(const QString& button) {
        harness_->workers.back()->succeed(button, ADDRESS);
        wait_until_idle();
    }
    // In contrast to crash(), the run reports an end after its announced submission. The kind
    // decides what remains: a refused or cancelled run withdraws the doubt it raised itself, while
    // an unconfirmed one leaves it.
    void end_run(const QString& action, FailureKind kind) {
        run(action);
        if (!harness_->workers.back()->announce_submission())
            throw std::runtime_error("The submission was not stored.");
        harness_->workers.back()->fail(u"It ended."_s, kind);
        wait_until_idle();
    }
    // Throws if the wait fails, because the following events would act on an unfinished run.
    // GoogleTest reports the exception as a failure of the test.
    void wait_until_idle() {
        if (!wait_for([this] { return harness_->queue.state() == AutomationQueue::State::Idle; }))
            throw std::runtime_error("The run never ended.");
    }

    const QString STORE = QDir::homePath() + u"/data.db"_s;
    const QString BACKUP = QDir::homePath() + u"/backup.db"_s;
    const QString SNAPSHOT = QDir::homePath() + u"/left.db"_s;
    // The ID in this address must match the one in gets_old_design_id().
    const QString ADDRESS = u"https://divav.amazon.com/designs/DESIGN1/edit"_s;
    UserPrices prices_{QDir::homePath() + u"/prices.json"_s};
    // Kept here rather than in the harness, because it has to outlive restarts. The same goes for
    // has_hoodie_.
    int price_ = 0;
    bool has_hoodie_ = true;
    // Declared last, so it is destroyed first, while the prices that its templates were given
    // still exist.
    std::unique_ptr<QueueHarness> harness_;
};

const QString UPLOADED = u"Already uploaded: #1."_s;
const QString DRAFT = u"Already uploaded as drafts: #1. \"Run Edit Listing\" publishes them."_s;
const QString NOT_UPLOADED = u"Changed but not uploaded: #1. \"Run Edit Listing\" uploads the changes."_s;
// A published listing with unsent edits appears in both lines, with the changes first. The tests
// compare the whole text, so the order and the line break matter.
const QString CHANGED = NOT_UPLOADED + u'\n' + UPLOADED;
const QString CHANGED_DRAFT = NOT_UPLOADED + u'\n' + DRAFT;
const QString MAYBE_ONLINE =
    u"Run All skips listings that may already have been submitted: #1. Check the marketplace before running them again."_s;

const QString RESUBMISSION = u"#1 was uploaded before and will be uploaded again as a new design."_s;
// Comes before the other question if a listing may already have been submitted. Both are shown in
// one dialog, separated by an empty line.
const QString RUN_AGAIN = MAYBE_SUBMITTED + u"\n\n"_s;
// Expected if the design was or may have been published. If it is only known as a draft, the
// milder STAYS_DRAFT is expected.
const QString UNPUBLISHED = u"The design may already be published. This run will turn it back into a draft."_s;
const QString STAYS_DRAFT =
    u"If you have since published this draft on the marketplace, this run will turn it back into a draft."_s;
// Names the hoodie, because loses_hoodie_in_template() disables it after the draft was sent with
// it.
const QString WITH_HOODIE =
    u"The draft contains products or countries that its template no longer has: Pullover hoodie in the United States. They will go on sale, too, unless you have removed them on the marketplace."_s;

}  // namespace

// Each story starts with a fresh listing, and its events run in order. A doubt outlasts later runs
// that don't resolve it: if an unconfirmed publication is followed by a refused one, the status is
// "Failed", but Run All still skips the listing, since the first attempt may be online. After a
// refusal alone, it runs again.
TEST(QueueDesignState, StatusAndMessagesMatchDesignAfterAnyEvents) {
    using L = Listing;
    struct Story {
        const char* name;
        // Pointers to member functions, called on the story's own listing. The same event may
        // occur more than once.
        QList<void (Listing::*)()> events;
        QString line;
        // Either the complete text of the dialog that explains why the listing is skipped, or
        // "runs".
        QString run_all;
        // True if the design was published, may have been, or is one whose ID the user entered,
        // since its state is unknown. A design last saved as a draft from here doesn't count.
        bool may_be_unpublished = false;
        // Empty texts mean that the run starts without a question.
        struct Questions {
            QString in_draft_mode;
            QString before_publishing;
        };
        std::optional<Questions> questions = {};  ///< expected when only this listing is run; nullopt skips the check
    } stories[] = {
        {"uploaded", {&L::gets_saved_as_draft}, u"Success"_s, DRAFT},
        {"published", {&L::gets_published}, u"Success"_s, UPLOADED, true},
        {"refused", {&L::gets_refused}, u"Failed"_s, u"runs"_s},
        {"no response", {&L::gets_published_without_response}, u"Maybe submitted"_s, MAYBE_ONLINE},
        {"crashed", {&L::crashes_while_publishing}, u"Maybe submitted"_s, MAYBE_ONLINE},
        {"edited", {&L::gets_published, &L::gets_another_title}, u"Success (changed since)"_s, CHANGED, true},
        {"edited and reverted",
         {&L::gets_published, &L::gets_another_title, &L::gets_old_title},
         u"Success"_s,
         UPLOADED,
         true},
        {"undone", {&L::gets_published, &L::undoes_bulk_edit_of_title}, u"Success"_s, UPLOADED, true},
        {"another price", {&L::gets_published, &L::gets_higher_price}, u"Success · Template changed"_s, UPLOADED, true},
        {"edit cancelled",
         {&L::gets_saved_as_draft, &L::gets_another_title, &L::gets_cancelled_in_queue},
         u"Cancelled (changed since)"_s,
         CHANGED_DRAFT},
        {"upload of new price cancelled",
         {&L::gets_saved_as_draft, &L::gets_higher_price, &L::gets_cancelled_in_queue, &L::gets_loaded_after_restart},
         u"Cancelled · Template changed"_s,
         CHANGED_DRAFT},
        {"uploaded after changes",
         {&L::gets_saved_as_draft, &L::gets_another_title, &L::gets_higher_price, &L::gets_saved_as_draft},
         u"Success"_s,
         DRAFT},
        {"changed after missing response",
         {&L::gets_published_without_response, &L::gets_loaded_after_restart, &L::gets_another_title},
         u"Maybe submitted (changed since)"_s,
         MAYBE_ONLINE + u"\nChanged but not uploaded: #1."_s},
        {"changed after missing response, with Design ID entered by the user",
         {&L::gets_saved_as_draft_without_response, &L::gets_another_title, &L::gets_another_design_id},
         u"Maybe submitted (changed since)"_s,
         MAYBE_ONLINE + u'\n' + NOT_UPLOADED,
         true},
        {"second run approved and cancelled",
         {&L::gets_published_without_response, &L::gets_cancelled_in_queue},
         u"Cancelled"_s,
         MAYBE_ONLINE},
        {"second run approved and refused",
         {&L::gets_published_without_response, &L::gets_refused},
         u"Failed"_s,
         MAYBE_ONLINE},
        {"second run approved, which left an autosaved draft",
         {&L::gets_published_without_response, &L::gets_autosaved_as_draft, &L::gets_loaded_after_restart},
         u"Failed"_s,
         MAYBE_ONLINE},
        {"published with another price, and edit cancelled",
         {&L::gets_published_with_other_price, &L::gets_cancelled_in_queue},
         u"Cancelled"_s,
         MAYBE_ONLINE,
         true},
        {"crashed while publishing a draft",
         {&L::gets_saved_as_draft, &L::crashes_while_publishing},
         u"Maybe submitted"_s,
         MAYBE_ONLINE,
         true},
        {"publication of a draft refused", {&L::gets_saved_as_draft, &L::gets_refused}, u"Failed"_s, u"runs"_s},
        {"publication of a draft cancelled in time",
         {&L::gets_saved_as_draft, &L::gets_cancelled_before_final_click},
         u"Cancelled"_s,
         DRAFT},
        {"draft saved again without a response",
         {&L::gets_saved_as_draft, &L::gets_saved_as_draft_without_response},
         u"Maybe submitted"_s,
         MAYBE_ONLINE},
        {"published, then saved without a response",
         {&L::gets_published, &L::gets_saved_as_draft_without_response},
         u"Maybe submitted"_s,
         MAYBE_ONLINE,
         true},
        {"another design",
         {&L::gets_saved_as_draft, &L::gets_another_design_id, &L::gets_another_title},
         u"Success"_s,
         u"runs"_s,
         true},
        {"another design in two steps",
         {&L::gets_published, &L::loses_design_id, &L::gets_loaded_after_restart, &L::gets_another_design_id},
         u"Success"_s,
         u"runs"_s,
         true},
        {"another Design ID, then none",
         {&L::gets_published, &L::gets_another_design_id, &L::gets_loaded_after_restart, &L::loses_design_id},
         u"Success"_s,
         UPLOADED},
        {"another Design ID after missing response, then none",
         {&L::gets_published_without_response, &L::gets_loaded_after_restart, &L::gets_another_design_id,
          &L::gets_another_design_id, &L::loses_design_id, &L::gets_cancelled_in_queue},
         u"Cancelled"_s,
         MAYBE_ONLINE},
        {"another Design ID, then the old one",
         {&L::gets_saved_as_draft, &L::gets_another_design_id, &L::gets_old_design_id, &L::gets_another_title},
         u"Success (changed since)"_s,
         CHANGED_DRAFT},
        {"published, then crashed while saved as a draft",
         {&L::gets_published, &L::crashes_while_saving_draft},
         u"Maybe submitted"_s,
         MAYBE_ONLINE,
         true},
        {"Design ID removed and entered again",
         {&L::gets_saved_as_draft, &L::loses_design_id, &L::gets_another_title, &L::gets_loaded_after_restart,
          &L::gets_old_design_id},
         u"Success (changed since)"_s,
         CHANGED_DRAFT},
        {"another Design ID after missing response",
         {&L::gets_saved_as_draft, &L::gets_saved_as_draft_without_response, &L::gets_another_design_id},
         u"Maybe submitted"_s,
         u"runs"_s,
         true},
        {"published since the backup",
         {&L::gets_backed_up, &L::gets_published, &L::gets_restored_from_backup},
         u"Success"_s,
         UPLOADED,
         true},
        {"edited since the backup",
         {&L::gets_saved_as_draft, &L::gets_backed_up, &L::gets_another_title, &L::gets_published,
          &L::gets_restored_from_backup},
         u"Success (changed since)"_s,
         CHANGED,
         true},
        {"crashed since the backup",
         {&L::gets_backed_up, &L::crashes_while_publishing, &L::gets_restored_from_backup},
         u"Maybe submitted"_s,
         MAYBE_ONLINE},
        {"published since the backup, and deleted",
         {&L::gets_backed_up, &L::gets_published, &L::gets_deleted, &L::gets_restored_from_backup,
          &L::gets_searched_in_store},
         {},
         u"runs"_s,
         false,
         {{RESUBMISSION, RESUBMISSION}}},
        {"published on another computer",
         {&L::gets_published_on_another_computer, &L::gets_searched_in_store},
         u"Success"_s,
         UPLOADED,
         true},
        {"published on another computer while a title is typed here",
         {&L::gets_published_on_another_computer, &L::gets_another_title, &L::gets_searched_in_store},
         u"Success (changed since)"_s,
         CHANGED,
         true},
        {"another design, after a restart",
         {&L::gets_saved_as_draft, &L::gets_another_design_id, &L::gets_loaded_after_restart},
         u"Success"_s,
         u"runs"_s,
         true},
        {"draft that may be published by hand",
         {&L::gets_saved_as_draft, &L::gets_another_title},
         u"Success (changed since)"_s,
         CHANGED_DRAFT,
         false,
         {{STAYS_DRAFT, {}}}},
        {"autosaved draft",
         {&L::gets_autosaved_as_draft, &L::loses_hoodie_in_template},
         u"Failed"_s,
         u"runs"_s,
         false,
         {{}}},
        {"draft whose template lost a product",
         {&L::gets_saved_as_draft, &L::loses_hoodie_in_template, &L::gets_loaded_after_restart},
         u"Success · Template changed"_s,
         DRAFT,
         false,
         {{STAYS_DRAFT, WITH_HOODIE}}},
        {"published with a product that its template lost",
         {&L::gets_published, &L::loses_hoodie_in_template},
         u"Success · Template changed"_s,
         UPLOADED,
         true,
         {{UNPUBLISHED, {}}}},
        {"maybe published with a product that its template lost",
         {&L::gets_saved_as_draft, &L::gets_published_without_response, &L::loses_hoodie_in_template},
         u"Maybe submitted · Template changed"_s,
         MAYBE_ONLINE + u'\n' + NOT_UPLOADED,
         true,
         {{RUN_AGAIN + UNPUBLISHED, RUN_AGAIN + WITH_HOODIE}}},
        {"unconfirmed draft whose Design ID the user entered",
         {&L::gets_saved_as_draft_without_response, &L::loses_hoodie_in_template, &L::gets_old_design_id},
         u"Maybe submitted · Template changed"_s,
         MAYBE_ONLINE + u'\n' + NOT_UPLOADED,
         true,
         {{RUN_AGAIN + UNPUBLISHED, RUN_AGAIN + WITH_HOODIE}}},
    };
    for (const Story& story : stories) {
        SCOPED_TRACE(story.name);
        Listing listing;
        for (const auto event : story.events) (listing.*event)();
        // Checked before run_all(), which may queue the listing and thereby change its status.
        EXPECT_EQ(status_words::line(listing.card()), story.line);
        EXPECT_EQ(listing.may_be_unpublished(), story.may_be_unpublished);
        if (story.questions) {
            EXPECT_EQ(listing.question(u"draft"_s), story.questions->in_draft_mode);
            EXPECT_EQ(listing.question(u"publish"_s), story.questions->before_publishing);
        }
        // Comes last, because it may start a run. The listing's destructor cancels that run.
        EXPECT_EQ(listing.run_all(), story.run_all);
    }
}

/// An autosaved draft may contain incomplete or unwanted content until an upload succeeds.
TEST(QueueDesignState, AutosavedDraftStaysMarkedUntilUploaded) {
    Listing listing;
    listing.gets_autosaved_as_draft();
    EXPECT_TRUE(listing.card().design().is_autosaved);
    // The publication may have failed, so it must not clear the mark. The restart shows that the
    // mark is stored in the database, too.
    listing.gets_published_without_response();
    listing.gets_loaded_after_restart();
    EXPECT_TRUE(listing.card().design().is_autosaved);
    listing.gets_published();
    EXPECT_FALSE(listing.card().design().is_autosaved);
}

// The first run creates DESIGN1 while the user enters OTHER. The run's design must not replace the
// user's entry, but it must not be forgotten either, so it is kept as the previous design.
TEST(QueueDesignState, DesignIdTypedDuringRunAppliesToNextRun) {
    // Covers an ID that is applied at once and one that is still only typed when the run ends. The
    // typed one takes effect in apply_typed_design_ids().
    for (const bool is_confirmed : {true, false}) {
        SCOPED_TRACE(is_confirmed);
        Listing listing;
        QueueHarness& harness = listing.harness();
        harness.run(1);
        ScriptedWorker& worker = harness.worker(1);
        ASSERT_TRUE(worker.announce_submission());
        if (is_confirmed)
            listing.card().apply_design_id(u"OTHER"_s);
        else
            listing.card().set_typed_design_id(u"OTHER"_s);
        const QString address = KnownDesign::entered_by_user(u"DESIGN1"_s).edit_url;
        ASSERT_TRUE(worker.announce_response(address));
        worker.succeed(u"Publish"_s, address);
        ASSERT_TRUE(wait_for([&harness] { return harness.queue.state() == AutomationQueue::State::Idle; }));
        // If the ID was already replaced, the status note is where the user finds the address of
        // the design that the run created.
        EXPECT_EQ(listing.card().status_note().contains(address), is_confirmed);
        harness.deck.apply_typed_design_ids();
        KnownDesign design = listing.card().design();
        // Takes the previous design out of the copy, so that the rest can be compared with a newly
        // entered design, which has none.
        EXPECT_EQ(std::exchange(design.previous_design, {})->edit_url, address);
        EXPECT_EQ(design, KnownDesign::entered_by_user(u"OTHER"_s)) << "its content is unknown";
        if (is_confirmed) {
            EXPECT_EQ(listing.run_all(), u"runs");
        } else {
            // Without the typed ID, the previous design applies again. It was published with the
            // current content, so Run All skips the listing.
            listing.loses_design_id();
            EXPECT_EQ(listing.run_all(), UPLOADED) << "the listing's own design is still online";
        }
    }
}

// Entering another ID hides the unconfirmed submission but must not delete it, even across a
// restart. Once the ID is removed, Run All has to warn again.
TEST(QueueDesignState, KeepsUnconfirmedDesignIfIdChangesDuringRun) {
    Listing listing;
    listing.harness().run(1);
    ASSERT_TRUE(listing.harness().worker(1).announce_submission());
    listing.gets_another_design_id();
    listing.gets_loaded_after_restart();
    EXPECT_EQ(status_words::line(listing.card()), u"Maybe submitted"_s);
    listing.loses_design_id();
    EXPECT_EQ(listing.run_all(), MAYBE_ONLINE);
}

TEST(QueueDesignState, RecognizesDesignIdRemovedDuringRun) {
    for (const FailureKind kind : {FailureKind::Failed, FailureKind::Unconfirmed}) {
        SCOPED_TRACE(static_cast<int>(kind));
        Listing listing;
        listing.gets_published();
        QueueHarness& harness = listing.harness();
        harness.run(1);
        // The second worker, since publishing the listing took the first.
        ScriptedWorker& worker = harness.worker(2);
        ASSERT_TRUE(worker.announce_submission());
        listing.loses_design_id();
        worker.fail(u"It ended."_s, kind);
        ASSERT_TRUE(wait_for([&harness] { return harness.queue.state() == AutomationQueue::State::Idle; }));
        EXPECT_TRUE(listing.card().is_submission_unconfirmed())
            << "without the edit URL, a run would create a second design";
        // With the ID back, the outcome of the last run counts again. After a refusal, the design
        // is known and can be edited, so Run All takes it. After a missing response, the doubt
        // remains.
        listing.gets_old_design_id();
        EXPECT_EQ(listing.card().design().is_unconfirmed(), kind == FailureKind::Unconfirmed);
        EXPECT_EQ(listing.run_all(), kind == FailureKind::Failed ? u"runs"_s : MAYBE_ONLINE);
    }
}

/// A user may start a listing again before the cancelled run has reported that it submitted nothing.
TEST(QueueDesignState, CancelledRunsLeaveNoUnconfirmedDesign) {
    Listing listing;
    QueueHarness& harness = listing.harness();
    harness.run(1);
    ScriptedWorker& first = harness.worker(1);
    ASSERT_TRUE(first.announce_submission());
    harness.queue.on_cancel_all_clicked();
    // The second run starts while the first still has an announced submission, so it begins with a
    // design that looks unconfirmed.
    harness.run(1);
    ScriptedWorker& second = harness.worker(2);
    // The late report must withdraw the first run's submission although a second run exists. The
    // second one, cancelled next, must not bring the doubt back.
    first.fail(u"Cancelled before the click."_s, FailureKind::Cancelled);
    harness.cancel(1);
    second.fail(u"Cancelled, too."_s, FailureKind::Cancelled);
    ASSERT_TRUE(wait_for([&harness] { return harness.queue.state() == AutomationQueue::State::Idle; }));
    // Equal to a design that was never sent, so nothing of the two cancelled runs is left.
    EXPECT_EQ(listing.card().design(), KnownDesign());
    EXPECT_EQ(listing.run_all(), u"runs");
}
