#include "automation/run/automation_settings.h"
#include "queue_page.h"
#include "store/database/readable_store.h"
#include "store/list/card_history.h"
#include "store/list/status_words.h"

#include <QFile>

namespace {

/// One listing with the template "Shirts", and what happens to it over some days.
class Listing {
public:
    Listing() {
        QFile::remove(QDir::homePath() + u"/data.db"_s);
        QFile::remove(QDir::homePath() + u"/settings.conf"_s);
        start();
        set_price(20);
        page_->add_card(u"shirts"_s);
    }
    ~Listing() { end(); }

    Card& card() { return page_->card(1); }
    QueuePage& page() { return *page_; }

    // What a run makes of it
    void sends_as_draft() { arrive(u"draft"_s, u"Save Draft"_s); }
    void publishes() { arrive(u"publish"_s, u"Publish"_s); }
    void loses_the_answer_to_a_draft() { end_run(u"draft"_s, FailureKind::MaybeSubmitted); }
    void loses_the_answer_to_a_publication() { end_run(u"publish"_s, FailureKind::MaybeSubmitted); }
    void is_refused() { end_run(u"publish"_s, FailureKind::Failed); }
    void is_cancelled_before_the_click() { end_run(u"publish"_s, FailureKind::Cancelled); }
    void is_cancelled_while_it_waits() {
        run(u"draft"_s);
        page_->queue.on_cancel_all_clicked();
    }
    void is_sold_at_another_price() {
        run(u"publish"_s);
        page_->workers.back()->tell(
            {.finding = DesignLook::Otherwise,
             .differences = {
                 {ListingDifference::Price, u"the price in the US is 30"_s, {{u"price TEE US"_s, u"20"_s}}}}});
        succeed(u"Publish"_s);
    }
    void leaves_an_early_draft() {
        run(u"publish"_s);
        page_->workers.back()->find_early_draft(ADDRESS);
        page_->workers.back()->fail(u"It ended."_s);
        wait_until_idle();
    }
    void dies_with_the_program_at_the_click() { die(u"publish"_s); }
    void dies_with_the_program_as_it_becomes_a_draft() { die(u"draft"_s); }

    // What the user does
    void gets_another_title() { card().set_text(ENGLISH, Field::Title, u"Better"_s); }
    void gets_its_title_back() { card().set_text(ENGLISH, Field::Title, u"Title 1"_s); }
    void gets_its_title_from_a_tool_and_back() {
        CardHistory history(page_->deck);
        history.change({&card()}, u"Title replaced in %1."_s,
                       [](Card& each) { each.set_text(ENGLISH, Field::Title, u"Better"_s); });
        history.undo();
    }
    void costs_more() { set_price(25); }
    void loses_its_hoodie() {
        has_hoodie_ = false;
        set_price(price_);
    }
    void gets_another_design_id() { card().apply_design_id(u"OTHER"_s); }
    void loses_its_design_id() { card().apply_design_id({}); }
    void gets_its_design_id_back() { card().apply_design_id(u"DESIGN1"_s); }
    void is_there_again_after_a_restart() { restart(); }
    void is_deleted() { page_->deck.remove({&card()}); }
    void is_backed_up() { copy_store(BACKUP); }
    void comes_back_from_the_backup() {
        page_->saver.write_all();
        end();
        page_.reset();
        take_over_online_facts(STORE, {}, BACKUP);
        start_with(BACKUP);
    }
    void is_published_on_another_computer() {
        page_->saver.write_all();
        CardRecord there = card().record();
        there.design = there.design.saved(card().listing_to_send(), u"Publish"_s, ADDRESS);
        there.automation_status = CardStatus::Success;
        DatabaseManager(STORE).save_card(card().id, 1, there);
    }
    void is_looked_for_in_the_store() {
        bool has_looked = false;
        page_->deck.earlier_listings().when_known(std::chrono::seconds(5), [&has_looked] { has_looked = true; });
        wait_for([&has_looked] { return has_looked; });
    }

