#pragma once

#include <QApplication>

/// The application object. It catches what an event handler throws, writes it to the debug log and goes on:
/// otherwise one failing slot would end the program with all unsaved cards.
class Application : public QApplication {
public:
    using QApplication::QApplication;
    bool notify(QObject* receiver, QEvent* event) override;
};
