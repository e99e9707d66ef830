#pragma once

#include <QStringList>

#include <memory>

/// Phishing page: an HTTP page on another host that imitates the marketplace's sign-in and records everything typed.
class PracticeImpostor {
public:
    PracticeImpostor();
    ~PracticeImpostor();

    std::string address() const;
    QStringList typed() const;

private:
    struct Server;
    std::unique_ptr<Server> server_;
};