    /// What Run All answers; "runs" if it takes the listing.
    QString run_all() {
        SUBMIT_ACTION.write(page_->settings, u"publish"_s);
        const auto refusal = [this] {
            return std::ranges::find(page_->user.dialogs, u"No Valid Listings"_s, &QueueUser::Shown::title);
        };
        const auto has_refused = [&] { return refusal() != page_->user.dialogs.end(); };
        page_->queue.on_run_all_clicked();
        wait_for([&] { return has_refused() || page_->queue.has_tasks(); });
        if (has_refused()) return refusal()->details;
        return page_->queue.has_tasks() ? u"runs"_s : u"nothing"_s;
    }
    /// In draft mode, a published design would go off the marketplace.
    bool would_be_unpublished() {
        SUBMIT_ACTION.write(page_->settings, u"draft"_s);
        return CardInspection(page_->settings, page_->deck, page_->templates).may_unpublish(card());
    }
    /// What its own start asks.
    QString question(const QString& action) {
        SUBMIT_ACTION.write(page_->settings, action);
        return CardInspection(page_->settings, page_->deck, page_->templates).question_about(card()).text;
    }

private:
    void start() {
        page_ = std::make_unique<QueuePage>();
        put_picture(page_->image);
        StoredLogin(page_->settings).save(u"seller@example.com"_s, u"secret"_s);
    }
    void end() {
        page_->queue.on_cancel_all_clicked();
        wait_for(pools::all_idle);
    }
    /// A killed program stores nothing any more, while the page that ends here still does.
    void restart() {
        copy_store(LEFT);
        end();
        page_.reset();
        start_with(LEFT);
    }
    void copy_store(const QString& copy) {
        page_->saver.write_all();
        copy_card_store(STORE, copy);
    }
    void start_with(const QString& store) {
        QFile::remove(STORE);
        QFile::rename(store, STORE);
        start();
        set_price(price_);
        page_->deck.append_stored_cards(DatabaseManager(STORE).load_cards());
    }
    void set_price(int dollars) {
        price_ = dollars;
        page_->templates.set_terms(prices_, page_->settings);
        Json record = json::parse(R"({"name": "Shirts", "products": {
            "STANDARD_TSHIRT": {"enabled": true, "markets": ["US"]},
            "STANDARD_PULLOVER_HOODIE": {"markets": ["US"]}}})");
        record["products"]["STANDARD_TSHIRT"]["prices"]["US"] = dollars;
        record["products"]["STANDARD_PULLOVER_HOODIE"]["enabled"] = has_hoodie_;
        page_->templates.set(u"shirts"_s, TemplateRecord(record));
        page_->follow_templates();
    }
    void run(const QString& action) {
        SUBMIT_ACTION.write(page_->settings, action);
        const std::size_t number = page_->workers.size() + 1;
        page_->run(1);
        page_->worker(number).remember_offers(card().listing_to_send());
    }
    void die(const QString& action) {
        run(action);
        if (!page_->workers.back()->may_submit()) throw std::runtime_error("It was not noted.");
        restart();
    }
    void arrive(const QString& action, const QString& button) {
        run(action);
        succeed(button);
    }
    void succeed(const QString& button) {
        page_->workers.back()->succeed(button, ADDRESS);
        wait_until_idle();
    }
    void end_run(const QString& action, FailureKind kind) {
        run(action);
        if (!page_->workers.back()->may_submit()) throw std::runtime_error("It was not noted.");
        page_->workers.back()->fail(u"It ended."_s, kind);
        wait_until_idle();
    }
    void wait_until_idle() {
        if (!wait_for([this] { return page_->queue.state() == AutomationQueue::State::Idle; }))
            throw std::runtime_error("The run never ended.");
    }

    const QString STORE = QDir::homePath() + u"/data.db"_s;
    const QString BACKUP = QDir::homePath() + u"/backup.db"_s;
    const QString LEFT = QDir::homePath() + u"/left.db"_s;
    const QString ADDRESS = u"https://divav.amazon.com/designs/DESIGN1/edit"_s;
    UserPrices prices_{QDir::homePath() + u"/prices.json"_s};
    int price_ = 0;
    bool has_hoodie_ = true;
    std::unique_ptr<QueuePage> page_;
};

