#pragma once

#include <QByteArray>
#include <QString>

#include <exception>

namespace webdriver {

/// A command that failed, or a browser that can't be reached. `code` is the protocol's own word, such as
/// "no such element", or one of ours: "connection lost" and "no answer" tell of the driver itself, "given up" of us,
/// "page unreachable" of the network, and "page left" of one page that gave way to the next.
class WebDriverError : public std::exception {
public:
    WebDriverError(QString code, const QString& message);

    const QString& code() const { return code_; }
    bool is_session_lost() const;  ///< the window, the browser or its driver is gone: the page can't be gone on with
    bool is_page_left() const { return code_ == u"page left"; }  ///< a click that fails so may have led to the next one
    const char* what() const noexcept override { return message_.constData(); }

private:
    QString code_;
    QByteArray message_;
};

/// What was waited for did not come in time.
class WaitTimeout : public WebDriverError {
public:
    explicit WaitTimeout(const QString& message);
};

}  // namespace webdriver
