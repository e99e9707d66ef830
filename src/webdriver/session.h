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
    QString profile;               ///< Chrome's user data folder; if empty, a temporary one
    QStringList arguments;         ///< command-line arguments for Chrome
    QStringList exclude_switches;  ///< default switches that ChromeDriver must not pass to Chrome
    QString binary;                ///< path of Chrome; if empty, ChromeDriver finds it
    QString debugger_address;      ///< address of a running Chrome to attach to, instead of starting one
};

/// Argument of a script: an element, a text or any other JSON value.
class Argument {
public:
    Argument(const Element& element) : value_(element.to_json()) {}
    Argument(const QString& text) : value_(json::from_text(text)) {}
    Argument(Json value) : value_(std::move(value)) {}
    const Json& json() const { return value_; }

private:
    Json value_;
};

/// A browser controlled through a driver process. Commands are sent one at a time. Each has a timeout, and a stop
/// request cancels the current one. A failed command throws WebDriverError.
class Session {
public:
    /// Starts the driver and the browser. A start that fails or is cancelled leaves no processes behind.
    explicit Session(const Options& options, const std::stop_token& stop = {},
                     std::chrono::milliseconds limit = std::chrono::seconds(60));
    ~Session();
    Session(const Session&) = delete;
    Session& operator=(const Session&) = delete;

    void open(const QString& address);
    QString current_url();
    Element find_element(const Locator& locator);          ///< throws "no such element" if none matches
    QList<Element> find_elements(const Locator& locator);  ///< empty if none matches
    Json execute_script(const QString& script, const QList<Argument>& arguments = {});
    /// Runs a script that can safely run twice, because it only reads data or always sets the same values. If an alert
    /// or a navigation interrupts the script, its result is lost, so it runs again.
    Json execute_idempotent_script(const QString& script, const QList<Argument>& arguments = {});
    QStringList window_handles();
    void switch_to_window(const QString& handle);
    /// Runs a script in each page that the current tab opens from now on, and in its frames of the same site, before
    /// their own scripts. Adding the same script again has no effect.
    void add_preload_script(const QString& script);
    void set_page_load_timeout(std::chrono::milliseconds limit);

    /// Opens a session in a new background tab of the same browser. Only rarely changes the visible tab or the keyboard
    /// focus. The new session must not outlive this one. When the new session ends, only its tab closes.
    std::unique_ptr<Session> open_background_tab();

    void set_stop_token(std::stop_token stop);  ///< lets `stop` cancel later commands
    void set_request_timeout(std::chrono::milliseconds timeout);

    /// Asks the browser to exit and gives it a few seconds for that, then kills the driver with all its processes. In a
    /// background tab, closes only that tab. May be called while another thread runs a command, which may then fail.
    /// Only the first call has an effect; concurrent calls wait for it to finish.
    void quit();

    /// Sends a WebDriver command. `path` is relative to the session's URL.
    Json command(const QByteArray& method, const QString& path, const Json& body = {});
    /// Sends a command that is safe to repeat, and repeats it if an alert or a navigation has interrupted it.
    Json command_with_retry(const QByteArray& method, const QString& path, const Json& body = {});
    qint64 browser_pid() const { return browser_pid_; }
    /// Returns the URL at which the driver accepts commands for this session, even from other HTTP clients.
    const QString& address() const { return address_; }

private:
    using TimePoint = std::chrono::steady_clock::time_point;

    Session(const Options& options, const std::stop_token& stop, TimePoint deadline);
    explicit Session(QString debugger_address) : debugger_address_(std::move(debugger_address)) {}
    void send_devtools_command(const char* name, const Json& parameters);
    bool is_alert_open();
    void start_browser(const Options& options, const std::stop_token& stop, TimePoint deadline);
    void close_tabs() const;
    void ask_driver_to_quit() const;
    void ask_browser_to_quit() const;
    void wait_for_browser_end(TimePoint deadline) const;

    std::optional<DriverProcess> driver_;  ///< std::nullopt if another session owns the driver
    QStringList tabs_;                     ///< tabs that quit() closes; empty if the session has its own driver
    QString address_;
    qint64 browser_pid_ = 0;
    QString debugger_address_;
    std::set<std::pair<QString, QString>> preload_scripts_;  ///< pairs of a tab's handle and a script added to that tab

    std::mutex command_mutex_;
    http::Client client_;
    std::mutex settings_mutex_;
    std::stop_token stop_;
    std::chrono::milliseconds request_timeout_{std::chrono::seconds(120)};
    std::once_flag quit_once_;
};

}  // namespace webdriver
