#pragma once

#include <QByteArray>
#include <QList>
#include <QPair>
#include <QString>

#include <chrono>
#include <exception>
#include <memory>
#include <stop_token>

/// Blocking HTTP client for background threads, never for the GUI thread. Uses the proxy set in the environment, except
/// for requests to localhost.
namespace http {

struct Request {
    QByteArray method = "GET";
    QString url = {};
    QList<QPair<QByteArray, QByteArray>> headers = {};
    QByteArray body = {};
    std::chrono::milliseconds timeout{0};       ///< limit for the whole request; 0 means no limit
    std::chrono::milliseconds idle_timeout{0};  ///< longest time without body data sent or received; 0 means no limit
    /// Longest time from the last byte of the body sent (or the start if none) to the response's end; 0 means no limit.
    std::chrono::milliseconds response_timeout{0};
    qsizetype max_response_size = 0;  ///< in bytes; 0 means no limit
    int max_redirects = 0;            ///< maximum number of redirects; an HTTPS request can't be redirected to HTTP
};

/// Returns the time left until `end`, for use as a timeout: at least 1 ms, because 0 means no limit.
std::chrono::milliseconds time_left(std::chrono::steady_clock::time_point end);

struct Response {
    int status = 0;
    QByteArray body;
};

enum class Failure { InvalidUrl, Unreachable, ConnectionLost, TimedOut, ResponseTooLarge, Untrusted, Cancelled, Other };

/// Failure to get a response. The message never contains the address, headers or body, because they may hold secrets.
class Error : public std::exception {
public:
    Error(Failure failure, QString message);
    Failure failure() const { return failure_; }
    const QString& message() const { return message_; }
    const char* what() const noexcept override { return utf8_.constData(); }

private:
    Failure failure_;
    QString message_;
    QByteArray utf8_;
};

/// Client that reuses its connection for further requests. Not thread-safe.
class Client {
public:
    Client();
    ~Client();
    Client(const Client&) = delete;
    Client& operator=(const Client&) = delete;

    /// Sends the request and returns the response, whatever its status. Throws Error if no complete response arrives. A
    /// stop request from any thread cancels the request immediately.
    Response send(const Request& request, const std::stop_token& stop = {});

private:
    struct Handle;
    std::unique_ptr<Handle> handle_;
};

}  // namespace http
