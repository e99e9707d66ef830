#pragma once

#include <QApplication>
#include <QDialog>
#include <QTimer>

#include <functional>

/// Runs a function on the modal dialog that the next statement opens.
inline void when_open(const std::function<void(QDialog&)>& act) {
    QTimer::singleShot(0, qApp, [act] { act(dynamic_cast<QDialog&>(*QApplication::activeModalWidget())); });
}
