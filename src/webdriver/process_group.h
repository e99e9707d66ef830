#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <memory>

namespace webdriver {

/// A program that leads a group of its own, with all that it starts. One file for each system.
class ProcessGroup {
public:
    ProcessGroup(const QString& program, const QStringList& arguments);  ///< throws WebDriverError
    ~ProcessGroup();
    ProcessGroup(const ProcessGroup&) = delete;
    ProcessGroup& operator=(const ProcessGroup&) = delete;

    QByteArray output() const;  ///< what the program has written to its standard output so far
    bool is_leader_running();
    void ask_to_end();
    void force_end();  ///< acts once

    static bool is_running(qint64 pid);

private:
    struct Handles;
    std::unique_ptr<Handles> handles_;
};

}  // namespace webdriver
