/*
 * Starts, cancels, quits and crashes sessions with headless browsers and checks which error the
 * caller sees and that no process stays behind. In the tests of a running command, one thread is
 * blocked in the command while another stops or quits the session, and has_request_arrived_ tells
 * that other thread when the page load has really begun. Cookies are checked across two sessions
 * that share a profile: the first signs in and ends, and the second can only be signed in if the
 * first one's cookie reached the disk.
 */
#include "support.h"
#include "support/browser_options.h"
#include "support/browser_processes.h"
#include "support/disk.h"
#include "support/local_server.h"
#include "webdriver/profile.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QElapsedTimer>

#include <atomic>
#include <csignal>
#include <thread>

using namespace Qt::StringLiterals;
using namespace webdriver;
using std::chrono::milliseconds;

namespace {

constexpr int MAX_QUIT_MS = 15'000;  // quitting should take at most five seconds, but the machine may be busy

// The delay runs from the start of the thread, so it covers roughly the same time as the Session
// constructor. If the session is ready before the delay is over, it is simply destroyed again, and
// code_of absorbs the error if it is not.
void start_and_cancel(milliseconds delay) {
    std::stop_source stop;
    // Declared after the stop source, so it is joined before the source that it refers to is
    // destroyed.
    const std::jthread user([&] {
        std::this_thread::sleep_for(delay);
        stop.request_stop();
    });
    code_of([&] { Session(headless_options(), stop.get_token()); });
}

/// Fixture with a site that signs visitors in with a cookie, and has a page that never finishes loading.
class SessionTest : public testing::Test {
protected:
    SessionTest() {
        server_.site.Get("/", [](const httplib::Request& request, httplib::Response& response) {
            // Echoes the cookies that the browser sent, so a test can read them from the page's
            // text.
            response.set_content("<p>" + request.get_header_value("Cookie") + "</p>", "text/html");
        });
        server_.site.Get("/never", [this](const httplib::Request&, httplib::Response&) {
            // The flag must be set before the notification, because wait(false) goes back to sleep
            // while the value is still false. If the request comes before anyone waits, the wait
            // returns at once.
            has_request_arrived_ = true;
            has_request_arrived_.notify_all();
            server_.hold();
        });
        server_.start();
    }

    void sign_in(Session& session) {
        session.open(server_.url(u"/"_s));
        // The max-age makes this a persistent cookie. Without it, the cookie would belong to the
        // browser session and need not survive quitting.
        session.execute_script(u"document.cookie = 'signed=in; max-age=10000'"_s);
    }

    // Opens a second browser with the same options, so the earlier session must have released the
    // profile first.
    bool is_still_signed_in() {
        Session next(headless_options());
        next.open(server_.url(u"/"_s));
        return next.find_element(Locator::css(u"p"_s)).text() == u"signed=in"_s;
    }

    void wait_for_page_load() const { has_request_arrived_.wait(false); }

    void expect_quick_quit(Session& session) {
        QElapsedTimer timer;
        timer.start();
        session.quit();
        EXPECT_LT(timer.elapsed(), MAX_QUIT_MS);
        EXPECT_TRUE(wait_for_browsers_to_exit());
    }

    // Declared before server_ and therefore destroyed after it, since the server's handler writes
    // to this flag.
    std::atomic_bool has_request_arrived_ = false;
    LocalServer server_;
};

}  // namespace

TEST_F(SessionTest, CancelsCommandOnStopRequest) {
    Session session(headless_options());
    std::stop_source stop;
    session.set_stop_token(stop.get_token());
    const std::jthread user([&] {
        wait_for_page_load();
        stop.request_stop();
    });
    EXPECT_EQ(code_of([&] { session.open(server_.url(u"/never"_s)); }), u"cancelled"_s);
    // A stop source cannot be reset, so later commands must be cancelled too, not just the one
    // that was waiting.
    EXPECT_EQ(code_of([&] { session.current_url(); }), u"cancelled"_s);
}

TEST_F(SessionTest, QuitsDuringPageLoadAndKeepsCookies) {
    Session session(headless_options());
    sign_in(session);
    // Catching the error inside the thread matters, because an exception that leaves a thread's
    // function ends the whole program.
    const std::jthread worker([&] { code_of([&] { session.open(server_.url(u"/never"_s)); }); });
    wait_for_page_load();
    expect_quick_quit(session);
    EXPECT_TRUE(is_still_signed_in());
}

TEST_F(SessionTest, KillsFrozenBrowser) {
    Session session(headless_options());
    // A process cannot catch or ignore SIGSTOP, and once stopped it cannot react to a polite
    // request to close. SIGKILL still ends it.
    for (const pid_t process : browser_processes()) ::kill(process, SIGSTOP);
    expect_quick_quit(session);
}

