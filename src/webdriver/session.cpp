#include "webdriver/session.h"

#include "webdriver/debugger.h"
#include "webdriver/error.h"
#include "webdriver/profile.h"
#include "webdriver/wire.h"

#include <QDir>

#include <thread>

using namespace Qt::StringLiterals;
using std::chrono::milliseconds;
using std::chrono::seconds;
using std::chrono::steady_clock;

namespace webdriver {

namespace {

constexpr seconds QUIT_REQUEST_TIMEOUT{2};
constexpr seconds TAB_START_TIMEOUT{10};
constexpr qsizetype MAX_TABS = 30;
constexpr seconds GRACEFUL_EXIT_TIMEOUT{2};
constexpr seconds FORCED_EXIT_TIMEOUT{1};
constexpr milliseconds POLL_INTERVAL{5};

WebDriverError to_error(const http::Error& error) {
    using http::Failure;
    switch (error.failure()) {
        case Failure::Cancelled:
            return {u"cancelled"_s, u"The command was cancelled."_s};
        case Failure::TimedOut:
            return {u"no answer"_s, u"The browser did not respond in time."_s};
        case Failure::Unreachable:
        case Failure::ConnectionLost:
            return {u"connection lost"_s, u"The browser can no longer be reached."_s};
        default:
            return {u"connection failed"_s, error.message()};
    }
}

/// Converts the error in a driver's response. Omits the browser's version and all that follows it in the message.
WebDriverError to_error(const Json& value) {
    const QString message =
        json::to_text(value.value("message", Json())).section(u"\n  (Session info"_s, 0, 0).trimmed();
    // For a page that can't be loaded, Chrome reports only an error name, such as net::ERR_NAME_NOT_RESOLVED.
    if (const qsizetype reason = message.indexOf(u"net::ERR_"_s); reason >= 0)
        return {u"page unreachable"_s,
                u"The page cannot be reached. Check the internet connection. (%1)"_s.arg(message.mid(reason))};
    const QString code = json::to_text(value.value("error", Json("unknown error")));
    if (code == u"unknown error" && message.contains(u"aborted by navigation"_s, Qt::CaseInsensitive))
        return {u"page left"_s, message};
    return {code, message};
}

Json capabilities(const Options& options) {
    Json chrome{{"args", Json::array()}};
    if (!options.debugger_address.isEmpty()) chrome = {{"debuggerAddress", json::from_text(options.debugger_address)}};
    if (!options.profile.isEmpty())
        chrome["args"].push_back(json::from_text(u"user-data-dir="_s + QDir::toNativeSeparators(options.profile)));
    for (const QString& argument : options.arguments) chrome["args"].push_back(json::from_text(argument));
    for (const QString& name : options.exclude_switches) chrome["excludeSwitches"].push_back(json::from_text(name));
    if (!options.binary.isEmpty()) chrome["binary"] = json::from_text(options.binary);
    // An open alert blocks the page and makes the next command fail. With "dismiss", that command closes the alert and
    // continues.
    const Json always_match{
        {"browserName", "chrome"}, {"unhandledPromptBehavior", "dismiss"}, {"goog:chromeOptions", chrome}};
    return {{"capabilities", {{"alwaysMatch", always_match}}}};
}

/// Sends a request to the driver and returns the response's value.
Json send_to_driver(http::Client& client, http::Request request, const std::stop_token& stop = {}) {
    request.headers = {{"Content-Type", "application/json; charset=utf-8"}};
    http::Response response;
    try {
        response = client.send(request, stop);
    } catch (const http::Error& error) {
        throw to_error(error);
    }
    Json answer = json::try_parse(response.body);
    if (!answer.is_object() || !answer.contains("value"))
        throw WebDriverError(u"unknown error"_s, u"ChromeDriver returned an invalid response."_s);
    if (response.status >= 400) throw to_error(answer["value"]);
    return std::move(answer["value"]);
}

Json script_body(const QString& script, const QList<Argument>& arguments) {
    Json values = Json::array();
    for (const Argument& argument : arguments) values.push_back(argument.json());
    return {{"script", json::from_text(script)}, {"args", values}};
}

}  // namespace

Session::Session(const Options& options, const std::stop_token& stop, milliseconds limit)
    : Session(options, stop, steady_clock::now() + limit) {}

Session::Session(const Options& options, const std::stop_token& stop, TimePoint deadline)
    : driver_(std::in_place, options.driver_path, stop, deadline),
      address_(u"http://127.0.0.1:%1/session"_s.arg(driver_->port())) {
    start_browser(options, stop, deadline);
}

Session::~Session() { quit(); }

void Session::start_browser(const Options& options, const std::stop_token& stop, TimePoint deadline) {
    if (!options.profile.isEmpty()) profile::repair(options.profile);
    http::Request creation;
    creation.method = "POST";
    creation.url = address_;
    creation.body = QByteArray::fromStdString(capabilities(options).dump());
    creation.timeout = http::time_left(deadline);
    const Json answer = send_to_driver(client_, creation, stop);
    if (!answer.contains("sessionId")) throw to_error(answer);  // old drivers report errors with status 200
    address_ += u'/' + json::to_text(answer.at("sessionId"));
    const Json& browser = answer.at("capabilities");
    browser_pid_ = browser.value("goog:processID", qint64(0));
    debugger_address_ = json::to_text(browser.value("/goog:chromeOptions/debuggerAddress"_json_pointer, Json()));
}

Json Session::command(const QByteArray& method, const QString& path, const Json& body) {
    http::Request request;
    request.method = method;
    request.url = address_ + path;
    if (method == "POST") request.body = QByteArray::fromStdString(body.is_null() ? "{}" : body.dump());
    std::stop_token stop;
    {
        const std::lock_guard lock(settings_mutex_);
        request.timeout = request_timeout_;
        stop = stop_;
    }
    const std::lock_guard lock(command_mutex_);
    return send_to_driver(client_, request, stop);
}

void Session::send_devtools_command(const char* name, const Json& parameters) {
    command("POST", u"/goog/cdp/execute"_s, {{"cmd", name}, {"params", parameters}});
}

Json Session::command_with_retry(const QByteArray& method, const QString& path, const Json& body) {
    constexpr int MAX_RETRIES = 5;
    for (int attempt = 0;; ++attempt) {
        try {
            Json answer = command(method, path, body);
            if (!answer.is_null() || attempt == MAX_RETRIES || !is_alert_open()) return answer;
        } catch (const WebDriverError& error) {
            const bool is_interrupted =
                error.code() == u"unexpected alert open" || error.was_interrupted_by_navigation();
            if (!is_interrupted || attempt == MAX_RETRIES) throw;
        }
    }
}

bool Session::is_alert_open() {
    try {
        command("GET", u"/alert/text"_s);
        return true;
    } catch (const WebDriverError& error) {
        if (error.code() == u"no such alert") return false;
        throw;
    }
}

void Session::open(const QString& address) { command("POST", u"/url"_s, {{"url", json::from_text(address)}}); }

QString Session::current_url() { return json::to_text(command_with_retry("GET", u"/url"_s)); }

Element Session::find_element(const Locator& locator) {
    return wire::to_element(*this, command_with_retry("POST", u"/element"_s, wire::to_json(locator)));
}

QList<Element> Session::find_elements(const Locator& locator) {
    return wire::to_elements(*this, command_with_retry("POST", u"/elements"_s, wire::to_json(locator)));
}

Json Session::execute_script(const QString& script, const QList<Argument>& arguments) {
    return command("POST", u"/execute/sync"_s, script_body(script, arguments));
}

/// Puts the result in an array, so that a script without a result doesn't look as if an alert had interrupted it.
/// Looking for an alert would take another command.
Json Session::execute_idempotent_script(const QString& script, const QList<Argument>& arguments) {
    const QString array_script = u"return (async () => [await (() => {"_s + script + u"\n})()])();"_s;
    Json result = command_with_retry("POST", u"/execute/sync"_s, script_body(array_script, arguments));
    return result.is_null() ? result : std::move(result.at(0));
}

QStringList Session::window_handles() {
    QStringList handles;
    for (const Json& handle : command("GET", u"/window/handles"_s)) handles.append(json::to_text(handle));
    return handles;
}

void Session::switch_to_window(const QString& handle) {
    command("POST", u"/window"_s, {{"handle", json::from_text(handle)}});
}

void Session::add_preload_script(const QString& script) {
    const std::pair key(json::to_text(command_with_retry("GET", u"/window"_s)), script);
    if (preload_scripts_.contains(key)) return;
    send_devtools_command("Page.addScriptToEvaluateOnNewDocument", {{"source", json::from_text(script)}});
    preload_scripts_.insert(key);
}

void Session::set_page_load_timeout(milliseconds limit) {
    command("POST", u"/timeouts"_s, {{"pageLoad", limit.count()}});
}

/// Opens background tabs, at most MAX_TABS, until the new session is attached to one of them. ChromeDriver attaches it
/// to an arbitrary tab. Switching to a new tab is the last resort, since it could steal the keyboard focus.
std::unique_ptr<Session> Session::open_background_tab() {
    std::stop_token stop;
    {
        const std::lock_guard lock(settings_mutex_);
        stop = stop_;
    }
    std::unique_ptr<Session> session(new Session(debugger_address_));
    session->set_stop_token(stop);
    QString tab;
    do {
        if (!tab.isNull()) session->ask_driver_to_quit();  // it is attached to another tab
        session->tabs_.append(json::to_text(command("POST", u"/window/new"_s, {{"type", "tab"}}).at("handle")));
        session->address_ = address_.section(u'/', 0, -2);
        Options running;
        running.debugger_address = debugger_address_;
        session->start_browser(running, stop, steady_clock::now() + TAB_START_TIMEOUT);
        tab = json::to_text(session->command_with_retry("GET", u"/window"_s));
        if (session->tabs_.size() == MAX_TABS && !session->tabs_.contains(tab)) {
            tab = session->tabs_.last();
            session->switch_to_window(tab);
        }
    } while (!session->tabs_.contains(tab));
    session->tabs_.removeAll(tab);
    session->close_tabs();
    session->tabs_ = {tab};
    // Chrome delays the rendering of background pages unless they appear to have the focus.
    session->send_devtools_command("Emulation.setFocusEmulationEnabled", {{"enabled", true}});
    // It still renders them so rarely that an animation, such as that of a dialog, can take seconds. Most pages skip
    // their animations for users who prefer that.
    session->send_devtools_command(
        "Emulation.setEmulatedMedia",
        {{"features", Json::array({{{"name", "prefers-reduced-motion"}, {"value", "reduce"}}})}});
    return session;
}

void Session::set_stop_token(std::stop_token stop) {
    const std::lock_guard lock(settings_mutex_);
    stop_ = std::move(stop);
}

void Session::set_request_timeout(milliseconds timeout) {
    const std::lock_guard lock(settings_mutex_);
    request_timeout_ = timeout;
}

void Session::quit() {
    std::call_once(quit_once_, [this] {
        ask_driver_to_quit();
        if (!driver_) {
            close_tabs();
            return;
        }
        if (ProcessGroup::is_running(browser_pid_)) ask_browser_to_quit();
        driver_->kill_all();
        // The next session can use the profile only after the browser has exited.
        wait_for_browser_end(steady_clock::now() + FORCED_EXIT_TIMEOUT);
    });
}

void Session::close_tabs() const {
    try {
        for (const QString& tab : tabs_)
            debugger::close_page(debugger_address_, tab, steady_clock::now() + QUIT_REQUEST_TIMEOUT);
    } catch (const std::exception&) {
        // Ignore the error: the browser has probably exited, which has closed its tabs, too.
    }
}

void Session::ask_driver_to_quit() const {
    http::Client client;  // not `client_`, which may be blocked by a page that is loading
    http::Request end;
    end.method = "DELETE";
    end.url = address_;
    end.timeout = QUIT_REQUEST_TIMEOUT;
    try {
        send_to_driver(client, end);
    } catch (const std::exception&) {
        // Ignore the error: the driver may have exited already, or may no longer respond.
    }
}

void Session::ask_browser_to_quit() const {
    const TimePoint deadline = steady_clock::now() + GRACEFUL_EXIT_TIMEOUT;
    try {
        debugger::close_pages(debugger_address_, deadline);
    } catch (const std::exception&) {
        // Ignore the error: the browser may already be shutting down. It then accepts no more requests, but may still
        // be saving its data, so wait for it.
    }
    wait_for_browser_end(deadline);
}

void Session::wait_for_browser_end(TimePoint deadline) const {
    while (ProcessGroup::is_running(browser_pid_) && steady_clock::now() < deadline)
        std::this_thread::sleep_for(POLL_INTERVAL);
}

}  // namespace webdriver
