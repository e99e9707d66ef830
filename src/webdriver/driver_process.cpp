#include "webdriver/driver_process.h"

#include "webdriver/error.h"

#include <QRegularExpression>

#include <thread>

using namespace Qt::StringLiterals;
using std::chrono::steady_clock;

namespace webdriver {

namespace {
constexpr std::chrono::milliseconds POLL_INTERVAL{5};
constexpr int MOST_STARTS = 5;
}  // namespace

DriverProcess::DriverProcess(const QString& program, const std::stop_token& stop, steady_clock::time_point deadline) {
    for (int attempt = 1; port_ == 0; ++attempt) {
        group_ = std::make_unique<ProcessGroup>(program, QStringList{u"--port=0"_s});
        try {
            port_ = wait_for_port(*group_, stop, deadline);
        } catch (const WebDriverError& error) {
            // It takes a free IPv6 port and ends when another program has the IPv4 port of the same number.
            if (error.code() != u"driver ended" || attempt == MOST_STARTS) throw;
        }
    }
}

int DriverProcess::wait_for_port(const ProcessGroup& group, const std::stop_token& stop,
                                 steady_clock::time_point deadline) {
    static const QRegularExpression port_line(u"started successfully on port (\\d+)"_s);
    while (true) {
        const bool running = group.is_leader_running();  // asked first: what it wrote before its end is there then
        const QString output = QString::fromUtf8(group.output());
        if (const QRegularExpressionMatch match = port_line.match(output); match.hasMatch())
            return match.captured(1).toInt();
        if (!running) throw WebDriverError(u"driver ended"_s, u"ChromeDriver ended at once: "_s + output.trimmed());
        if (stop.stop_requested()) throw WebDriverError(u"given up"_s, u"The start was given up."_s);
        if (steady_clock::now() > deadline)
            throw WebDriverError(u"timeout"_s, u"ChromeDriver did not start in time."_s);
        std::this_thread::sleep_for(POLL_INTERVAL);
    }
}

}  // namespace webdriver
