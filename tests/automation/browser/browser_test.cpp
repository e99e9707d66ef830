#include "automation/browser/browser.h"
#include "foundation/app_paths.h"
#include "foundation/task_pools.h"
#include "support/browser_processes.h"
#include "support/disk.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QStandardPaths>

#include <atomic>
#include <csignal>

using namespace Qt::StringLiterals;

namespace {

class BrowserTest : public testing::Test {
protected:
    BrowserTest() {
        AppPaths::init_dirs();
        qputenv("VANTRELLE_CHROME_ARGS",
                "--headless=new --no-first-run --disable-background-networking --disable-sync --disable-dev-shm-usage");
    }
    ~BrowserTest() override {
        browser_->close();
        browser_->wait_until_closed(std::chrono::seconds(10));
    }

    std::shared_ptr<BrowserSession> obtain() {
        std::shared_ptr<BrowserSession> session;
        bool answered = false;
        browser_->obtain(
            browser_.get(),
            [&](std::shared_ptr<BrowserSession> ready) {
                session = std::move(ready);
                answered = true;
            },
            [&](const BrowserFailure& problem) {
                failure_ = problem;
                answered = true;
            });
        EXPECT_FALSE(answered) << "obtain() must not block the GUI thread";
        EXPECT_TRUE(wait_for([&] { return answered; }, 90));
        return session;
    }

    std::unique_ptr<Browser> browser_ = std::make_unique<Browser>();
    BrowserFailure failure_;
};

}  // namespace

TEST_F(BrowserTest, ReusesBrowserWhileItResponds) {
    const auto first = obtain();
    ASSERT_TRUE(first) << failure_.details.toStdString();
    first->driver().command("POST", u"/window/new"_s, {{"type", "tab"}});
    first->driver().command("DELETE", u"/window"_s);
    EXPECT_EQ(obtain(), first) << "another window is still open";
    EXPECT_NO_THROW(first->driver().current_url());

    first->driver().command("DELETE", u"/window"_s);
    const auto second = obtain();
    ASSERT_TRUE(second) << failure_.details.toStdString();
    EXPECT_NE(second, first);

    int closed_count = 0;
    second->close([&] { ++closed_count; });
    second->close([&] { ++closed_count; });
    EXPECT_FALSE(browser_->is_open());
    const auto third = obtain();  // starts only after the second browser has closed, because both use the same profile
    ASSERT_TRUE(third) << failure_.details.toStdString();
    EXPECT_EQ(closed_count, 2);
}

TEST_F(BrowserTest, ReplacesBrowserAfterTabCrash) {
    const auto first = obtain();
    ASSERT_TRUE(first) << failure_.details.toStdString();
    EXPECT_THROW(first->driver().open(u"chrome://crash"_s), std::exception);
    const auto second = obtain();
    ASSERT_TRUE(second) << failure_.details.toStdString();
    EXPECT_NE(second, first);
}

TEST_F(BrowserTest, ReplacesHangingBrowser) {
    const auto first = obtain();
    ASSERT_TRUE(first) << failure_.details.toStdString();
    for (const pid_t process : browser_processes()) ::kill(process, SIGSTOP);
    const auto second = obtain();
    ASSERT_TRUE(second) << failure_.details.toStdString();
    EXPECT_NE(second, first);
}

TEST_F(BrowserTest, StartsNoBrowserWhileUnavailable) {
    const QString reason = u"A backup is being made."_s;
    auto unavailability = browser_->make_unavailable(reason);
    EXPECT_FALSE(obtain());
    EXPECT_EQ(failure_.message, reason);
    EXPECT_TRUE(browser_processes().isEmpty());
    unavailability.reset();

    failure_ = {};
    browser_->obtain(
        browser_.get(), [](const auto&) { ADD_FAILURE() << "the start was refused while it was under way"; },
        [this](const BrowserFailure& problem) { failure_ = problem; });
    ASSERT_TRUE(wait_for([] { return !browser_processes().isEmpty(); }));
    unavailability = browser_->make_unavailable(reason);
    std::atomic<bool> is_closed = false;
    browser_->close_then([&] { is_closed = true; });
    EXPECT_TRUE(wait_for([&] { return is_closed.load(); }, 90));
    EXPECT_TRUE(browser_processes().isEmpty());
    EXPECT_TRUE(wait_for([&] { return failure_.message == reason; }));
    unavailability.reset();
    EXPECT_TRUE(obtain()) << failure_.details.toStdString();
}

TEST_F(BrowserTest, ExplainsHowToInstallMissingChrome) {
    qputenv("PATH", "/nowhere");
    EXPECT_FALSE(obtain());
    EXPECT_EQ(failure_.title, u"Chrome Not Found"_s);
    EXPECT_TRUE(failure_.message.contains(u"ChromeDriver")) << failure_.message.toStdString();
    EXPECT_FALSE(failure_.steps.isEmpty());
}

TEST_F(BrowserTest, IgnoresDriversAmongDocumentsAndInCurrentFolder) {
    const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    const QString current = QDir::homePath() + u"/current"_s;
    const QString started = QDir::homePath() + u"/started"_s;
    for (const QString& folder : {documents, current}) {
        QDir().mkpath(folder);
        put(folder + u"/chromedriver"_s, "#!/bin/sh\n: > " + QFile::encodeName(started) + '\n');
        QFile::setPermissions(folder + u"/chromedriver"_s, QFile::ReadOwner | QFile::ExeOwner);
    }
    ASSERT_TRUE(QDir::setCurrent(current));
    qputenv("PATH", QFile::encodeName(u".::"_s + current + u':' + documents + u'/'));
    EXPECT_FALSE(obtain());
    EXPECT_TRUE(failure_.message.contains(u"ChromeDriver")) << failure_.message.toStdString();
    EXPECT_FALSE(QFile::exists(started));
}

TEST_F(BrowserTest, LeavesNoProcesses) {
    ASSERT_TRUE(obtain()) << failure_.details.toStdString();
    const pid_t driver = driver_process();
    browser_.reset();
    EXPECT_TRUE(wait_for_browsers_to_exit());
    EXPECT_FALSE(webdriver::ProcessGroup::is_running(driver));

    // Simulates closing the program while its browser is starting. No event loop is running at that point.
    browser_ = std::make_unique<Browser>();
    browser_->obtain(browser_.get(), {}, {});
    EXPECT_TRUE(wait_for([] { return !browser_processes().isEmpty(); }));
    pools::request_shutdown();
    browser_->close();
    EXPECT_TRUE(browser_->wait_until_closed(std::chrono::seconds(30)));
    EXPECT_TRUE(browser_processes().isEmpty());
}
