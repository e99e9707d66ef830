#pragma once

#include "support/local_server.h"
#include "webdriver/driver_process.h"

#include <QDir>
#include <QFile>

#include <functional>

/// Proxy between a session and ChromeDriver that forwards all commands, but replaces some responses with errors.
class FaultyDriver {
public:
    /// Function called before each command is forwarded. Returns the message of an "unknown error" that replaces the
    /// driver's response, or an empty string to keep the response. May send commands to the driver itself.
    using ErrorFor = std::function<std::string(httplib::Client& driver, const httplib::Request& command)>;

    explicit FaultyDriver(ErrorFor error_for) : error_for_(std::move(error_for)) {
        const auto handler = [this](const httplib::Request& command, httplib::Response& response) {
            forward(command, response);
        };
        server_.site.Get(".*", handler).Post(".*", handler).Delete(".*", handler);
        server_.start();
        QFile program(path());
        program.open(QIODevice::WriteOnly);
        program.write("#!/bin/sh\necho started successfully on port " + QByteArray::number(server_.port()) +
                      "\nexec sleep 1000\n");
        program.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }

    static QString path() { return QDir::homePath() + QStringLiteral("/faulty-driver"); }

private:
    void forward(const httplib::Request& command, httplib::Response& response) {
        httplib::Client driver("127.0.0.1", driver_.port());
        driver.set_read_timeout(std::chrono::minutes(2));
        const std::string message = error_for_(driver, command);
        httplib::Request forwarded;
        forwarded.method = command.method;
        forwarded.path = command.path;
        forwarded.body = command.body;
        forwarded.set_header("Content-Type", "application/json");
        const httplib::Result result = driver.send(forwarded);
        if (result && message.empty()) {
            response.status = result->status;
            response.set_content(result->body, "application/json");
        } else {
            response.status = 500;
            response.set_content(R"({"value": {"error": "unknown error", "message": ")" + message + R"("}})",
                                 "application/json");
        }
    }

    const ErrorFor error_for_;
    const webdriver::DriverProcess driver_{
        QStringLiteral("chromedriver"), {}, std::chrono::steady_clock::now() + std::chrono::minutes(1)};
    LocalServer server_;
};
