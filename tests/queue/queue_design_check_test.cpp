#include "automation/run/automation_settings.h"
#include "queue_page.h"
#include "store/database/store_worker.h"

using testing::ElementsAre;

namespace {

const SaveKind PUBLICATION{.publishes = true};

/// Returns the result of a check that found the submitted title, but a different price.
DesignCheck wrong_price(const QString& name) {
    return {.save = PUBLICATION,
            .finding = DesignCheck::Differs,
            .differences = {{ListingDifference::Price,
                             u"the price in Germany is 20.99 instead of 18.99"_s,
                             {{name, u"18.99"_s}}}},
            .as_sent = {{u"title EN"_s, u"text"_s}}};
}

const DesignCheck WRONG_PRICE = wrong_price(u"price STANDARD_TSHIRT DE"_s);
const DesignCheck SAME_PRICE{.save = PUBLICATION,
                             .finding = DesignCheck::AsSent,
                             .as_sent = {{u"price STANDARD_TSHIRT DE"_s, u"18.99"_s}, {u"title EN"_s, u"text"_s}}};
const QString WRONG_PRICE_TEXT = u"Online, but the price in Germany is 20.99 instead of 18.99."_s;

}  // namespace

/// Tests of the queue's reaction to the worker's check of a saved design.
class QueueDesignCheck : public QueueTest {
protected:
    void finish_with(std::size_t run, const DesignCheck& check) {
        const ScriptedWorker& worker = page.worker(run);
        worker.report_check(check);
        worker.succeed(u"Publish"_s, u"DESIGN%1"_s.arg(run));
    }
};

TEST_F(QueueDesignCheck, AsksBeforeEditingDesignThatDiffers) {
    page.add_card();
    page.run_all();
    finish_with(1, WRONG_PRICE);
    ASSERT_TRUE(message_appears(u"Check the Marketplace"_s));
    EXPECT_EQ(message_of(u"Check the Marketplace"_s),
              u"The marketplace doesn't show listing #1 as it was submitted."_s);
    EXPECT_TRUE(message_appears(u"Queue Complete"_s));
    EXPECT_EQ(page.statuses().first(), u"Maybe submitted");
    EXPECT_EQ(page.card(1).status_note(), WRONG_PRICE_TEXT);

    page.queue.on_run_all_clicked();
    ASSERT_TRUE(message_appears(u"No Valid Listings"_s));
    page.run(1);
    EXPECT_TRUE(page.worker(2).job.design.edit_url.contains(u"DESIGN1"));
    EXPECT_TRUE(titles().contains(u"Run Again?"_s));
}

TEST_F(QueueDesignCheck, TreatsDifferenceOfThreeListingsAsQuirk) {
    for (int i = 0; i < 7; ++i) page.add_card();
    page.run_all();
    finish_with(1, WRONG_PRICE);
    finish_with(2, SAME_PRICE);
    finish_with(3, WRONG_PRICE);
    finish_with(4, wrong_price(u"price TUMBLER US"_s));
    finish_with(5, WRONG_PRICE);
    EXPECT_TRUE(page.worker(6).job.known_quirks.names.isEmpty());
    EXPECT_EQ(page.statuses()[4], u"Maybe submitted");
    finish_with(6, WRONG_PRICE);
    EXPECT_EQ(page.worker(7).job.known_quirks.names.size(), 1) << "the worker needn't wait for the right price";
    finish_with(7, WRONG_PRICE);
    ASSERT_TRUE(message_appears(u"Check the Marketplace"_s));
    EXPECT_TRUE(message_of(u"Check the Marketplace"_s).contains(u"#1, #3 to #7"_s));
    EXPECT_EQ(page.statuses(), (QStringList{u"Maybe submitted"_s, u"Success"_s, u"Success"_s, u"Maybe submitted"_s,
                                            u"Success"_s, u"Success"_s, u"Success"_s}));
    EXPECT_EQ(page.card(3).status_note(), WRONG_PRICE_TEXT);
    EXPECT_EQ(page.card(7).status_note(), WRONG_PRICE_TEXT);

    QueuePage next_start;
    for (int i = 0; i < 3; ++i) next_start.add_card();
    next_start.run_all();
    const auto finish_next_with = [&next_start](std::size_t run, const DesignCheck& check) {
        next_start.worker(run).report_check(check);
        next_start.worker(run).succeed();
    };
    finish_next_with(1, WRONG_PRICE);
    finish_next_with(2, SAME_PRICE);
    EXPECT_TRUE(next_start.worker(3).job.known_quirks.names.isEmpty()) << "the price was shown as submitted";
    finish_next_with(3, WRONG_PRICE);
    EXPECT_EQ(next_start.statuses(), (QStringList{u"Success"_s, u"Success"_s, u"Maybe submitted"_s}));
}

/// If a saved design lacks the submitted changes, the marketplace may have refused them, or may show them only hours
/// later. Only a confirmed publication proves that it has accepted them.
TEST_F(QueueDesignCheck, AcceptsMissingChangesOnlyAfterConfirmedPublication) {
    constexpr SaveKind EDIT{.edits = true, .publishes = true};
    const struct {
        const char* name;
        DesignCheck check;
        QString status;
    } cases[] = {
        {"a published edit", {.save = EDIT, .finding = DesignCheck::Unchanged}, u"Success"_s},
        {"without a confirmation",
         {.save = EDIT, .finding = DesignCheck::Unchanged, .confirms_publication = false},
         u"Maybe submitted"_s},
        {"an edited draft", {.save = {.edits = true}, .finding = DesignCheck::Unchanged}, u"Maybe submitted"_s},
        {"a new draft", {.finding = DesignCheck::NotFound}, u"Maybe submitted"_s},
    };
    // Earlier versions of the program could store this setting by mistake. It says that the marketplace never shows the
    // changes of an edited draft, and must not make refused edits count as successful.
    page.settings.setValue("MARKETPLACE_WAYS", QStringList{u"edited draft: nothing"_s});
    std::size_t run = 0;
    for (const auto& [name, check, status] : cases) {
        SCOPED_TRACE(name);
        page.deck.remove(page.deck.cards());
        for (int i = 0; i < 4; ++i) page.add_card();
        page.run_all();
        for (int i = 0; i < 4; ++i) finish_with(++run, check);
        ASSERT_TRUE(becomes_idle());
        EXPECT_EQ(page.statuses(), QStringList(4, status));
    }
}