const QString UPLOADED = u"Uploaded already: #1."_s;
const QString DRAFT = u"Uploaded already, as drafts: #1. \"Run Edit Listing\" publishes them."_s;
const QString NOT_SENT = u"Changed, not sent: #1. \"Run Edit Listing\" sends the changes."_s;
const QString CHANGED = NOT_SENT + u'\n' + UPLOADED;
const QString CHANGED_DRAFT = NOT_SENT + u'\n' + DRAFT;
const QString UNPROVEN =
    u"Run All leaves out what may already have been submitted: #1. Check the marketplace before you run it again."_s;

const QString REPEATED = u"#1 was uploaded before, and will be uploaded again as a new design."_s;
const QString RUN_AGAIN = MAYBE_SUBMITTED + u"\n\n"_s;
const QString UNPUBLISHED = u"The design may already be published. This run will turn it back into a draft."_s;
const QString STAYS_DRAFT =
    u"Corrected drafts stay drafts. One that you have published on the marketplace since will be a draft again."_s;
const QString WITH_HOODIE =
    u"The draft was saved with what its template no longer has: Pullover hoodie in the United States. That goes on sale, too, unless you have taken it out on the marketplace."_s;

}  // namespace

/// However a run ends, the listing knows what is online, and what is not there yet.
TEST(QueueDesign, AListingKnowsItsDesignWhateverHappens) {
    using L = Listing;
    struct Story {
        const char* name;
        QList<void (Listing::*)()> events;
        QString line;
        QString run_all;
        bool would_be_unpublished = false;
        struct Questions {
            QString in_draft_mode;
            QString before_publishing;
        };
        std::optional<Questions> questions = {};  ///< of its own start; not every story is about them
    } stories[] = {
        {"uploaded", {&L::sends_as_draft}, u"Success"_s, DRAFT},
        {"published", {&L::publishes}, u"Success"_s, UPLOADED, true},
        {"refused", {&L::is_refused}, u"Failed"_s, u"runs"_s},
        {"lost", {&L::loses_the_answer_to_a_publication}, u"Maybe submitted"_s, UNPROVEN},
        {"killed", {&L::dies_with_the_program_at_the_click}, u"Maybe submitted"_s, UNPROVEN},
        {"corrected", {&L::publishes, &L::gets_another_title}, u"Success (changed since)"_s, CHANGED, true},
        {"corrected and back",
         {&L::publishes, &L::gets_another_title, &L::gets_its_title_back},
         u"Success"_s,
         UPLOADED,
         true},
        {"undone", {&L::publishes, &L::gets_its_title_from_a_tool_and_back}, u"Success"_s, UPLOADED, true},
        {"another price", {&L::publishes, &L::costs_more}, u"Success · Template changed"_s, UPLOADED, true},
        {"correction called off",
         {&L::sends_as_draft, &L::gets_another_title, &L::is_cancelled_while_it_waits},
         u"Cancelled (changed since)"_s,
         CHANGED_DRAFT},
        {"another price called off",
         {&L::sends_as_draft, &L::costs_more, &L::is_cancelled_while_it_waits, &L::is_there_again_after_a_restart},
         u"Cancelled · Template changed"_s,
         CHANGED_DRAFT},
        {"sent after all",
         {&L::sends_as_draft, &L::gets_another_title, &L::costs_more, &L::sends_as_draft},
         u"Success"_s,
         DRAFT},
        {"changed after a lost answer",
         {&L::loses_the_answer_to_a_publication, &L::is_there_again_after_a_restart, &L::gets_another_title},
         u"Maybe submitted (changed since)"_s,
         UNPROVEN + u"\nChanged, not sent: #1."_s},
        {"changed after a lost answer, and found by the user",
         {&L::loses_the_answer_to_a_draft, &L::gets_another_title, &L::gets_another_design_id},
         u"Maybe submitted (changed since)"_s,
         UNPROVEN + u'\n' + NOT_SENT,
         true},
        {"agreed to one more run, and cancelled",
         {&L::loses_the_answer_to_a_publication, &L::is_cancelled_while_it_waits},
         u"Cancelled"_s,
         UNPROVEN},
        {"agreed to one more run, and refused",
         {&L::loses_the_answer_to_a_publication, &L::is_refused},
         u"Failed"_s,
         UNPROVEN},
        {"agreed to one more run, which left a draft",
         {&L::loses_the_answer_to_a_publication, &L::leaves_an_early_draft, &L::is_there_again_after_a_restart},
         u"Failed"_s,
         UNPROVEN},
        {"sold at another price, and a correction called off",
         {&L::is_sold_at_another_price, &L::is_cancelled_while_it_waits},
         u"Cancelled"_s,
         UNPROVEN,
         true},
        {"draft published, and killed",
         {&L::sends_as_draft, &L::dies_with_the_program_at_the_click},
         u"Maybe submitted"_s,
         UNPROVEN,
         true},
        {"draft not published after all", {&L::sends_as_draft, &L::is_refused}, u"Failed"_s, u"runs"_s},
        {"draft published, and cancelled in time",
         {&L::sends_as_draft, &L::is_cancelled_before_the_click},
         u"Cancelled"_s,
         DRAFT},
        {"draft saved again without an answer",
         {&L::sends_as_draft, &L::loses_the_answer_to_a_draft},
         u"Maybe submitted"_s,
         UNPROVEN},
        {"published, and saved without an answer",
         {&L::publishes, &L::loses_the_answer_to_a_draft},
         u"Maybe submitted"_s,
         UNPROVEN,
         true},
        {"another design",
         {&L::sends_as_draft, &L::gets_another_design_id, &L::gets_another_title},
         u"Success"_s,
         u"runs"_s,
         true},
        {"another design in two steps",
         {&L::publishes, &L::loses_its_design_id, &L::is_there_again_after_a_restart, &L::gets_another_design_id},
         u"Success"_s,
         u"runs"_s,
         true},
        {"another design, and none",
         {&L::publishes, &L::gets_another_design_id, &L::is_there_again_after_a_restart, &L::loses_its_design_id},
         u"Success"_s,
         UPLOADED},
        {"another design after a lost answer, and none",
         {&L::loses_the_answer_to_a_publication, &L::is_there_again_after_a_restart, &L::gets_another_design_id,
          &L::gets_another_design_id, &L::loses_its_design_id, &L::is_cancelled_while_it_waits},
         u"Cancelled"_s,
         UNPROVEN},
        {"another design, and its own again",
         {&L::sends_as_draft, &L::gets_another_design_id, &L::gets_its_design_id_back, &L::gets_another_title},
         u"Success (changed since)"_s,
         CHANGED_DRAFT},
        {"published, and killed as it becomes a draft",
         {&L::publishes, &L::dies_with_the_program_as_it_becomes_a_draft},
         u"Maybe submitted"_s,
         UNPROVEN,
         true},
        {"the same design again",
         {&L::sends_as_draft, &L::loses_its_design_id, &L::gets_another_title, &L::is_there_again_after_a_restart,
          &L::gets_its_design_id_back},
         u"Success (changed since)"_s,
         CHANGED_DRAFT},
        {"another design after a lost answer",
         {&L::sends_as_draft, &L::loses_the_answer_to_a_draft, &L::gets_another_design_id},
         u"Maybe submitted"_s,
         u"runs"_s,
         true},
        {"published since the backup",
         {&L::is_backed_up, &L::publishes, &L::comes_back_from_the_backup},
         u"Success"_s,
         UPLOADED,
         true},
        {"corrected since the backup",
         {&L::sends_as_draft, &L::is_backed_up, &L::gets_another_title, &L::publishes, &L::comes_back_from_the_backup},
         u"Success (changed since)"_s,
         CHANGED,
         true},
        {"killed since the backup",
         {&L::is_backed_up, &L::dies_with_the_program_at_the_click, &L::comes_back_from_the_backup},
         u"Maybe submitted"_s,
         UNPROVEN},
        {"published since the backup, and deleted",
         {&L::is_backed_up, &L::publishes, &L::is_deleted, &L::comes_back_from_the_backup,
          &L::is_looked_for_in_the_store},
         {},
         u"runs"_s,
         false,
         {{REPEATED, REPEATED}}},
        {"published on another computer",
         {&L::is_published_on_another_computer, &L::is_looked_for_in_the_store},
         u"Success"_s,
         UPLOADED,
         true},
        {"published on another computer while a title is typed here",
         {&L::is_published_on_another_computer, &L::gets_another_title, &L::is_looked_for_in_the_store},
         u"Success (changed since)"_s,
         CHANGED,
         true},
        {"another design, after a restart",
         {&L::sends_as_draft, &L::gets_another_design_id, &L::is_there_again_after_a_restart},
         u"Success"_s,
         u"runs"_s,
         true},
        {"a draft, maybe published by hand",
         {&L::sends_as_draft, &L::gets_another_title},
         u"Success (changed since)"_s,
         CHANGED_DRAFT,
         false,
         {{STAYS_DRAFT, {}}}},
        {"a draft that nobody has asked for",
         {&L::leaves_an_early_draft, &L::loses_its_hoodie},
         u"Failed"_s,
         u"runs"_s,
         false,
         {{}}},
        {"a draft whose template lost a product",
         {&L::sends_as_draft, &L::loses_its_hoodie, &L::is_there_again_after_a_restart},
         u"Success · Template changed"_s,
         DRAFT,
         false,
         {{STAYS_DRAFT, WITH_HOODIE}}},
        {"on sale already with what its template lost",
         {&L::publishes, &L::loses_its_hoodie},
         u"Success · Template changed"_s,
         UPLOADED,
         true,
         {{UNPUBLISHED, {}}}},
        {"maybe on sale with what its template lost",
         {&L::sends_as_draft, &L::loses_the_answer_to_a_publication, &L::loses_its_hoodie},
         u"Maybe submitted · Template changed"_s,
         UNPROVEN + u'\n' + NOT_SENT,
         true,
         {{RUN_AGAIN + UNPUBLISHED, RUN_AGAIN + WITH_HOODIE}}},
        {"a lost draft that the user has found",
         {&L::loses_the_answer_to_a_draft, &L::loses_its_hoodie, &L::gets_its_design_id_back},
         u"Maybe submitted · Template changed"_s,
         UNPROVEN + u'\n' + NOT_SENT,
         true,
         {{RUN_AGAIN + UNPUBLISHED, RUN_AGAIN + WITH_HOODIE}}},
    };
    for (const Story& story : stories) {
        SCOPED_TRACE(story.name);
        Listing listing;
        for (const auto event : story.events) (listing.*event)();
        EXPECT_EQ(status_words::line(listing.card()), story.line);
        EXPECT_EQ(listing.would_be_unpublished(), story.would_be_unpublished);
        if (story.questions) {
            EXPECT_EQ(listing.question(u"draft"_s), story.questions->in_draft_mode);
            EXPECT_EQ(listing.question(u"publish"_s), story.questions->before_publishing);
        }
        EXPECT_EQ(listing.run_all(), story.run_all);
    }
}

