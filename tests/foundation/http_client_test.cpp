#include "foundation/http_client.h"
#include "practice/practice_site.h"
#include "support/local_server.h"

#include <gtest/gtest.h>

#include <QElapsedTimer>
#include <QLibrary>

#include <atomic>
#include <optional>
#include <thread>

using namespace Qt::StringLiterals;
using http::Failure;
using std::chrono::milliseconds;
using std::chrono::seconds;

namespace {

http::Request get(const QString& url) {
    http::Request request;
    request.url = url;
    return request;
}

std::optional<Failure> failure_of(const http::Request& request, std::stop_token stop = {}) {
    try {
        http::Client().send(request, std::move(stop));
    } catch (const http::Error& error) {
        return error.failure();
    }
    return std::nullopt;
}

/// Returns a handler that sends a response of 25 bytes one at a time. Before each byte, it calls `may_continue` with
/// the number of bytes sent so far, and drops the connection if that returns false.
httplib::Server::Handler send_in_pieces(std::function<bool(std::size_t)> may_continue) {
    return [may_continue](const httplib::Request&, httplib::Response& response) {
        response.set_chunked_content_provider("text/plain",
                                              [may_continue](std::size_t offset, httplib::DataSink& sink) {
                                                  if (!may_continue(offset)) return false;
                                                  if (offset < 25) return sink.write("x", 1);
                                                  sink.done();
                                                  return true;
                                              });
    };
}

}  // namespace

TEST(HttpClient, SendsLargeRequestsAndReusesConnection) {
    LocalServer server;
    QList<int> connections;
    server.site.Post("/echo", [&](const httplib::Request& request, httplib::Response& response) {
        connections.append(request.remote_port);
        response.status = 201;
        response.set_content(request.get_header_value("X-Word") + request.body, "application/octet-stream");
    });
    server.start();

    http::Request request = get(server.url(u"/echo"_s));
    request.method = "POST";
    request.headers = {{"Content-Type", "application/octet-stream"}, {"X-Word", "ö"}};
    request.body = QByteArray(3'000'000, 'a') + QByteArray("\0b", 2);
    http::Client client;
    for (int i = 0; i < 2; ++i) {
        const http::Response response = client.send(request);
        EXPECT_EQ(response.status, 201);
        EXPECT_TRUE(response.body == "ö" + request.body) << response.body.size();
    }
    ASSERT_EQ(connections.size(), 2);
    EXPECT_EQ(connections[0], connections[1]);
}

TEST(HttpClient, ReturnsResponsesWithAnyStatus) {
    LocalServer server;
    server.site.Get("/moved",
                    [](const httplib::Request&, httplib::Response& response) { response.set_redirect("/elsewhere"); });
    server.site.Get("/elsewhere", [](const httplib::Request&, httplib::Response& response) {
        response.set_content("found", "text/plain");
    });
    server.site.Get("/refused", [](const httplib::Request&, httplib::Response& response) {
        response.status = 403;
        response.set_content("why", "text/plain");
    });
    server.start();

    http::Client client;
    EXPECT_EQ(client.send(get(server.url(u"/moved"_s))).status, 302);
    http::Request followed = get(server.url(u"/moved"_s));
    followed.max_redirects = 1;
    EXPECT_EQ(client.send(followed).body, "found");
    const http::Response refused = client.send(get(server.url(u"/refused"_s)));
    EXPECT_EQ(refused.status, 403);
    EXPECT_EQ(refused.body, "why");
}

