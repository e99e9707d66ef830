#include "automation/run/run_context.h"

#include "automation/run/page_overlay.h"
#include "automation/run/plain_reason.h"
#include "foundation/console.h"
#include "foundation/text.h"
#include "webdriver/error.h"

#include <algorithm>
#include <thread>

using namespace Qt::StringLiterals;
using std::chrono::duration;
using std::chrono::duration_cast;
using std::chrono::milliseconds;

namespace {

constexpr milliseconds PING_INTERVAL{500};
constexpr milliseconds MAX_SLEEP_SLICE{100};
constexpr milliseconds POLL_INTERVAL{50};
constexpr std::chrono::seconds FADE_TIMEOUT{2};
constexpr double MIN_SLEEP_SECONDS = 0.01;
const QString CLICK_INTERCEPTED = u"element click intercepted"_s;
const QString UNEXPECTED_ALERT = u"unexpected alert open"_s;

}  // namespace

RunContext::RunContext(CardJob card_job, std::shared_ptr<BrowserSession> browser, RunControl& control,
                       RunLog::Progress progress)
    : job(std::move(card_job)),
      log(job.is_edit_mode(), std::move(progress)),
      browser_(std::move(browser)),
      control_(control) {}

RunContext RunContext::in_background_tab(int default_timeout_sec) {
    CardJob other = job;
    other.settings.default_timeout_sec = std::min(job.settings.default_timeout_sec, default_timeout_sec);
    return {other, std::make_shared<BrowserSession>(browser().open_background_tab()), control_, {}};
}

webdriver::Session& RunContext::browser() {
    if (!browser_) throw OperationCancelledError(u"Automation driver is no longer available."_s);
    return browser_->driver();
}

void RunContext::check_cancelled() {
    control_.check();
    const Clock::time_point now = Clock::now();
    if (!browser_ || (last_browser_ping_ && now - *last_browser_ping_ < PING_INTERVAL)) return;
    last_browser_ping_ = now;
    monitor_browser_health();
    if (on_wait) on_wait();
}

void RunContext::monitor_browser_health() {
    try {
        if (browser_->driver().window_handles().isEmpty()) handle_unexpected_browser_shutdown();
    } catch (const webdriver::WebDriverError& error) {
        // End the run only if the browser session is lost. Other errors may be temporary.
        rethrow_if_fatal(error);
    }
    control_.check();
}

void RunContext::rethrow_if_fatal(const std::exception& error) {
    if (dynamic_cast<const RunFailedError*>(&error)) throw;
    const auto* const failure = dynamic_cast<const webdriver::WebDriverError*>(&error);
    if (failure && failure->is_session_lost()) handle_unexpected_browser_shutdown();
}

void RunContext::handle_unexpected_browser_shutdown() {
    if (control_.cancel(u"Automation cancelled because the browser window was closed."_s))
        console::print(u"[AUTOMATION] Browser window closed unexpectedly; cancelling automation."_s);
}

void RunContext::sleep(double seconds) {
    if (seconds <= 0) return;
    const double scaled = std::max(seconds / job.settings.automation_speed, MIN_SLEEP_SECONDS);
    const auto length = duration_cast<Clock::duration>(duration<double>(scaled));
    total_sleep_ += length;
    sleep_unscaled(length);
}

void RunContext::sleep_unscaled(Clock::duration length) {
    const Clock::time_point end = Clock::now() + length;
    while (true) {
        check_cancelled();
        const Clock::duration remaining = end - Clock::now();
        if (remaining <= Clock::duration::zero()) return;
        std::this_thread::sleep_for(std::min<Clock::duration>(remaining, MAX_SLEEP_SLICE));
    }
}

bool RunContext::poll(const std::function<bool()>& condition, Clock::time_point end) {
    while (!condition()) {
        if (now() >= end) return false;
        sleep_unscaled(POLL_INTERVAL);
    }
    return true;
}

void RunContext::delay_with_safety(double minimum_seconds) {
    sleep(std::max(minimum_seconds, job.settings.safety_sleep_seconds()));
}

webdriver::Wait RunContext::wait(int seconds) {
    webdriver::Wait wait;
    wait.limit = std::chrono::seconds(seconds > 0 ? seconds : job.settings.default_timeout_sec);
    wait.interval = POLL_INTERVAL;
    // These errors may be temporary: an alert or an overlay can make an element unusable for a moment.
    wait.retryable_errors += {CLICK_INTERCEPTED, u"element not interactable"_s, UNEXPECTED_ALERT};
    wait.before_poll = [this] { check_cancelled(); };
    return wait;
}

