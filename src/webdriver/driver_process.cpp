#include "webdriver/driver_process.h"

#include "webdriver/error.h"
#include "webdriver/process_group.h"

#include <QRegularExpression>

#include <thread>

using namespace Qt::StringLiterals;
using std::chrono::milliseconds;
using std::chrono::steady_clock;

namespace webdriver {

namespace {
constexpr milliseconds LOOK_INTERVAL{10};
}

DriverProcess::DriverProcess(const QString& program, std::stop_token stop, milliseconds limit)
    : group_(std::make_unique<ProcessGroup>(program, QStringList{u"--port=0"_s})) {
    try {
        wait_for_port(std::move(stop), limit);
    } catch (...) {
        end(milliseconds::zero());
        throw;
    }
}

DriverProcess::~DriverProcess() { end(milliseconds::zero()); }

void DriverProcess::wait_for_port(std::stop_token stop, milliseconds limit) {
    static const QRegularExpression port_line(u"started successfully on port (\\d+)"_s);
    const steady_clock::time_point end = steady_clock::now() + limit;
    while (true) {
        const bool running = group_->is_leader_running();
        const QString output = QString::fromUtf8(group_->output());
        if (const QRegularExpressionMatch match = port_line.match(output); match.hasMatch()) {
            port_ = match.captured(1).toInt();
            return;
        }
        if (!running) throw WebDriverError(u"driver ended"_s, u"ChromeDriver ended at once: "_s + output.trimmed());
        if (stop.stop_requested()) throw WebDriverError(u"given up"_s, u"The start was given up."_s);
        if (steady_clock::now() > end) throw WebDriverError(u"timeout"_s, u"ChromeDriver did not start in time."_s);
        std::this_thread::sleep_for(LOOK_INTERVAL);
    }
}

void DriverProcess::end(milliseconds patience, qint64 pid) {
    const auto is_there = [this, pid] { return pid ? ProcessGroup::is_running(pid) : group_->is_leader_running(); };
    if (patience > milliseconds::zero()) {
        group_->ask_to_end();
        for (const auto end = steady_clock::now() + patience; is_there() && steady_clock::now() < end;)
            std::this_thread::sleep_for(LOOK_INTERVAL);
    }
    group_->force_end();
}

}  // namespace webdriver
