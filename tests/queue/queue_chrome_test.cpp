#include "automation/run/automation_settings.h"
#include "foundation/app_paths.h"
#include "queue/queue_page.h"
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
        image.save(page.image);
        StoredLogin(page.settings).save(PracticeSite::EMAIL, PracticeSite::PASSWORD);
        AUTOMATION_SPEED.write(page.settings, MAX_AUTOMATION_SPEED);
        SAFETY_SLEEP_MS.write(page.settings, 50);
    }
    ~QueueInChrome() override {
        page.queue.handle_cancel_all_request();
        browser.close();
        browser.wait_closed(std::chrono::seconds(15));
        wait_for(pools::all_idle);
    }

    FlawlessSite site;
    Browser browser;
    QueuePage page{&browser};
};

TEST_F(QueueInChrome, RunsNextCardsInNewBrowserAfterCancel) {
    PracticeSwitches switches;
    switches.odd_fields = {{u"en brandName"_s, practice::OddField::ReadOnly}};
    site.set(switches);
    for (int i = 0; i < 3; ++i) page.add_card();
    page.run_all();
    ASSERT_TRUE(wait_for([this] { return !site.sign_ins().isEmpty(); }, 120));
    page.cancel(1);
    ASSERT_TRUE(wait_for([this] { return page.queue.state() == AutomationQueue::State::Idle; }, 240));
    EXPECT_EQ(page.statuses(), (QStringList{u"Cancelled"_s, u"Success"_s, u"Success"_s}));
    EXPECT_TRUE(page.card(2).status_note().startsWith(u"Brand (EN) differs from the card"_s))
        << page.card(2).status_note().toStdString();
    ASSERT_EQ(site.designs().size(), 2);
    EXPECT_TRUE(page.card(2).is_edit_mode());
    EXPECT_TRUE(browser.is_open());
    for (const auto& dialog : page.user.dialogs) EXPECT_EQ(dialog.title, u"Queue Complete");

    page.run_all();
    ASSERT_TRUE(wait_for([this] { return page.card(1).progress() > 0; }, 120));
    page.queue.on_cancel_all_clicked();
    EXPECT_TRUE(browser.wait_closed(std::chrono::seconds(30)));
    EXPECT_EQ(page.statuses().first(), u"Cancelled");
}

/// Fixture for editing four uploaded listings.
class EditsInChrome : public QueueInChrome {
protected:
    EditsInChrome() {
        switches.element_delay = 20ms;
        for (int i = 0; i < 4; ++i) {
            Card& card = page.add_card();
            const PracticeTexts texts{.brand = u"Brand"_s, .title = card.text(ENGLISH, Field::Title)};
            mark_sent(card, u"Publish"_s, site.add_design({.texts = {{u"en"_s, texts}}, .action = u"publish"_s}));
        }
    }

    void edit_listings(int count, const QString& title) {
        site.set(switches);
        for (int number = 1; number <= count; ++number) {
            page.card(number).set_text(ENGLISH, Field::Title, title);
            page.run(number);
        }
        ASSERT_TRUE(wait_for([this] { return page.queue.has_tasks(); }));
        ASSERT_TRUE(wait_for([this] { return page.queue.state() == AutomationQueue::State::Idle; }, 500));
    }

    PracticeSwitches switches;
};

class RefusedEditsInChrome : public EditsInChrome, public testing::WithParamInterface<const char*> {};

INSTANTIATE_TEST_SUITE_P(As, RefusedEditsInChrome, testing::Values("draft", "publish"),
                         [](const auto& action) { return std::string(action.param); });

TEST_P(RefusedEditsInChrome, NeverCountAsSuccess) {
    SUBMIT_ACTION.write(page.settings, QString::fromLatin1(GetParam()));
    // These settings say that the marketplace never shows the changes of an edit. Earlier versions of the program could
    // store that by mistake when an edit was refused. It must not make refused edits count as successful.
    page.settings.setValue("MARKETPLACE_WAYS",
                           QStringList{u"edited draft: nothing"_s, u"edited publication: nothing"_s});
    switches.refusal = R"({"result": "rejected"})";
    edit_listings(4, u"Forbidden"_s);
    EXPECT_EQ(page.statuses(), QStringList(4, u"Maybe submitted"_s));

    switches.refusal.clear();
    edit_listings(1, u"Forbidden"_s);
    EXPECT_EQ(page.statuses(), QStringList{u"Success"_s} + QStringList(3, u"Maybe submitted"_s));
    EXPECT_EQ(site.designs().first().texts.value(u"en"_s).title, u"Forbidden"_s) << "the text is entered again";
}

TEST_F(EditsInChrome, SucceedIfPublishedButNotShownYet) {
    SUBMIT_ACTION.write(page.settings, u"publish"_s);
    switches.creation_time = 12s;
    switches.edit_delay = 1h;
    edit_listings(4, u"Better"_s);
    EXPECT_EQ(page.statuses(), QStringList(4, u"Success"_s));
    for (const Card* const card : page.deck.cards())
        EXPECT_TRUE(card->status_note().startsWith(u"The marketplace accepted the changes but does not show them."_s));
}
