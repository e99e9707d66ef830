/*
 * Provides one shared Chrome session to callers, starting it on a separate thread and reporting
 * back through the event loop. A request registers as pending, checks for a held unavailability
 * reason, reuses the session if it answers a probe, and otherwise closes it and starts another.
 * The result is stored before it is delivered, so that a later close request can find it. Shared
 * keeps this state under one mutex and outlives the Browser object as long as a start thread holds
 * it. Closing with a callback is postponed until pending starts have ended, and waiting covers
 * both phases.
 */
#include "automation/browser/browser.h"

#include "automation/browser/installed_chrome.h"
#include "automation/browser/local_driver.h"
#include "foundation/app_paths.h"
#include "foundation/background_task.h"
#include "foundation/console.h"
#include "foundation/task_pools.h"
#include "webdriver/error.h"

#include <QDir>
#include <QPointer>

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <thread>
#include <variant>
#include <vector>

using namespace Qt::StringLiterals;
using std::chrono::milliseconds;
using std::chrono::seconds;
using std::chrono::steady_clock;

namespace {

constexpr seconds PROBE_TIMEOUT{10};
constexpr seconds CLOSE_TIMEOUT{10};
constexpr seconds OBTAIN_TIMEOUT{60};  ///< total time for checking the open browser, closing it and starting a new one

using Result = std::variant<std::shared_ptr<BrowserSession>, BrowserFailure>;

webdriver::Options chrome_options(const QString& driver) {
    webdriver::Options options;
    options.driver_path = driver;
    options.profile = AppPaths::CHROME_PROFILE();
    options.arguments = {u"--disable-gpu"_s};
    // Disable the sandbox only if Chrome can't start otherwise: it protects the computer from malicious pages.
    if (installed_chrome::must_disable_sandbox()) options.arguments.append(u"--no-sandbox"_s);
    options.arguments.append(u"--log-level=3"_s);
    // Extra arguments are separated by spaces, so a single argument can't contain one. Skipping
    // empty parts matters when the variable is unset or has double spaces: no empty argument is
    // passed to Chrome.
    options.arguments += qEnvironmentVariable("VANTRELLE_CHROME_ARGS").split(u' ', Qt::SkipEmptyParts);
    options.exclude_switches = {u"enable-logging"_s};
    return options;
}

/// Returns whether the browser seems usable. If its current window was closed, switches to the first open one.
bool is_alive(BrowserSession& session) {
    try {
        webdriver::Session& driver = session.driver();
        driver.set_stop_token(pools::shutdown_token());
        driver.set_request_timeout(PROBE_TIMEOUT);
        const QStringList windows = driver.window_handles();
        if (windows.isEmpty()) return false;
        try {
            // The handle list only shows that some window exists; asking for the URL also tests
            // the window that the driver currently addresses. If switching in the handler throws,
            // the outer catch applies and the browser counts as dead.
            driver.current_url();
        } catch (const webdriver::WebDriverError& error) {
            // A crashed tab never responds again, not even to a command that opens another page.
            if (error.code() == u"tab crashed") return false;
            if (error.code() == u"no such window") driver.switch_to_window(windows.first());
        }
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

/// Returns the full path of the ChromeDriver on the search path; throws WebDriverError if there is none. Starting the
/// driver by its file name alone would not be safe: Windows would also search the current folder.
QString driver_on_search_path() {
    console::print(u"[WARNING] Local chromedriver.exe not found!"_s);
    console::print(u"[INFO] Searching for a ChromeDriver on the search path."_s);
    const QString driver = local_driver::find_on_search_path();
    if (driver.isEmpty())
        throw webdriver::WebDriverError(u"driver not found"_s, u"There is no ChromeDriver on the search path."_s);
    return driver;
}

// Reports errors by throwing; start_session() turns them into a BrowserFailure. The deadline is
// the one set in reuse_or_start(), so time spent on probing and closing the old browser is no
// longer available here: after 20 seconds of that, 40 of the 60 remain.
std::unique_ptr<webdriver::Session> start_chrome(const QString& local_driver, steady_clock::time_point deadline) {
    const QString driver = local_driver.isEmpty() ? driver_on_search_path() : local_driver;
    if (!local_driver.isEmpty()) console::print(u"[INFO] Using local ChromeDriver at: "_s + driver);
    auto session = std::make_unique<webdriver::Session>(chrome_options(driver), pools::shutdown_token(),
                                                        http::time_left(deadline));
    // The first page that Chrome opens takes the keyboard focus. Open a blank one right away, so that this doesn't
    // happen later while the user is typing.
    session->open(u"about:blank"_s);
    console::print(u"[SUCCESS] Browser started successfully using "_s +
                   (local_driver.isEmpty() ? u"the ChromeDriver on the search path."_s : u"local chromedriver.exe."_s));
    return session;
}

Result start_session(steady_clock::time_point deadline) {
    const QString profile = AppPaths::CHROME_PROFILE();
    const QString driver = local_driver::find();
    try {
        QDir().mkpath(profile);
        const auto session = std::make_shared<BrowserSession>(start_chrome(driver, deadline));
        session->took_focus =
            session->driver().execute_idempotent_script(u"return document.hasFocus();"_s) == Json(true);
        return session;
    } catch (const std::exception& error) {
        console::print(u"[CRITICAL] Failed to create new browser instance. Error: "_s +
                       QString::fromUtf8(error.what()));
        return explain_browser_failure(error, profile, driver);
    }
}

Result reuse_or_start(const std::shared_ptr<BrowserSession>& current) {
    const auto deadline = steady_clock::now() + OBTAIN_TIMEOUT;
    if (current && !current->is_closing()) {
        if (is_alive(*current)) {
            console::print(u"[DEBUG] Reusing existing browser instance."_s);
            return current;
        }
        console::print(u"[DEBUG] Existing browser was closed or crashed. Creating a new instance..."_s);
        current->close();
    }
    // A zero limit just polls, so the message appears only if the old browser is still closing.
    // The wait matters because the new Chrome uses the same profile folder. It also covers a
    // browser that was already closing on entry and therefore skipped the block above.
    if (current && !current->wait_until_closed(milliseconds::zero())) {
        console::print(
            u"[DEBUG] Waiting for previous browser shutdown to complete before creating a new instance..."_s);
        if (!current->wait_until_closed(CLOSE_TIMEOUT))
            console::print(
                u"[WARNING] Browser shutdown still in progress after 10 seconds. Continuing with new instance."_s);
    }
    return start_session(deadline);
}

}  // namespace

// State that start threads share with the Browser object. The mutex guards every field and is not
// held while a session is started or closed or while a listener runs, because those may take long
// or lock it again.
struct Browser::Shared {
    std::mutex mutex;
    std::condition_variable start_ended;
    int pending_starts = 0;
    std::vector<std::function<void()>> start_listeners;
    std::shared_ptr<BrowserSession> session;
    // Weak pointers let a reason lapse by itself when the object returned by make_unavailable() is
    // released; no call is needed to withdraw it.
    std::vector<std::weak_ptr<const QString>> unavailable_reasons;

    std::shared_ptr<BrowserSession> current() {
        const std::lock_guard lock(mutex);
        return session;
    }

    void begin_start() {
        const std::lock_guard lock(mutex);
        ++pending_starts;
    }

    std::optional<BrowserFailure> failure_if_unavailable() {
        const std::lock_guard lock(mutex);
        for (const auto& held : unavailable_reasons)
            if (const auto reason = held.lock()) return BrowserFailure{u"Browser Not Available"_s, *reason, {}};
        return std::nullopt;
    }

    /// Makes `started` the current browser. Closes it if a reason given to make_unavailable() is still in effect, or if
    /// the program is shutting down.
    Result store_or_close(const std::shared_ptr<BrowserSession>& started) {
        {
            // Storing comes before the check. A reason added earlier is found by the check, and a
            // caller that adds one afterwards can already reach the session through close(). With
            // the reverse order, a reason added in between could be missed by both.
            const std::lock_guard lock(mutex);
            session = started;
        }
        const std::optional<BrowserFailure> failure = failure_if_unavailable();
        if (failure || pools::shutdown_token().stop_requested()) started->close();
        return failure ? Result(*failure) : Result(started);
    }

    Result obtain() {
        if (const std::optional<BrowserFailure> failure = failure_if_unavailable()) return *failure;
        const Result result = reuse_or_start(current());
        const auto* const started = std::get_if<std::shared_ptr<BrowserSession>>(&result);
        return started ? store_or_close(*started) : result;
    }

    void end_start() {
        std::vector<std::function<void()>> listeners;
        {
            const std::lock_guard lock(mutex);
            // With two starts pending, the first one to end lowers the count to 1 and leaves the
            // listeners queued; the second takes them all.
            if (--pending_starts == 0) listeners.swap(start_listeners);
            start_ended.notify_all();
        }
        // Runs without the lock, because close_then() locks the same non-recursive mutex.
        for (const auto& listener : listeners) listener();
    }

    void close_then(std::function<void()> closed) {
        std::unique_lock lock(mutex);
        if (pending_starts > 0) {
            // Capturing `this` works because a pending start's thread holds a shared pointer to
            // this object until end_start() has returned. The listener calls close_then() again,
            // which checks the count anew in case another start has begun.
            start_listeners.emplace_back(
                [this, closed = std::move(closed)]() mutable { close_then(std::move(closed)); });
            return;
        }
        const std::shared_ptr<BrowserSession> last = session;
        lock.unlock();
        if (last)
            last->close(std::move(closed));
        else
            closed();
    }
};

Browser::Browser(QObject* parent) : QObject(parent), shared_(std::make_shared<Shared>()) {}

Browser::~Browser() = default;

void Browser::obtain(QObject* receiver, Ready ready, Failed failed) {
    // Belongs to the thread that calls obtain(), so a call queued on it runs in that thread's
    // event loop, not on the start thread.
    const std::shared_ptr<QObject> messenger = make_shared_qobject<QObject>();
    const auto deliver = [self = QPointer<Browser>(this), alive = QPointer<QObject>(receiver), ready = std::move(ready),
                          failed = std::move(failed)](const Result& result) {
        const auto* const session = std::get_if<std::shared_ptr<BrowserSession>>(&result);
        if (!self && session) (*session)->close();  // the Browser object that would close this session no longer exists
        // exchange() clears the flag, so a reused session doesn't report the same focus change
        // again. The signal is emitted even if the receiver is gone.
        if (self && session && (*session)->took_focus.exchange(false)) emit self->focus_taken();
        if (!alive) return;
        if (session)
            ready(*session);
        else
            failed(std::get<BrowserFailure>(result));
    };
    // Counted before the thread starts, so that a wait_until_closed() or close_then() right after
    // this call already sees the pending start.
    shared_->begin_start();
    // Use a separate thread, because starting the browser may take a minute. That is too long to occupy a pool thread.
    std::thread([messenger, deliver, shared = shared_] {
        run_and_log_exceptions([&] {
            const Result result = shared->obtain();
            QMetaObject::invokeMethod(
                messenger.get(), [deliver, result] { deliver(result); }, Qt::QueuedConnection);
        });
        shared->end_start();
    }).detach();
}

std::shared_ptr<const QString> Browser::make_unavailable(const QString& reason) {
    auto held = std::make_shared<const QString>(reason);
    const std::lock_guard lock(shared_->mutex);
    std::erase_if(shared_->unavailable_reasons, [](const auto& earlier) { return earlier.expired(); });
    shared_->unavailable_reasons.push_back(held);
    return held;
}

void Browser::close(const QString& reason) {
    const QString suffix = reason.isEmpty() ? QString() : u" (%1)"_s.arg(reason);
    const std::shared_ptr<BrowserSession> session = shared_->current();
    if (!session || session->wait_until_closed(milliseconds::zero()))
        console::print(u"[DEBUG] _force_close_active_browser skipped%1: no driver found."_s.arg(suffix));
    else if (session->is_closing())
        console::print(u"[DEBUG] Browser shutdown already in progress; skipping extra close request."_s);
    else
        session->close({}, suffix);
}

void Browser::close_then(std::function<void()> closed) { shared_->close_then(std::move(closed)); }

bool Browser::is_open() const {
    const std::shared_ptr<BrowserSession> session = shared_->current();
    return session && !session->is_closing();
}

bool Browser::wait_until_closed(std::chrono::milliseconds limit) const {
    // Both waits share one deadline. With a limit of 10 seconds, 4 spent waiting for a start leave
    // 6 for the closing.
    const auto deadline = steady_clock::now() + limit;
    std::unique_lock lock(shared_->mutex);
    if (!shared_->start_ended.wait_until(lock, deadline, [this] { return shared_->pending_starts == 0; })) return false;
    // Read only after the starts have ended, because a start stores its session before it lowers
    // the count.
    const std::shared_ptr<BrowserSession> session = shared_->session;
    lock.unlock();
    // Can be negative once the deadline has passed; the limit is then raised to zero, which merely
    // polls.
    const auto left = duration_cast<milliseconds>(deadline - steady_clock::now());
    return !session || session->wait_until_closed(std::max(left, milliseconds::zero()));
}
