#include "automation/run/automation_settings.h"
#include "foundation/app_paths.h"
#include "queue/queue_harness.h"
#include "support/flawless_site.h"

#include <QImage>

using namespace std::chrono_literals;

/// Tests of the queue with a real browser on the practice marketplace.
class QueueInChrome : public testing::Test {
protected:
    QueueInChrome() {
        AppPaths::init_dirs();
        qputenv("VANTRELLE_MARKETPLACE_HOST", site.host().toUtf8());
        qputenv("VANTRELLE_CHROME_ARGS",
                "--headless=new --no-first-run --disable-background-networking --disable-sync "
                "--disable-dev-shm-usage " +
                    site.chrome_argument().toUtf8());
        QImage image(450, 540, QImage::Format_ARGB32);
        image.fill(Qt::red);
        image.save(harness.image);
        StoredLogin(harness.settings).save(PracticeSite::EMAIL, PracticeSite::PASSWORD);
        AUTOMATION_SPEED.write(harness.settings, MAX_AUTOMATION_SPEED);
        SAFETY_SLEEP_MS.write(harness.settings, 50);
    }
    ~QueueInChrome() override {
        harness.queue.handle_cancel_all_request();
        browser.close();
        browser.wait_until_closed(std::chrono::seconds(15));
        wait_for(pools::all_idle);
    }

    FlawlessSite site;
    Browser browser;
    QueueHarness harness{&browser};
};

TEST_F(QueueInChrome, RunsNextCardsInNewBrowserAfterCancel) {
    PracticeSwitches switches;
    switches.odd_fields = {{u"en brandName"_s, practice::OddField::ReadOnly}};
    site.set(switches);
    for (int i = 0; i < 3; ++i) harness.add_card();
    harness.run_all();
    ASSERT_TRUE(wait_for([this] { return !site.sign_ins().isEmpty(); }, 120));
    harness.cancel(1);
    ASSERT_TRUE(wait_for([this] { return harness.queue.state() == AutomationQueue::State::Idle; }, 240));
    EXPECT_EQ(harness.statuses(), (QStringList{u"Cancelled"_s, u"Success"_s, u"Success"_s}));
    EXPECT_TRUE(harness.card(2).status_note().startsWith(u"Brand (EN) differs from the listing"_s))
        << harness.card(2).status_note().toStdString();
    ASSERT_EQ(site.designs().size(), 2);
    EXPECT_TRUE(harness.card(2).is_edit_mode());
    EXPECT_TRUE(browser.is_open());
    for (const auto& dialog : harness.user.dialogs) EXPECT_EQ(dialog.title, u"Queue Complete");

    harness.run_all();
    ASSERT_TRUE(wait_for([this] { return harness.card(1).progress() > 0; }, 120));
    harness.queue.on_cancel_all_clicked();
    EXPECT_TRUE(browser.wait_until_closed(std::chrono::seconds(30)));
    EXPECT_EQ(harness.statuses().first(), u"Cancelled");
}

/// Fixture for editing four uploaded listings.
class EditsInChrome : public QueueInChrome {
protected:
    EditsInChrome() {
        switches.element_delay = 20ms;
        UPLOAD_TIMEOUT_SEC.write(harness.settings, 10);  // also limits the wait for the end of publishing
        for (int i = 0; i < 4; ++i) {
            Card& card = harness.add_card();
            const PracticeTexts texts{.brand = u"Brand"_s, .title = card.text(ENGLISH, Field::Title)};
            mark_sent(card, u"Publish"_s, site.add_design({.texts = {{u"en"_s, texts}}, .action = u"publish"_s}));
        }
    }

    void edit_listings(int count, const QString& title) {
        site.set(switches);
        for (int number = 1; number <= count; ++number) {
            harness.card(number).set_text(ENGLISH, Field::Title, title);
            harness.run(number);
        }
        ASSERT_TRUE(wait_for([this] { return harness.queue.has_tasks(); }));
        ASSERT_TRUE(wait_for([this] { return harness.queue.state() == AutomationQueue::State::Idle; }, 500));
    }

    PracticeSwitches switches;
};

class RefusedEditsInChrome : public EditsInChrome, public testing::WithParamInterface<const char*> {};

INSTANTIATE_TEST_SUITE_P(As, RefusedEditsInChrome, testing::Values("draft", "publish"),
                         [](const auto& action) { return std::string(action.param); });

TEST_P(RefusedEditsInChrome, NeverCountAsSuccess) {
    SUBMIT_ACTION.write(harness.settings, QString::fromLatin1(GetParam()));
    // These settings say that the marketplace never shows the changes of an edit. Earlier versions of the program could
    // store that by mistake when an edit was refused. It must not make refused edits count as successful.
    harness.settings.setValue("MARKETPLACE_WAYS",
                              QStringList{u"edited draft: nothing"_s, u"edited publication: nothing"_s});
    switches.refusal = R"({"result": "rejected"})";
    edit_listings(4, u"Forbidden"_s);
    EXPECT_EQ(harness.statuses(), QStringList(4, u"Maybe submitted"_s));

    switches.refusal.clear();
    edit_listings(1, u"Forbidden"_s);
    EXPECT_EQ(harness.statuses(), QStringList{u"Success"_s} + QStringList(3, u"Maybe submitted"_s));
    EXPECT_EQ(site.designs().first().texts.value(u"en"_s).title, u"Forbidden"_s) << "the text is entered again";
}

TEST_F(EditsInChrome, SucceedIfPublishedButNotShownYet) {
    SUBMIT_ACTION.write(harness.settings, u"publish"_s);
    switches.creation_time = 12s;
    switches.edit_delay = 1h;
    edit_listings(4, u"Better"_s);
    EXPECT_EQ(harness.statuses(), QStringList(4, u"Success"_s));
    for (const Card* const card : harness.deck.cards())
        EXPECT_TRUE(card->status_note().startsWith(u"The marketplace accepted the changes but does not show them."_s));
}