TEST_F(QueueDesignCheck, KeepsLaterEditUnconfirmedDespiteQuirk) {
    for (int i = 0; i < 3; ++i) page.add_card();
    page.run(1);
    finish_with(1, WRONG_PRICE);
    ASSERT_TRUE(message_appears(u"Check the Marketplace"_s));
    page.card(1).set_text(ENGLISH, Field::Title, u"Better"_s);
    page.run(1);
    page.worker(2).fail(u"It ended."_s, FailureKind::Unconfirmed);
    page.run(2);
    page.run(3);
    finish_with(3, WRONG_PRICE);
    finish_with(4, WRONG_PRICE);
    ASSERT_TRUE(message_appears(u"Queue Complete"_s));
    EXPECT_EQ(page.statuses(), (QStringList{u"Maybe submitted"_s, u"Success"_s, u"Success"_s}));
}

TEST_F(QueueDesignCheck, LearnsNoQuirkFromPageWithoutSubmittedValues) {
    for (int i = 0; i < 4; ++i) page.add_card();
    page.run_all();
    DesignCheck another_design = WRONG_PRICE;
    another_design.as_sent.clear();
    for (std::size_t run = 1; run <= 3; ++run) finish_with(run, another_design);
    EXPECT_TRUE(page.worker(4).job.known_quirks.names.isEmpty());
}

TEST_F(QueueDesignCheck, NoLongerAssumesDraftAfterUnansweredPublication) {
    for (int i = 0; i < 2; ++i) {
        Card& card = page.add_card();
        mark_sent(card, u"Save Draft"_s, u"DESIGN%1"_s.arg(i));
    }
    SUBMIT_ACTION.write(page.settings, u"publish"_s);
    page.run(1);
    page.worker(1);  // waits until the first run starts; otherwise, the second listing's files might be checked first
    page.run(2);
    const auto fail_after = [this](std::size_t run, CardStatus::Kind answer, FailureKind kind) {
        ASSERT_TRUE(page.worker(run).announce_response(answer, {}));
        page.worker(run).fail(u"It was not taken."_s, kind);
    };
    fail_after(1, CardStatus::Unconfirmed, FailureKind::FailedServerError);
    fail_after(2, CardStatus::Failed, FailureKind::Failed);
    ASSERT_TRUE(becomes_idle());
    EXPECT_EQ(page.statuses(), (QStringList{u"Failed"_s, u"Failed"_s}));
    EXPECT_EQ(page.card(1).design().sent_action, QString());
    EXPECT_EQ(page.card(2).design().sent_action, u"Save Draft");
}

TEST_F(QueueDesignCheck, IsSkippedAfterTwoDesignsCouldNotBeOpened) {
    for (int i = 0; i < 4; ++i) page.add_card();
    page.run_all();
    const DesignCheck unopened{.save = PUBLICATION, .finding = DesignCheck::NotOpened};
    finish_with(1, unopened);
    finish_with(2, {.save = PUBLICATION, .finding = DesignCheck::NotChecked});
    EXPECT_TRUE(page.worker(3).job.known_quirks.unchecked_save_kinds.isEmpty())
        << "a lost connection is no quirk of the marketplace";
    finish_with(3, unopened);
    EXPECT_EQ(page.worker(4).job.known_quirks.unchecked_save_kinds, QStringList{PUBLICATION.name()});
    page.worker(4).succeed();
    ASSERT_TRUE(becomes_idle());
    EXPECT_EQ(page.statuses().count(u"Success"_s), 4);

    page.add_card();
    page.run_all();
    EXPECT_TRUE(page.worker(5).job.known_quirks.unchecked_save_kinds.isEmpty());
}

TEST_F(QueueDesignCheck, StartsOnlyAfterOutcomeIsStored) {
    page.add_card();
    page.add_card().apply_design_id(u"DESIGN2"_s);
    page.run_all();
    ASSERT_TRUE(page.worker(1).announce_submission());
    ASSERT_TRUE(page.worker(1).announce_response(CardStatus::Success, u"DESIGN1"_s));
    page.worker(1).progress(99, u"Checking the saved design..."_s);
    const auto stored = [] {
        StoreWorker store(QDir::homePath() + u"/data.db"_s);
        return store.load_cards(store.card_ids(DatabaseManager::CardSet::Session).ids).cards;
    };
    ASSERT_EQ(stored().size(), 2);
    EXPECT_EQ(stored()[0].data->automation_status, CardStatus::Success);
    EXPECT_TRUE(stored()[0].data->design.edit_url.contains(u"DESIGN1"));
    EXPECT_EQ(stored()[0].data->design.sent_action, u"Publish")
        << "otherwise, the next run could unpublish it without asking";

    page.worker(1).succeed(u"Publish"_s, u"DESIGN1"_s);
    ASSERT_TRUE(page.worker(2).announce_response(CardStatus::Unconfirmed, {}));
    EXPECT_EQ(stored()[1].data->automation_status, CardStatus::Unconfirmed);
    EXPECT_TRUE(stored()[1].data->design.edit_url.contains(u"DESIGN2"));
}