TEST(HttpClient, DistinguishesFailuresWithoutRevealingSecrets) {
    LocalServer server;
    server.site.Post("/cut", send_in_pieces([](std::size_t offset) { return offset < 3; }));
    server.site.Post("/silent", [&](const httplib::Request&, httplib::Response&) { server.hold(); });
    server.start();
    const QString port = QString::number(server.port());

    const QList<std::pair<QString, Failure>> cases{
        {server.url(u"/cut"_s), Failure::ConnectionLost},           {server.url(u"/silent"_s), Failure::TimedOut},
        {u"https://127.0.0.1:%1/"_s.arg(port), Failure::Untrusted}, {u"http://127.0.0.1:1/"_s, Failure::Unreachable},
        {u"file:///etc/hostname"_s, Failure::InvalidUrl},           {u"no address"_s, Failure::InvalidUrl},
    };
    for (const auto& [url, failure] : cases) {
        http::Request request = get(url + u"?key=secret"_s);
        request.method = "POST";
        request.headers = {{"Authorization", "secret"}};
        request.body = "secret";
        request.timeout = seconds(url.contains(u"silent"_s) ? 1 : 60);
        try {
            http::Client().send(request);
            ADD_FAILURE() << qPrintable(url);
        } catch (const http::Error& error) {
            EXPECT_EQ(error.failure(), failure) << qPrintable(url) << " " << error.what();
            EXPECT_FALSE(error.message().contains(u"secret"_s) || error.message().contains(port)) << error.what();
        }
    }
}

TEST(HttpClient, RejectsUntrustedCertificate) {
    if (QLibrary(u"ntdll"_s).resolve("wine_get_version")) GTEST_SKIP() << "Wine trusts every certificate";
    const PracticeSite site;
    EXPECT_EQ(failure_of(get(site.address(u"/"_s))), Failure::Untrusted);
}

TEST(HttpClient, IdleTimeoutAllowsSlowResponse) {
    LocalServer server;
    const auto continue_slowly = [](std::size_t) {
        std::this_thread::sleep_for(milliseconds(100));
        return true;
    };
    server.site.Get("/slow", send_in_pieces(continue_slowly));
    server.site.Get("/stuck", send_in_pieces([&](std::size_t offset) {
                        if (offset == 3) server.hold();
                        return true;
                    }));
    server.start();

    http::Request request = get(server.url(u"/slow"_s));
    request.idle_timeout = seconds(2);  // shorter than the whole response, but longer than the pauses in it
    const auto arrives = [&] { return !failure_of(request); };
    EXPECT_TRUE(arrives() || arrives() || arrives()) << "three attempts, because a busy machine can cause a timeout";
    request.timeout = seconds(1);
    EXPECT_EQ(failure_of(request), Failure::TimedOut);
    request = get(server.url(u"/stuck"_s));
    request.idle_timeout = milliseconds(200);
    EXPECT_EQ(failure_of(request), Failure::TimedOut);
}

TEST(HttpClient, AbortsEndlessResponse) {
    LocalServer server;
    const auto send_endlessly = [](std::size_t size, milliseconds pause) {
        return [size, pause](const httplib::Request&, httplib::Response& response) {
            response.set_chunked_content_provider("text/plain", [=](std::size_t, httplib::DataSink& sink) {
                std::this_thread::sleep_for(pause);
                return sink.write(std::string(size, 'x').data(), size);
            });
        };
    };
    server.site.Post("/drops", send_endlessly(1, milliseconds(50)));
    server.site.Post("/flood", send_endlessly(100'000, milliseconds(0)));
    server.start();

    http::Request request = get(server.url(u"/drops"_s));
    request.method = "POST";
    request.body = "question";
    request.idle_timeout = seconds(60);
    request.response_timeout = seconds(1);
    EXPECT_EQ(failure_of(request), Failure::TimedOut);
    request.url = server.url(u"/flood"_s);
    request.response_timeout = seconds(60);
    request.max_response_size = 1'000'000;
    EXPECT_EQ(failure_of(request), Failure::ResponseTooLarge);
}

TEST(HttpClient, AnotherThreadCanCancelRequest) {
    LocalServer server;
    std::atomic_bool arrived = false;
    server.site.Get("/", [&](const httplib::Request&, httplib::Response&) {
        arrived = true;
        server.hold();
    });
    server.start();

    std::stop_source stop;
    QElapsedTimer since_stop;
    std::thread canceller([&] {
        while (!arrived) std::this_thread::yield();
        since_stop.start();
        stop.request_stop();
    });
    EXPECT_EQ(failure_of(get(server.url(u"/"_s)), stop.get_token()), Failure::Cancelled);
    canceller.join();
    EXPECT_LT(since_stop.elapsed(), 20'000);  // without curl_multi_wakeup(), this would take a minute
    EXPECT_EQ(failure_of(get(server.url(u"/"_s)), stop.get_token()), Failure::Cancelled);
}
