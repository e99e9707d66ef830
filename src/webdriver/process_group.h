#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <memory>

namespace webdriver {

/// A program that leads a group of its own, with all that it starts. The group never outlives this program, whatever
/// ends that. One file for each system.
class ProcessGroup {
public:
    ProcessGroup(const QString& program, const QStringList& arguments);  ///< throws WebDriverError
    ~ProcessGroup();                                                     ///< ends the group
    ProcessGroup(const ProcessGroup&) = delete;
    ProcessGroup& operator=(const ProcessGroup&) = delete;

    QByteArray output() const;  ///< the beginning of what the program has written so far
    bool is_leader_running() const;
    void end();  ///< by force, every process; acts once

    static bool is_running(qint64 pid);  ///< any process of this computer

private:
    struct Handles;
    std::unique_ptr<Handles> handles_;
};

}  // namespace webdriver
