#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <memory>

namespace webdriver {

/// A program and the processes that it starts, in a process group of their own. The group is also killed when this
/// application exits or crashes. Implemented in one file for each platform.
class ProcessGroup {
public:
    ProcessGroup(const QString& program, const QStringList& arguments);  ///< throws WebDriverError if the start fails
    ~ProcessGroup();                                                     ///< kills all processes of the group
    ProcessGroup(const ProcessGroup&) = delete;
    ProcessGroup& operator=(const ProcessGroup&) = delete;

    QByteArray output() const;  ///< first 4096 bytes of the program's output so far
    bool is_leader_running() const;
    void kill_all();  ///< may be called repeatedly

    static bool is_running(qint64 pid);  ///< true if a process with this ID is running, even outside the group

private:
    struct Handles;
    std::unique_ptr<Handles> handles_;
};

}  // namespace webdriver
