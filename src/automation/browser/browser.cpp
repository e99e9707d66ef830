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

constexpr seconds PROBE_LIMIT{10};
constexpr seconds CLOSING_LIMIT{10};
constexpr seconds OBTAIN_LIMIT{60};  ///< for probing, closing and starting together

using Answer = std::variant<std::shared_ptr<BrowserSession>, BrowserFailure>;

webdriver::Options chrome_options(const QString& driver) {
    webdriver::Options options;
    options.driver_path = driver;
    options.profile = AppPaths::CHROME_PROFILE();
    options.arguments = {u"--disable-gpu"_s};
    // It turns off the browser's protection for every page.
    if (installed_chrome::needs_no_sandbox()) options.arguments.append(u"--no-sandbox"_s);
    options.arguments.append(u"--log-level=3"_s);
    options.arguments += qEnvironmentVariable("VANTRELLE_CHROME_ARGS").split(u' ', Qt::SkipEmptyParts);
    options.exclude_switches = {u"enable-logging"_s};
    return options;
}

/// Whether the browser still answers. When its current window is gone but others are open, it goes on in the first.
bool is_alive(BrowserSession& session) {
    try {
        webdriver::Session& driver = session.driver();
        driver.set_stop_token(pools::shutdown_token());
        driver.set_request_deadline(PROBE_LIMIT);
        const QStringList windows = driver.window_handles();
        if (windows.isEmpty()) return false;
        try {
            driver.current_url();
        } catch (const webdriver::WebDriverError& error) {
            // A page that ran out of memory never answers again, whatever it is told to open.
            if (error.code() == u"tab crashed") return false;
            if (error.code() == u"no such window") driver.switch_to_window(windows.first());
        }
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

/// Throws WebDriverError when there is none. Always a full path: for a mere name, Windows looks into the current
/// folder.
QString driver_on_search_path() {
    console::print(u"[WARNING] Local chromedriver.exe not found!"_s);
    console::print(u"[INFO] Looking for a ChromeDriver on the search path."_s);
    const QString driver = local_driver::find_on_search_path();
    if (driver.isEmpty())
        throw webdriver::WebDriverError(u"driver not found"_s, u"There is no ChromeDriver on the search path."_s);
    return driver;
}

std::unique_ptr<webdriver::Session> start_chrome(const QString& local_driver, steady_clock::time_point deadline) {
    const QString driver = local_driver.isEmpty() ? driver_on_search_path() : local_driver;
    if (!local_driver.isEmpty()) console::print(u"[INFO] Using local ChromeDriver at: "_s + driver);
    auto session = std::make_unique<webdriver::Session>(chrome_options(driver), pools::shutdown_token(),
                                                        http::time_left(deadline));
    // The first page that it opens takes the keyboard. So that comes now, with its window, not while somebody types.
    session->open(u"about:blank"_s);
    console::print(u"[SUCCESS] Browser started successfully using "_s +
                   (local_driver.isEmpty() ? u"the ChromeDriver on the search path."_s : u"local chromedriver.exe."_s));
    return session;
}

Answer start_session(steady_clock::time_point deadline) {
    const QString profile = AppPaths::CHROME_PROFILE();
    const QString driver = local_driver::find();
    try {
        QDir().mkpath(profile);
        const auto session = std::make_shared<BrowserSession>(start_chrome(driver, deadline));
        session->is_in_front = session->driver().read_with_script(u"return document.hasFocus();"_s) == Json(true);
        return session;
    } catch (const std::exception& error) {
        console::print(u"[CRITICAL] Failed to create new browser instance. Error: "_s +
                       QString::fromUtf8(error.what()));
        return explain_browser_failure(error, profile, driver);
    }
}

Answer reuse_or_start(const std::shared_ptr<BrowserSession>& present) {
    const auto deadline = steady_clock::now() + OBTAIN_LIMIT;
    if (present && !present->is_closing()) {
        if (is_alive(*present)) {
            console::print(u"[DEBUG] Reusing existing browser instance."_s);
            return present;
        }
        console::print(u"[DEBUG] Existing browser was closed or crashed. Creating a new instance..."_s);
        present->close();
    }
    if (present && !present->wait_closed(milliseconds::zero())) {
        console::print(
            u"[DEBUG] Waiting for previous browser shutdown to complete before creating a new instance..."_s);
        if (!present->wait_closed(CLOSING_LIMIT))
            console::print(
                u"[WARNING] Browser shutdown still in progress after 10 seconds. Continuing with new instance."_s);
    }
    return start_session(deadline);
}

}  // namespace

struct Browser::Shared {
    std::mutex mutex;
    std::condition_variable start_ended;
    int starts = 0;  ///< under way
    std::vector<std::function<void()>> start_listeners;
    std::shared_ptr<BrowserSession> session;
    std::vector<std::weak_ptr<const QString>> refusals;

    std::shared_ptr<BrowserSession> present() {
        const std::lock_guard lock(mutex);
        return session;
    }

    void begin_start() {
        const std::lock_guard lock(mutex);
        ++starts;
    }

    std::optional<BrowserFailure> refusal() {
        const std::lock_guard lock(mutex);
        for (const auto& held : refusals)
            if (const auto reason = held.lock()) return BrowserFailure{u"Browser Not Available"_s, *reason, {}};
        return std::nullopt;
    }

    /// Nobody hears of a browser that was started while the program ends, and nobody may have one that was started
    /// while starts are refused, so both close here.
    Answer keep(const std::shared_ptr<BrowserSession>& started) {
        {
            const std::lock_guard lock(mutex);
            session = started;
        }
        const std::optional<BrowserFailure> refused = refusal();
        if (refused || pools::shutdown_token().stop_requested()) started->close();
        return refused ? Answer(*refused) : Answer(started);
    }

    Answer obtain() {
        if (const std::optional<BrowserFailure> refused = refusal()) return *refused;
        const Answer answer = reuse_or_start(present());
        const auto* const started = std::get_if<std::shared_ptr<BrowserSession>>(&answer);
        return started ? keep(*started) : answer;
    }

    void end_start() {
        std::vector<std::function<void()>> listeners;
        {
            const std::lock_guard lock(mutex);
            if (--starts == 0) listeners.swap(start_listeners);
            start_ended.notify_all();
        }
        for (const auto& listener : listeners) listener();
    }

    void close_then(std::function<void()> closed) {
        std::unique_lock lock(mutex);
        if (starts > 0) {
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
    const std::shared_ptr<QObject> messenger = make_signals<QObject>();
    const auto deliver = [self = QPointer<Browser>(this), alive = QPointer<QObject>(receiver), ready = std::move(ready),
                          failed = std::move(failed)](const Answer& answer) {
        const auto* const session = std::get_if<std::shared_ptr<BrowserSession>>(&answer);
        if (!self && session) (*session)->close();  // nobody is left to close it
        if (self && session && (*session)->is_in_front.exchange(false)) emit self->came_to_front();
        if (!alive) return;
        if (session)
            ready(*session);
        else
            failed(std::get<BrowserFailure>(answer));
    };
    shared_->begin_start();
    // A thread of its own: a start may take a minute, and no pool may wait for it.
    std::thread([messenger, deliver, shared = shared_] {
        log_failures([&] {
            const Answer answer = shared->obtain();
            QMetaObject::invokeMethod(
                messenger.get(), [deliver, answer] { deliver(answer); }, Qt::QueuedConnection);
        });
        shared->end_start();
    }).detach();
}

std::shared_ptr<const QString> Browser::refuse_starts(const QString& reason) {
    auto held = std::make_shared<const QString>(reason);
    const std::lock_guard lock(shared_->mutex);
    std::erase_if(shared_->refusals, [](const auto& earlier) { return earlier.expired(); });
    shared_->refusals.push_back(held);
    return held;
}

void Browser::close(const QString& reason) {
    const QString suffix = reason.isEmpty() ? QString() : u" (%1)"_s.arg(reason);
    const std::shared_ptr<BrowserSession> session = shared_->present();
    if (!session || session->wait_closed(milliseconds::zero()))
        console::print(u"[DEBUG] _force_close_active_browser skipped%1: no driver found."_s.arg(suffix));
    else if (session->is_closing())
        console::print(u"[DEBUG] Browser shutdown already in progress; skipping extra close request."_s);
    else
        session->close({}, suffix);
}

void Browser::close_then(std::function<void()> closed) { shared_->close_then(std::move(closed)); }

bool Browser::is_open() const {
    const std::shared_ptr<BrowserSession> session = shared_->present();
    return session && !session->is_closing();
}

bool Browser::wait_closed(std::chrono::milliseconds limit) const {
    const auto deadline = steady_clock::now() + limit;
    std::unique_lock lock(shared_->mutex);
    if (!shared_->start_ended.wait_until(lock, deadline, [this] { return shared_->starts == 0; })) return false;
    const std::shared_ptr<BrowserSession> session = shared_->session;
    lock.unlock();
    const auto left = duration_cast<milliseconds>(deadline - steady_clock::now());
    return !session || session->wait_closed(std::max(left, milliseconds::zero()));
}
