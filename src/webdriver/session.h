#pragma once

#include "foundation/http_client.h"
#include "webdriver/driver_process.h"
#include "webdriver/element.h"
#include "webdriver/locator.h"

#include <QStringList>

#include <chrono>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <stop_token>
#include <utility>

namespace webdriver {

struct Options {
    QString driver_path = QStringLiteral("chromedriver");
    QString profile;               ///< the folder of Chrome's data; empty: a new one that goes with the browser
    QStringList arguments;         ///< for Chrome
    QStringList exclude_switches;  ///< Chrome's own switches to leave out
    QString binary;                ///< Chrome itself; empty: the driver finds it
    QString debugger_address;      ///< of a running Chrome, to be used in place of a new one
};

/// An element or any other value for a script.
class Argument {
public:
    Argument(const Element& element) : value_(element.to_json()) {}
    Argument(const QString& text) : value_(json::from_text(text)) {}
    Argument(Json value) : value_(std::move(value)) {}
    const Json& json() const { return value_; }

private:
    Json value_;
};

/// One browser, driven by one driver process. Commands are sent one at a time; each has a deadline, and a stop
/// request ends the one under way. Every failure throws WebDriverError.
class Session {
public:
    /// Starts the driver and the browser. A start that is given up or fails leaves no process behind.
    explicit Session(const Options& options, const std::stop_token& stop = {},
                     std::chrono::milliseconds limit = std::chrono::seconds(60));
    ~Session();
    Session(const Session&) = delete;
    Session& operator=(const Session&) = delete;

    void open(const QString& address);
    QString current_url();
    Element find_element(const Locator& locator);          ///< throws "no such element"
    QList<Element> find_elements(const Locator& locator);  ///< empty when none match
    Json execute_script(const QString& script, const QList<Argument>& arguments = {});
    /// The same for a script that may run twice, because it only reads or always sets the same: a message box or a new
    /// page that opens beside a command swallows its answer.
    Json read_with_script(const QString& script, const QList<Argument>& arguments = {});
    QStringList window_handles();
    void switch_to_window(const QString& handle);
    /// Has a script run in each page that the current tab opens from now on, before the page's own ones. Its frames get
    /// it, too. Asked for again, it is there once.
    void add_early_script(const QString& script);
    void set_page_load_timeout(std::chrono::milliseconds limit);

    /// Another session in the same browser, to look something up meanwhile: in a new tab behind the one that is shown.
    /// It takes neither the screen nor the keyboard. Its tab closes with it; it must not outlive this session.
    std::unique_ptr<Session> open_tab_behind();

    void set_stop_token(std::stop_token stop);  ///< for all commands from now on
    void set_request_deadline(std::chrono::milliseconds deadline);

    /// Ends the browser and the driver: politely if they listen, and within five seconds whatever they do. May run
    /// beside a command of another thread, which then fails. Acts once; whoever calls meanwhile waits for the same end.
    void quit();

    /// Sends a command below the session's own address; for what the functions above don't offer.
    Json command(const QByteArray& method, const QString& path, const Json& body = {});
    /// The same for a command that changes nothing: it is repeated when a message box or a new page swallowed its
    /// answer.
    Json read(const QByteArray& method, const QString& path, const Json& body = {});
    qint64 browser_pid() const { return browser_pid_; }
    const QString& address() const { return address_; }  ///< at the driver, for other clients of the same session

private:
    using TimePoint = std::chrono::steady_clock::time_point;

    Session(const Options& options, const std::stop_token& stop, TimePoint deadline);
    explicit Session(QString debugger_address) : debugger_address_(std::move(debugger_address)) {}
    void debug(const char* name, const Json& parameters);
    bool is_message_box_open();
    void start_browser(const Options& options, const std::stop_token& stop, TimePoint deadline);
    void close_tabs() const;
    void ask_driver_to_quit() const;
    void ask_browser_to_quit() const;
    void wait_for_browser_end(TimePoint deadline) const;

    std::optional<DriverProcess> driver_;  ///< none: another session's
    QStringList tabs_;                     ///< that are this session's own, when it has no driver
    QString address_;
    qint64 browser_pid_ = 0;
    QString debugger_address_;
    std::set<std::pair<QString, QString>> early_scripts_;  ///< with the tab of each

    std::mutex command_mutex_;  ///< one command at a time
    http::Client client_;
    std::mutex settings_mutex_;
    std::stop_token stop_;
    std::chrono::milliseconds deadline_{std::chrono::seconds(120)};
    std::once_flag quit_once_;
};

}  // namespace webdriver
