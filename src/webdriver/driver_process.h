#pragma once

#include <QString>

#include <chrono>
#include <memory>
#include <stop_token>

namespace webdriver {

class ProcessGroup;

/// A driver program and everything it starts. It leads a group of its own, and whoever ends it ends the group: while a
/// session starts, nobody but the driver knows the browser yet.
class DriverProcess {
public:
    /// Starts the program on a free port. Throws WebDriverError when it can't be started or doesn't say its port in
    /// time.
    DriverProcess(const QString& program, std::stop_token stop, std::chrono::milliseconds limit);
    ~DriverProcess();  ///< ends what still runs
    DriverProcess(const DriverProcess&) = delete;
    DriverProcess& operator=(const DriverProcess&) = delete;

    int port() const { return port_; }

    /// Asks the group to end, waits at most `patience` for the process `pid` (0: the driver), then forces the end.
    void end(std::chrono::milliseconds patience, qint64 pid = 0);

private:
    void wait_for_port(std::stop_token stop, std::chrono::milliseconds limit);

    std::unique_ptr<ProcessGroup> group_;
    int port_ = 0;
};

}  // namespace webdriver
