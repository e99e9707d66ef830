#pragma once

#include <QApplication>

/// Application object that logs exceptions from event handlers and keeps running. Otherwise, one failing slot would end
/// the program.
class Application : public QApplication {
public:
    using QApplication::QApplication;
    bool notify(QObject* receiver, QEvent* event) override;
};
