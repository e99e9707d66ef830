#pragma once

#include <QByteArray>
#include <QList>
#include <QPair>
#include <QString>

#include <chrono>
#include <exception>
#include <memory>
#include <stop_token>

/// Blocking HTTP for threads that may wait. The GUI thread never may. A proxy is taken from the environment, but never
/// for addresses on this computer.
namespace http {

struct Request {
    QByteArray method = "GET";
    QString url = {};
    QList<QPair<QByteArray, QByteArray>> headers = {};
    QByteArray body = {};
    std::chrono::milliseconds deadline{0};  ///< for the whole request; 0: none
    std::chrono::milliseconds silence{0};   ///< longest time without a byte sent or received; 0: any
    std::chrono::milliseconds answer_time{
        0};                     ///< longest time from the last byte sent to the end of the answer; 0: any
    qsizetype answer_size = 0;  ///< most bytes of an answer; 0: any number
    int redirections = 0;       ///< most that are followed, and never to a less safe address
};

/// For a request's deadline: what is left until `end`, and never 0, which means none.
std::chrono::milliseconds time_left(std::chrono::steady_clock::time_point end);

struct Response {
    int status = 0;
    QByteArray body;
};

enum class Failure { BadAddress, Unreachable, ConnectionLost, TimedOut, Endless, Untrusted, GivenUp, Other };

/// A request that got no answer. Its text never holds the address, a header or the body: secrets travel in them.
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

/// Keeps its connection from one request to the next. One thread at a time.
class Client {
public:
    Client();
    ~Client();
    Client(const Client&) = delete;
    Client& operator=(const Client&) = delete;

    /// Sends the request and waits for the whole answer, whatever its status: also a redirection that is not
    /// followed is an answer. Throws Error.
    /// A stop request from any thread ends the wait at once with Failure::GivenUp.
    Response send(const Request& request, const std::stop_token& stop = {});

private:
    struct Handle;
    std::unique_ptr<Handle> handle_;
};

}  // namespace http
