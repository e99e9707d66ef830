#include "foundation/clock.h"
#include "queue_page.h"
#include "store/status_words.h"
#include "store/store_keeper.h"
#include "store/store_settings.h"

#include <QTest>

using namespace std::chrono_literals;

/// Listings that are online already, and what the user changes of them.
class QueueCorrections : public QueueTest {
protected:
    ~QueueCorrections() override { clock_time::set_source({}); }

    /// One that was saved as a draft with the title that it has now.
    Card& add_sent_card() {
        Card& card = page.add_card();
        mark_sent(card, u"Save Draft"_s, u"DESIGN%1"_s.arg(card.number()));
        return card;
    }
    QString details_of(const QString& title) const {
        const auto dialog = std::ranges::find(user.dialogs, title, &QueueUser::Shown::title);
        return dialog == user.dialogs.end() ? QString() : dialog->details;
    }
};

TEST_F(QueueCorrections, ThatDidNotArriveAreNamedAtTheEndAndWhenNothingIsToRun) {
    for (int i = 0; i < 3; ++i) add_sent_card();
    page.card(2).set_text(ENGLISH, Field::Title, u"Better"_s);
    page.card(3).set_text(ENGLISH, Field::Title, u"Better, too"_s);
    page.queue.on_run_all_clicked();
    ASSERT_TRUE(is_told(u"No Valid Listings"_s));
    EXPECT_EQ(details_of(u"No Valid Listings"_s), u"Changed, not sent: #2, #3.\nUploaded already: #1 to #3."_s);

    page.run(2);
    page.worker(1).fail(u"The page changed."_s);
    ASSERT_TRUE(is_told(u"Queue Complete"_s));
    EXPECT_EQ(details_of(u"Queue Complete"_s), u"Changed, not sent: #2, #3."_s);
    page.run_all();
    EXPECT_EQ(page.worker(2).job.card_number, 2) << "a failed one is sent again";
    page.worker(2).succeed(u"Save Draft"_s, u"DESIGN2"_s);
    ASSERT_TRUE(becomes_idle());
    EXPECT_EQ(page.workers.size(), 2);
    EXPECT_FALSE(page.card(2).waits_to_be_sent_again());
}

TEST_F(QueueCorrections, TextsThatSkipFieldsHeldBackAreStillToBeSent) {
    SKIP_UPLOAD_LISTING.write(page.settings, true);
    Card& card = add_sent_card();
    const SentListing old = card.design().sent;
    for (const bool is_text_new : {true, false}) {
        card.set_text(ENGLISH, Field::Title, is_text_new ? u"Better"_s : u"Title 1"_s);
        page.run(1);
        const ScriptedWorker& worker = page.worker(is_text_new ? 1 : 2);
        EXPECT_EQ(worker.job.design.sent, old);
        worker.remember(old);
        worker.succeed(u"Save Draft"_s, u"DESIGN1"_s);
        ASSERT_TRUE(becomes_idle());
        EXPECT_EQ(card.waits_to_be_sent_again(), is_text_new);
    }
}

TEST_F(QueueCorrections, WhatARunHasSentIsRememberedWithItsNewDesign) {
    Card& card = page.add_card();
    page.run(1);
    SentListing sent;
    sent.set_text(ENGLISH, Field::Title, 5);
    page.worker(1).remember(sent);
    page.worker(1).succeed(u"Publish"_s, u"DESIGN1"_s);
    ASSERT_TRUE(becomes_idle());
    EXPECT_EQ(card.design().sent, sent);
    ASSERT_EQ(page.saver.write_all(), QString());
    StoreKeeper store(QDir::homePath() + u"/data.db"_s);
    const auto stored = store.load_cards(store.card_ids(DatabaseManager::Which::Undecided).ids).cards;
    EXPECT_EQ(stored.first().data->design.sent, sent);
}

TEST_F(QueueCorrections, NoHalfTypedTextIsSent) {
    auto now = clock_time::now();
    clock_time::set_source([&now] { return now; });
    for (int i = 0; i < 2; ++i) page.add_card();
    page.card(1).type_text(ENGLISH, Field::Title, u"A cat"_s);  // before it was queued, and so on purpose
    page.run_all();
    EXPECT_EQ(page.worker(1).job.card_number, 1);
    page.worker(1).succeed();
    EXPECT_EQ(page.worker(2).job.card_number, 2);
    page.worker(2).succeed();
    ASSERT_TRUE(becomes_idle());

    for (int i = 0; i < 3; ++i) page.add_card();
    page.run_all();
    page.worker(3);
    page.card(4).type_text(ENGLISH, Field::Title, u"A ne"_s);
    page.worker(3).succeed();
    EXPECT_EQ(page.worker(4).job.card_number, 5) << "the others go first";
    EXPECT_EQ(status_words::line(page.card(4)), u"Queued");
    page.worker(4).succeed();
    ASSERT_TRUE(wait_for([&] { return page.card(4).holds_up_run(); }));
    EXPECT_EQ(status_words::line(page.card(4)), u"Queued, waits until you stop typing");
    page.card(4).type_text(ENGLISH, Field::Title, u"A new cat"_s);
    now += 29s;
    QTest::qWait(700);  // it would have begun by now
    EXPECT_EQ(page.workers.size(), 4);
    now += 1s;
    EXPECT_EQ(page.worker(5).job.listings_data.text(ENGLISH, Field::Title), u"A new cat");
    page.worker(5).succeed();
    ASSERT_TRUE(becomes_idle());
}