TEST_F(SessionTest, IsLostAndQuitsBrowserAfterDriverCrash) {
    Session session(headless_options());
    sign_in(session);
    ::kill(driver_process(), SIGKILL);
    try {
        session.current_url();
        // Reached only if the command throws nothing although the driver is dead.
        FAIL();
    } catch (const WebDriverError& error) {
        EXPECT_TRUE(error.is_session_lost()) << error.what();
    }
    expect_quick_quit(session);
    EXPECT_TRUE(is_still_signed_in());
}

TEST_F(SessionTest, IsLostAfterBrowserCrash) {
    Session session(headless_options());
    ::kill(browser_processes().first(), SIGKILL);
    EXPECT_EQ(code_of([&] { session.window_handles(); }), u"invalid session id"_s);
    expect_quick_quit(session);
}

TEST(ProcessGroupTest, IsKilledWhenApplicationCrashes) {
    const QString path = QDir::homePath() + u"/pid"_s;
    // Runs in the child process of EXPECT_EXIT, so the file is what carries the number to the
    // parent. The shell writes the number of its background sleep, not its own, which shows that
    // the whole group is killed and not only its leader.
    const auto crash = [&path] {
        const ProcessGroup group(u"sh"_s, {u"-c"_s, u"sleep 1000 & echo $! > ~/pid; wait"_s});
        while (!contents(path).endsWith('\n')) std::this_thread::sleep_for(milliseconds(10));
        // SIGKILL runs no destructors, so the group has to end without any help from the
        // ProcessGroup object.
        std::raise(SIGKILL);
    };
    EXPECT_EXIT(crash(), testing::KilledBySignal(SIGKILL), "");
    const qint64 pid = contents(path).trimmed().toLongLong();
    // toLongLong returns 0 for text that is not a number, which would make the loop below
    // meaningless.
    ASSERT_GT(pid, 0);
    while (ProcessGroup::is_running(pid)) std::this_thread::sleep_for(milliseconds(10));
}

TEST_F(SessionTest, LeavesNoProcessesAfterCancelledStart) {
    // The delays spread the cancellation over different stages of the start, beginning with an
    // immediate one.
    for (const int delay : {0, 50, 150, 300, 600}) {
        start_and_cancel(milliseconds(delay));
        EXPECT_TRUE(wait_for_browsers_to_exit()) << delay;
    }
    EXPECT_EQ(Session(headless_options()).window_handles().size(), 1);  // would fail if the profile were still in use
}

TEST_F(SessionTest, StartsDespiteTruncatedChromeSettings) {
    {
        // This session has to end before its files are overwritten, since a running Chrome writes
        // its settings itself.
        Session session(headless_options());
        sign_in(session);
    }
    put(headless_options().profile + u"/Default/Preferences"_s, "");
    put(headless_options().profile + u"/Local State"_s, R"({"browser": {)");
    EXPECT_TRUE(is_still_signed_in());
}

TEST(Profile, MarksCrashedBrowserAsExitedNormally) {
    const QString preferences = QDir::homePath() + u"/Default/Preferences"_s;
    QDir().mkpath(QFileInfo(preferences).path());
    // The name is also "Crashed", so replacing each occurrence of the word would fail the test.
    put(preferences, R"({"profile":{"exit_type":"Crashed","name":"Crashed"}})");
    profile::repair(QDir::homePath());
    EXPECT_EQ(contents(preferences), R"({"profile":{"exit_type":"Normal","name":"Crashed"}})");
}

TEST_F(SessionTest, ReportsWhyStartFailed) {
    // The changes add up: the wrong binary stays set in the later cases, but there the driver
    // fails before it could look for a browser.
    Options options = headless_options();
    options.binary = u"/nowhere/chrome"_s;
    EXPECT_EQ(code_of([&] { Session session(options); }), u"session not created"_s);
    options.driver_path = u"/nowhere/chromedriver"_s;
    EXPECT_EQ(code_of([&] { Session session(options); }), u"driver not found"_s);
    options.driver_path = u"true"_s;
    EXPECT_EQ(code_of([&] { Session session(options); }), u"driver ended"_s);
}

TEST_F(SessionTest, RestartsDriverWhosePortWasInUse) {
    Options options = headless_options();
    options.driver_path = QDir::homePath() + u"/driver"_s;
    QFile script(options.driver_path);
    ASSERT_TRUE(script.open(QIODevice::WriteOnly));
    // On the first run mkdir succeeds and the script exits with status 1. On the second run the
    // directory exists, mkdir fails, and the script becomes the real driver.
    script.write("#!/bin/sh\nmkdir ~/tried && exit 1\nexec chromedriver \"$@\"\n");
    script.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    // Closing writes out the buffer, and Linux refuses to execute a file that is still open for
    // writing.
    script.close();
    EXPECT_EQ(Session(options).window_handles().size(), 1);
}
