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
constexpr milliseconds LONGEST_SLICE{100};
constexpr milliseconds LOOK_INTERVAL{50};
constexpr std::chrono::seconds TIME_TO_FADE{2};
constexpr double SHORTEST_SLEEP_SECONDS = 0.01;
const QString CLICK_INTERCEPTED = u"element click intercepted"_s;
const QString MESSAGE_BOX = u"unexpected alert open"_s;

}  // namespace

RunContext::RunContext(CardJob card_job, std::shared_ptr<BrowserSession> browser, RunControl& control,
                       RunLog::Progress progress)
    : job(std::move(card_job)),
      log(job.is_edit_mode(), std::move(progress)),
      browser_(std::move(browser)),
      control_(control) {}

RunContext RunContext::beside(int default_timeout_sec) {
    CardJob other = job;
    other.settings.default_timeout_sec = std::min(job.settings.default_timeout_sec, default_timeout_sec);
    return {other, std::make_shared<BrowserSession>(browser().open_tab_behind()), control_, {}};
}

webdriver::Session& RunContext::browser() {
    if (!browser_) throw OperationCancelledError(u"Automation driver is no longer available."_s);
    return browser_->driver();
}

void RunContext::check_cancelled() {
    control_.check();
    monitor_browser_health();
}

void RunContext::monitor_browser_health() {
    const Clock::time_point now = Clock::now();
    if (!browser_ || (last_browser_ping_ && now - *last_browser_ping_ < PING_INTERVAL)) return;
    last_browser_ping_ = now;
    try {
        if (browser_->driver().window_handles().isEmpty()) handle_unexpected_browser_shutdown();
    } catch (const webdriver::WebDriverError& error) {
        // Any other failure proves nothing.
        notice(error);
    }
    control_.check();
}

void RunContext::notice(const std::exception& error) {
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
    const double scaled = std::max(seconds / job.settings.automation_speed, SHORTEST_SLEEP_SECONDS);
    const auto length = duration_cast<Clock::duration>(duration<double>(scaled));
    slept_ += length;
    wait_out(length);
}

void RunContext::wait_out(Clock::duration length) {
    const Clock::time_point end = Clock::now() + length;
    while (true) {
        check_cancelled();
        const Clock::duration remaining = end - Clock::now();
        if (remaining <= Clock::duration::zero()) return;
        std::this_thread::sleep_for(std::min<Clock::duration>(remaining, LONGEST_SLICE));
    }
}

void RunContext::delay_with_safety(double minimum_seconds) {
    sleep(std::max(minimum_seconds, job.settings.safety_sleep_seconds()));
}

webdriver::Wait RunContext::wait(int seconds) {
    webdriver::Wait wait;
    wait.limit = std::chrono::seconds(seconds > 0 ? seconds : job.settings.default_timeout_sec);
    wait.interval = LOOK_INTERVAL;
    // A message box that opens at the wrong moment makes an element look as if it could not be used.
    wait.not_yet += {CLICK_INTERCEPTED, u"element not interactable"_s, MESSAGE_BOX};
    wait.before_look = [this] { check_cancelled(); };
    return wait;
}

webdriver::Element RunContext::wait_present(const webdriver::Locator& locator, const QString& missing, int seconds) {
    return *wait_for(
        missing, [&] { return present(browser(), locator); }, seconds);
}

webdriver::Element RunContext::wait_visible(const webdriver::Locator& locator, const QString& missing, int seconds) {
    return *wait_for(
        missing, [&] { return visible(browser(), locator); }, seconds);
}

webdriver::Element RunContext::wait_clickable(const webdriver::Locator& locator, const QString& missing, int seconds) {
    return *wait_for(
        missing, [&] { return clickable(browser(), locator); }, seconds);
}

void RunContext::click(const webdriver::Element& element) {
    try {
        element.click();
    } catch (const webdriver::WebDriverError& error) {
        if (error.code() != CLICK_INTERCEPTED) throw;
        scroll_to(element);
        close_lasting_cover(element);
        element.click();
    }
    covered_since_.reset();
}

/// A dialog that fades away goes by itself. A survey stays.
void RunContext::close_lasting_cover(const webdriver::Element& element) {
    constexpr int LONGEST_QUOTATION = 100;
    const Clock::time_point now = Clock::now();
    covered_since_ = covered_since_.value_or(now);
    if (now - *covered_since_ < TIME_TO_FADE) return;
    const QString question = close_cover(browser(), element);
    // Just before most waits would end and blame the element.
    const Clock::duration time_to_answer = std::chrono::seconds(job.settings.default_timeout_sec) - TIME_TO_FADE;
    if (question.isEmpty() || now - *covered_since_ < time_to_answer) return;
    throw RunFailedError(
        u"A question about cookies covers the page. Answer it in the browser window, then run the "
        "listing again. It says: "_s +
        text::first(question, LONGEST_QUOTATION));
}

webdriver::Element RunContext::click(const webdriver::Locator& locator, const QString& missing, int seconds) {
    std::optional<webdriver::Element> clicked;
    return *wait_for(
        missing,
        [&] {
            const std::optional<webdriver::Element> element = clickable(browser(), locator);
            if (!element) return clicked;
            try {
                click(*element);
            } catch (const webdriver::WebDriverError& error) {
                if (error.is_page_left()) clicked = element;  // unless the next page has it, too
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

int RunContext::seconds_after_upload() const {
    return has_sent_file_ ? std::max(job.settings.default_timeout_sec, job.settings.upload_timeout_sec) : 0;
}

bool RunContext::attempt(const QString& failure, const std::function<void()>& action, QString* reason) {
    return attempt(action, [&](const QString& text) {
        log.warn(failure + u": "_s + text);
        if (reason) *reason = text;
    });
}

bool RunContext::attempt_quietly(const QString& failure, const std::function<void()>& action) {
    return attempt(action, [&](const QString& reason) { log.note(failure + u": "_s + reason); });
}

bool RunContext::attempt(const std::function<void()>& action, const std::function<void(const QString&)>& tell) {
    try {
        action();
        return true;
    } catch (const std::exception& error) {
        notice(error);
        if (!is_cancelled()) tell(plain_reason(error));
        return false;
    }
}

void RunContext::scroll_to(const webdriver::Element& element) {
    browser().read_with_script(u"arguments[0].scrollIntoView({behavior: 'instant', block: 'center'});"_s, {element});
}

void RunContext::script_click(const webdriver::Element& element) {
    browser().execute_script(u"arguments[0].click();"_s, {element});
}
