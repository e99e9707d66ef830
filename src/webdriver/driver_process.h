#pragma once

#include "webdriver/process_group.h"

#include <QString>

#include <chrono>
#include <memory>
#include <stop_token>

namespace webdriver {

/// A ChromeDriver process and all processes that it starts, such as the browser. They are killed as a group, because
/// the browser's process ID is still unknown while a session starts.
class DriverProcess {
public:
    /// Starts the program on a free port. Throws WebDriverError if the start fails, is cancelled or isn't complete
    /// by `deadline`.
    DriverProcess(const QString& program, const std::stop_token& stop, std::chrono::steady_clock::time_point deadline);

    int port() const { return port_; }
    void kill_all() { group_->kill_all(); }

private:
    static int wait_for_port(const ProcessGroup& group, const std::stop_token& stop,
                             std::chrono::steady_clock::time_point deadline);

    std::unique_ptr<ProcessGroup> group_;
    int port_ = 0;
};

}  // namespace webdriver
