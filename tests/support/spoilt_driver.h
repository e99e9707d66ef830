#pragma once

#include "support/local_server.h"
#include "webdriver/driver_process.h"

#include <QDir>
#include <QFile>

#include <functional>

/// Stands between a session and its ChromeDriver. Commands get there, but the answer to some is another one.
class SpoiltDriver {
public:
    /// Gives the message of an "unknown error" that takes the answer's place; empty: none. It is asked first, and may
    /// ask the driver itself.
    using Spoil = std::function<std::string(httplib::Client& driver, const httplib::Request& command)>;

    explicit SpoiltDriver(Spoil spoil) : spoil_(std::move(spoil)) {
        const auto pass_on = [this](const httplib::Request& command, httplib::Response& answer) {
            pass(command, answer);
        };
        server_.site.Get(".*", pass_on).Post(".*", pass_on).Delete(".*", pass_on);
        server_.start();
        QFile program(path());
        program.open(QIODevice::WriteOnly);
        program.write("#!/bin/sh\necho started successfully on port " + QByteArray::number(server_.port()) +
                      "\nexec sleep 1000\n");
        program.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }

    static QString path() { return QDir::homePath() + QStringLiteral("/spoilt-driver"); }

private:
    void pass(const httplib::Request& command, httplib::Response& answer) {
        httplib::Client driver("127.0.0.1", driver_.port());
        driver.set_read_timeout(std::chrono::minutes(2));
        const std::string message = spoil_(driver, command);
        httplib::Request passed;
        passed.method = command.method;
        passed.path = command.path;
        passed.body = command.body;
        passed.set_header("Content-Type", "application/json");
        const httplib::Result result = driver.send(passed);
        answer.status = !result ? 500 : message.empty() ? result->status : 500;
        answer.set_content(message.empty() && result
                               ? result->body
                               : R"({"value": {"error": "unknown error", "message": ")" + message + R"("}})",
                           "application/json");
    }

    const Spoil spoil_;
    const webdriver::DriverProcess driver_{
        QStringLiteral("chromedriver"), {}, std::chrono::steady_clock::now() + std::chrono::minutes(1)};
    LocalServer server_;
};
