/*
 * Checks when Wait keeps polling, when it gives up and which error then reaches the caller. The
 * conditions run against a page that changes over time, against lambdas that count their calls and
 * throw, and against a driver that injects errors into chosen commands. Errors that may pass, such
 * as a missing or stale element, lead to another poll, while others end the wait at once.
 */
#include "webdriver/wait.h"
#include "support.h"
#include "support/browser_options.h"
#include "support/faulty_driver.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace webdriver;
using std::chrono::milliseconds;
using std::chrono::seconds;

namespace {

/// Returns a wait that polls two or three times before its timeout, or perhaps only once on a slow machine.
Wait short_wait() {
    Wait wait;
    wait.interval = milliseconds(20);
    wait.limit = milliseconds(50);
    return wait;
}

}  // namespace

TEST(Wait, ReturnsElementOncePresentVisibleAndClickable) {
    Session session(headless_options());
    // Each step starts 200 ms after the one before it: the button is added hidden and disabled,
    // then shown, then enabled. The three waits below therefore each have a state to wait for.
    session.open(
        page(uR"(<script>
        const later = (action) => new Promise(done => setTimeout(() => { action(); done() }, 200));
        const button = document.createElement('button');
        button.textContent = 'Go', button.hidden = button.disabled = true;
        onload = async () => {
            await later(() => document.body.append(button));
            await later(() => button.hidden = false);
            await later(() => button.disabled = false);
        }</script>)"_s));
    const Locator locator = Locator::css(u"button"_s);
    Wait wait;
    wait.limit = seconds(60);
    wait.interval = milliseconds(10);
    EXPECT_TRUE(wait.until(u"The button"_s, [&] { return present(session, locator); }));
    EXPECT_TRUE(wait.until(u"The button"_s, [&] { return visible(session, locator); })->is_displayed());
    EXPECT_TRUE(wait.until(u"The button"_s, [&] { return clickable(session, locator); })->is_enabled());
}

TEST(Wait, NamesAwaitedElementAfterTimeout) {
    int polls = 0;
    try {
        short_wait().until(u"The button"_s, [&]() -> bool {
            ++polls;
            // The first poll throws "no such element", the second "stale element reference", and
            // so on in turn, so both must be retried for the wait to reach its timeout.
            throw WebDriverError(polls % 2 ? u"no such element"_s : u"stale element reference"_s, {});
        });
        FAIL();
    } catch (const WaitTimeout& error) {
        // The message combines the given name with the limit of short_wait: 50 ms are 0.05
        // seconds.
        EXPECT_STREQ(error.what(), "The button did not appear within 0.05 seconds.");
        EXPECT_EQ(error.code(), u"wait timeout"_s);
    }
    EXPECT_GE(polls, 1);
}

TEST(Wait, StopsAtNonRetryableError) {
    int polls = 0;
    const auto fail = [&]() -> bool {
        ++polls;
        throw WebDriverError(u"no such window"_s, {});
    };
    EXPECT_EQ(code_of([&] { Wait().until(u"It"_s, fail); }), u"no such window"_s);
    Wait stopped;
    // This hook throws before the condition is called, so polls stays at the 1 from the wait
    // above.
    stopped.before_poll = [] { throw std::runtime_error("stopped"); };
    EXPECT_THROW(stopped.until(u"It"_s, fail), std::runtime_error);
    EXPECT_EQ(polls, 1);
}

TEST(Wait, RetriesWhileBrowserNavigates) {
    std::string error_message = "aborted by navigation: loader has changed while resolving nodes";
    int remaining_errors = 10;
    // The counter goes down only for commands that end in "/elements", because && skips it for
    // others. The first ten of these fail, and an empty string injects no error.
    const FaultyDriver driver([&](httplib::Client&, const httplib::Request& command) {
        return command.path.ends_with("/elements") && remaining_errors-- > 0 ? error_message : std::string();
    });
    Options options = headless_options();
    options.driver_path = FaultyDriver::path();
    Session session(options);
    session.open(page(u"<button>Go</button>"_s));
    const auto find = [&] { return visible(session, Locator::css(u"button"_s)); };
    EXPECT_TRUE(Wait().until(u"The button"_s, find));

    // The lambda holds a reference to this string, so the driver uses the new message from here
    // on. With a single error left, a wait that retried would find the button on its second poll
    // and give "no error".
    error_message = "cannot determine loading status";
    remaining_errors = 1;
    EXPECT_EQ(code_of([&] { Wait().until(u"The button"_s, find); }), u"unknown error"_s);
}
