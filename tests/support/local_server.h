#pragma once

#include <QString>

#include <httplib.h>

#include <future>
#include <thread>

/// Local web server for a test. Add handlers to `site`, then call start().
class LocalServer {
public:
    httplib::Server site;

    ~LocalServer() {
        end_.set_value();
        if (!thread_.joinable()) return;
        while (!site.is_running()) std::this_thread::yield();  // stop() has no effect until the server is running
        site.stop();
        thread_.join();
    }

    void start() {
        port_ = site.bind_to_any_port("127.0.0.1");
        thread_ = std::thread([this] { site.listen_after_bind(); });
    }

    int port() const { return port_; }
    QString url(const QString& path) const { return QStringLiteral("http://127.0.0.1:%1%2").arg(port_).arg(path); }

    /// Blocks the calling handler until the server is destroyed.
    void hold() const { ended_.wait(); }

private:
    std::promise<void> end_;
    std::shared_future<void> ended_ = end_.get_future().share();
    std::thread thread_;
    int port_ = 0;
};
