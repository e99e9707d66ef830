#pragma once

#include "webdriver/process_group.h"

#include <QString>

#include <chrono>
#include <memory>
#include <stop_token>

namespace webdriver {

/// A driver program and everything it starts. It leads a group of its own, and whoever ends it ends the group: while a
/// session starts, nobody but the driver knows the browser yet.
class DriverProcess {
public:
    /// Starts the program on a free port. Throws WebDriverError when it can't be started or doesn't say its port in
    /// time.
    DriverProcess(const QString& program, const std::stop_token& stop, std::chrono::steady_clock::time_point deadline);

    int port() const { return port_; }
    void end() { group_->end(); }

private:
    static int wait_for_port(const ProcessGroup& group, const std::stop_token& stop,
                             std::chrono::steady_clock::time_point deadline);

    std::unique_ptr<ProcessGroup> group_;
    int port_ = 0;
};

}  // namespace webdriver
