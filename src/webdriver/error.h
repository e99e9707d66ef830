#pragma once

#include <QByteArray>
#include <QString>

#include <exception>

namespace webdriver {

/// Error of a failed command or an unreachable browser. `code` is a WebDriver error code, such as "no such element", or
/// one that this program defines, for example "connection lost" (the driver can't be reached), "no answer" (the driver
/// didn't respond in time), "cancelled" (by the program), "page unreachable" (network error) or "page left" (the
/// browser was navigating to another page).
class WebDriverError : public std::exception {
public:
    WebDriverError(QString code, const QString& message);

    const QString& code() const { return code_; }
    bool is_session_lost() const;  ///< true if the window, browser or driver is gone, or the driver no longer responds
    /// Returns whether the command failed because the browser was opening another page. If the command was a click, the
    /// click itself may have opened that page.
    bool was_interrupted_by_navigation() const { return code_ == u"page left"; }
    const char* what() const noexcept override { return message_.constData(); }

private:
    QString code_;
    QByteArray message_;
};

/// Error thrown when an awaited condition isn't met in time.
class WaitTimeout : public WebDriverError {
public:
    explicit WaitTimeout(const QString& message);
};

}  // namespace webdriver