webdriver::Element RunContext::wait_present(const webdriver::Locator& locator, const QString& awaited, int seconds) {
    return *wait_for(
        awaited, [&] { return present(browser(), locator); }, seconds);
}

std::optional<webdriver::Element> RunContext::find_visible(const webdriver::Locator& locator) {
    for (const webdriver::Element& element : browser().find_elements(locator)) {
        if (element.is_displayed()) return element;
        scroll_to(element);
        if (element.is_displayed()) return element;
    }
    return std::nullopt;
}

webdriver::Element RunContext::wait_visible(const webdriver::Locator& locator, const QString& awaited, int seconds) {
    return *wait_for(
        awaited, [&] { return find_visible(locator); }, seconds);
}

webdriver::Element RunContext::wait_clickable(const webdriver::Locator& locator, const QString& awaited, int seconds) {
    return *wait_for(
        awaited, [&] { return clickable(browser(), locator); }, seconds);
}

void RunContext::click(const webdriver::Element& element) {
    try {
        element.click();
    } catch (const webdriver::WebDriverError& error) {
        if (error.code() != CLICK_INTERCEPTED) throw;
        scroll_to(element);
        close_persistent_overlay(element);
        element.click();
    }
    covered_since_.reset();
}

/// Closes an overlay, such as a survey, if clicks have been blocked for some time. Until then, the overlay may be a
/// dialog that is fading out by itself.
void RunContext::close_persistent_overlay(const webdriver::Element& element) {
    constexpr int MAX_QUOTE_LENGTH = 100;
    covered_since_ = covered_since_.value_or(now());
    const Clock::duration covered_time = now() - *covered_since_;
    if (covered_time < FADE_TIMEOUT) return;
    const QString question = close_overlay(browser(), element);
    // Give the user time to answer a cookie banner. Report it just before the default timeout for elements has passed,
    // since the timeout would only report that the element is missing.
    const Clock::duration answer_timeout = std::chrono::seconds(job.settings.default_timeout_sec) - FADE_TIMEOUT;
    if (question.isEmpty() || covered_time < answer_timeout) return;
    throw RunFailedError(
        u"A cookie banner is covering the page. Accept or decline cookies in the browser window, then run the "
        "listing again. The banner says: "_s +
        text::first(question, MAX_QUOTE_LENGTH));
}

webdriver::Element RunContext::click(const webdriver::Locator& locator, const QString& awaited, int seconds) {
    std::optional<webdriver::Element> clicked;
    return *wait_for(
        awaited,
        [&] {
            const std::optional<webdriver::Element> element = clickable(browser(), locator);
            if (!element) return clicked;
            try {
                click(*element);
            } catch (const webdriver::WebDriverError& error) {
                // The click has probably opened another page. If the element isn't clickable there, the next poll
                // returns `clicked`, so the click counts as successful. Otherwise, the next poll clicks again.
                if (error.was_interrupted_by_navigation()) clicked = element;
                throw;
            }
            return element;
        },
        seconds);
}

void RunContext::send_file(const webdriver::Element& input, const QString& file_path) {
    input.send_keys(file_path);
    has_sent_file_ = true;
}

int RunContext::post_upload_timeout_sec() const {
    return has_sent_file_ ? std::max(job.settings.default_timeout_sec, job.settings.upload_timeout_sec) : 0;
}

bool RunContext::attempt(const QString& failure, const std::function<void()>& action, QString* reason) {
    return attempt(action, [&](const QString& text) {
        log.warn(failure + u": "_s + text);
        if (reason) *reason = text;
    });
}

bool RunContext::attempt_quietly(const QString& failure, const std::function<void()>& action, QString* reason) {
    return attempt(action, [&](const QString& text) {
        log.print_info(failure + u": "_s + text);
        if (reason) *reason = text;
    });
}

bool RunContext::attempt(const std::function<void()>& action, const std::function<void(const QString&)>& report) {
    try {
        action();
        return true;
    } catch (const std::exception& error) {
        rethrow_if_fatal(error);
        if (!is_cancelled()) report(plain_reason(error));
        return false;
    }
}

void RunContext::scroll_to(const webdriver::Element& element) {
    browser().execute_idempotent_script(u"arguments[0].scrollIntoView({behavior: 'instant', block: 'center'});"_s,
                                        {element});
}

void RunContext::script_click(const webdriver::Element& element) {
    browser().execute_script(u"arguments[0].click();"_s, {element});
}
