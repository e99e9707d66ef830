#include "webdriver/session.h"

#include "webdriver/error.h"
#include "webdriver/wire.h"

using namespace Qt::StringLiterals;
using std::chrono::milliseconds;
using std::chrono::seconds;

namespace webdriver {

namespace {

constexpr seconds QUIT_REQUEST_LIMIT{2};
constexpr seconds POLITE_END_LIMIT{2};

WebDriverError to_error(const http::Error& error) {
    using http::Failure;
    switch (error.failure()) {
        case Failure::GivenUp:
            return {u"given up"_s, u"The command was given up."_s};
        case Failure::TimedOut:
            return {u"timeout"_s, u"The browser did not answer in time."_s};
        case Failure::Unreachable:
        case Failure::ConnectionLost:
            return {u"connection lost"_s, u"The browser can no longer be reached."_s};
        default:
            return {u"connection failed"_s, error.message()};
    }
}

/// The protocol's message without what only the driver's developers can read.
WebDriverError to_error(const Json& value) {
    const QString message = json::to_text(value.value("message", Json()));
    return {json::to_text(value.value("error", Json("unknown error"))),
            message.section(u"\n  (Session info"_s, 0, 0).trimmed()};
}

Json capabilities(const Options& options) {
    Json chrome{{"args", Json::array()}};
    for (const QString& argument : options.arguments) chrome["args"].push_back(json::from_text(argument));
    for (const QString& name : options.exclude_switches) chrome["excludeSwitches"].push_back(json::from_text(name));
    if (!options.binary.isEmpty()) chrome["binary"] = json::from_text(options.binary);
    return {{"capabilities", {{"alwaysMatch", {{"browserName", "chrome"}, {"goog:chromeOptions", chrome}}}}}};
}

}  // namespace

Session::Session(const Options& options, std::stop_token stop, milliseconds limit)
    : driver_(options.driver_path, stop, limit), address_(u"http://127.0.0.1:%1/session"_s.arg(driver_.port())) {
    start_browser(options, std::move(stop), limit);
}

Session::~Session() { quit(); }

void Session::start_browser(const Options& options, std::stop_token stop, milliseconds limit) {
    http::Request creation;
    creation.method = "POST";
    creation.url = address_;
    creation.body = QByteArray::fromStdString(capabilities(options).dump());
    creation.deadline = limit;
    const Json answer = request(client_, creation, std::move(stop));
    address_ += u'/' + json::to_text(answer.at("sessionId"));
    browser_pid_ = answer.at("capabilities").value("goog:processID", qint64(0));
}

Json Session::request(http::Client& client, const http::Request& request, std::stop_token stop) const {
    http::Request local = request;
    local.headers = {{"Content-Type", "application/json; charset=utf-8"}};
    http::Response response;
    try {
        response = client.send(local, std::move(stop));
    } catch (const http::Error& error) {
        throw to_error(error);
    }
    Json answer = Json::parse(response.body.cbegin(), response.body.cend(), nullptr, false);
    if (!answer.is_object() || !answer.contains("value"))
        throw WebDriverError(u"unknown error"_s, u"The driver's answer cannot be read."_s);
    if (response.status >= 400) throw to_error(answer["value"]);
    return std::move(answer["value"]);
}

Json Session::command(const QByteArray& method, const QString& path, const Json& body) {
    http::Request request;
    request.method = method;
    request.url = address_ + path;
    if (method == "POST") request.body = QByteArray::fromStdString(body.is_null() ? "{}" : body.dump());
    std::stop_token stop;
    {
        const std::lock_guard lock(settings_mutex_);
        request.deadline = deadline_;
        stop = stop_;
    }
    const std::lock_guard lock(command_mutex_);
    return this->request(client_, request, std::move(stop));
}

void Session::open(const QString& address) { command("POST", u"/url"_s, {{"url", json::from_text(address)}}); }

QString Session::current_url() { return json::to_text(command("GET", u"/url"_s)); }

Element Session::find_element(const Locator& locator) {
    return wire::to_element(*this, command("POST", u"/element"_s, wire::to_json(locator)));
}

QList<Element> Session::find_elements(const Locator& locator) {
    return wire::to_elements(*this, command("POST", u"/elements"_s, wire::to_json(locator)));
}

Json Session::execute_script(const QString& script, const QList<Argument>& arguments) {
    Json values = Json::array();
    for (const Argument& argument : arguments) values.push_back(argument.json());
    return command("POST", u"/execute/sync"_s, {{"script", json::from_text(script)}, {"args", values}});
}

QStringList Session::window_handles() {
    QStringList handles;
    for (const Json& handle : command("GET", u"/window/handles"_s)) handles.append(json::to_text(handle));
    return handles;
}

void Session::switch_to_window(const QString& handle) {
    command("POST", u"/window"_s, {{"handle", json::from_text(handle)}});
}

void Session::set_page_load_timeout(milliseconds limit) {
    command("POST", u"/timeouts"_s, {{"pageLoad", limit.count()}});
}

void Session::set_stop_token(std::stop_token stop) {
    const std::lock_guard lock(settings_mutex_);
    stop_ = std::move(stop);
}

void Session::set_request_deadline(milliseconds deadline) {
    const std::lock_guard lock(settings_mutex_);
    deadline_ = deadline;
}

void Session::quit() {
    std::call_once(quit_once_, [this] {
        try {
            // A connection of its own: the other one may be waiting for a page to load.
            http::Client client;
            http::Request end;
            end.method = "DELETE";
            end.url = address_;
            end.deadline = QUIT_REQUEST_LIMIT;
            request(client, end, {});
        } catch (const std::exception&) {
            // Then the processes are ended below.
        }
        driver_.end(POLITE_END_LIMIT, browser_pid_);
    });
}

}  // namespace webdriver
