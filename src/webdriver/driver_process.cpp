#include "webdriver/driver_process.h"

#include "webdriver/error.h"

#include <QRegularExpression>

#include <thread>

using namespace Qt::StringLiterals;
using std::chrono::steady_clock;

namespace webdriver {

namespace {
constexpr std::chrono::milliseconds PORT_POLL_INTERVAL{5};
constexpr int MAX_STARTS = 5;
}  // namespace

DriverProcess::DriverProcess(const QString& program, const std::stop_token& stop, steady_clock::time_point deadline) {
    for (int attempt = 1; port_ == 0; ++attempt) {
        group_ = std::make_unique<ProcessGroup>(program, QStringList{u"--port=0"_s});
        try {
            port_ = wait_for_port(*group_, stop, deadline);
        } catch (const WebDriverError& error) {
            // Retry only if ChromeDriver has exited. It picks a port that is free under IPv6, but exits if, for
            // example, another program uses the same port under IPv4. After a restart, it picks another port.
            if (error.code() != u"driver ended" || attempt == MAX_STARTS) throw;
        }
    }
}

int DriverProcess::wait_for_port(const ProcessGroup& group, const std::stop_token& stop,
                                 steady_clock::time_point deadline) {
    static const QRegularExpression port_line(u"started successfully on port (\\d+)"_s);
    while (true) {
        // Check this first: if the driver has already exited, the output read afterwards is complete.
        const bool running = group.is_leader_running();
        const QString output = QString::fromUtf8(group.output());
        if (const QRegularExpressionMatch match = port_line.match(output); match.hasMatch())
            return match.captured(1).toInt();
        if (!running)
            throw WebDriverError(u"driver ended"_s,
                                 u"ChromeDriver exited right after it started: "_s + output.trimmed());
        if (stop.stop_requested()) throw WebDriverError(u"cancelled"_s, u"The start was cancelled."_s);
        if (steady_clock::now() > deadline)
            throw WebDriverError(u"timeout"_s, u"ChromeDriver did not start in time."_s);
        std::this_thread::sleep_for(PORT_POLL_INTERVAL);
    }
}

}  // namespace webdriver