/// It may lack anything, and have what nobody wanted, until a save is known to have arrived.
TEST(QueueDesign, AnEarlyDraftStaysOneUntilItWasSent) {
    Listing listing;
    listing.leaves_an_early_draft();
    EXPECT_TRUE(listing.card().design().is_early);
    listing.loses_the_answer_to_a_publication();
    listing.is_there_again_after_a_restart();
    EXPECT_TRUE(listing.card().design().is_early);
    listing.publishes();
    EXPECT_FALSE(listing.card().design().is_early);
}

TEST(QueueDesign, ADesignIdThatIsTypedWhileTheListingRunsCountsForWhatComesNext) {
    for (const bool is_confirmed : {true, false}) {
        SCOPED_TRACE(is_confirmed);
        Listing listing;
        QueuePage& page = listing.page();
        page.run(1);
        ScriptedWorker& worker = page.worker(1);
        ASSERT_TRUE(worker.may_submit());
        if (is_confirmed)
            listing.card().apply_design_id(u"OTHER"_s);
        else
            listing.card().set_typed_design_id(u"OTHER"_s);
        const QString address = KnownDesign::named(u"DESIGN1"_s).edit_url;
        ASSERT_TRUE(worker.may_look(CardStatus::Success, address));
        worker.succeed(u"Publish"_s, address);
        ASSERT_TRUE(wait_for([&page] { return page.queue.state() == AutomationQueue::State::Idle; }));
        EXPECT_EQ(listing.card().status_note().contains(address), is_confirmed);
        page.deck.apply_typed_design_ids();
        KnownDesign design = listing.card().design();
        EXPECT_EQ(std::exchange(design.own, {})->edit_url, address);
        EXPECT_EQ(design, KnownDesign::named(u"OTHER"_s)) << "of which it knows nothing yet";
        if (is_confirmed) {
            EXPECT_EQ(listing.run_all(), u"runs");
        } else {
            listing.loses_its_design_id();
            EXPECT_EQ(listing.run_all(), UPLOADED) << "its own design is still there";
        }
    }
}

