#pragma once

#include <QStringList>

#include <memory>

/// A plain http page of another host that looks like the marketplace's sign-in and notes whatever is typed into it.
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