TEST(QueueDesign, WhoNamesAnotherDesignDuringARunIsToldOfTheOneThatItsEndHasLeft) {
    Listing listing;
    listing.page().run(1);
    ASSERT_TRUE(listing.page().worker(1).may_submit());
    listing.gets_another_design_id();
    listing.is_there_again_after_a_restart();
    EXPECT_EQ(status_words::line(listing.card()), u"Maybe submitted"_s);
    listing.loses_its_design_id();
    EXPECT_EQ(listing.run_all(), UNPROVEN);
}

TEST(QueueDesign, ADesignIdThatIsRemovedWhileTheListingRunsIsKnownWhenItComesBack) {
    for (const FailureKind kind : {FailureKind::Failed, FailureKind::MaybeSubmitted}) {
        SCOPED_TRACE(static_cast<int>(kind));
        Listing listing;
        listing.publishes();
        QueuePage& page = listing.page();
        page.run(1);
        ScriptedWorker& worker = page.worker(2);
        ASSERT_TRUE(worker.may_submit());
        listing.loses_its_design_id();
        worker.fail(u"It ended."_s, kind);
        ASSERT_TRUE(wait_for([&page] { return page.queue.state() == AutomationQueue::State::Idle; }));
        EXPECT_TRUE(listing.card().is_submission_unproven()) << "without its address, it would be a second design";
        listing.gets_its_design_id_back();
        EXPECT_EQ(listing.card().design().is_unproven(), kind == FailureKind::MaybeSubmitted);
        EXPECT_EQ(listing.run_all(), kind == FailureKind::Failed ? u"runs"_s : UNPROVEN);
    }
}

/// Who starts a listing again at once does so before the cancelled run has told that nothing was submitted.
TEST(QueueDesign, ARunThatLeavesNothingIsForgottenByTheNextOneToo) {
    Listing listing;
    QueuePage& page = listing.page();
    page.run(1);
    ScriptedWorker& first = page.worker(1);
    ASSERT_TRUE(first.may_submit());
    page.queue.on_cancel_all_clicked();
    page.run(1);
    ScriptedWorker& second = page.worker(2);
    first.fail(u"Cancelled before the click."_s, FailureKind::Cancelled);
    page.cancel(1);
    second.fail(u"Cancelled, too."_s, FailureKind::Cancelled);
    ASSERT_TRUE(wait_for([&page] { return page.queue.state() == AutomationQueue::State::Idle; }));
    EXPECT_EQ(listing.card().design(), KnownDesign());
    EXPECT_EQ(listing.run_all(), u"runs");
}
