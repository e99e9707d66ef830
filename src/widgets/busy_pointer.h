#pragma once

#include <QCursor>
#include <QGuiApplication>

/// Shows for as long as it lives that a click was heard, and that its answer takes a moment.
class BusyPointer {
public:
    BusyPointer() { QGuiApplication::setOverrideCursor(Qt::BusyCursor); }
    ~BusyPointer() { QGuiApplication::restoreOverrideCursor(); }
    BusyPointer(const BusyPointer&) = delete;
    BusyPointer& operator=(const BusyPointer&) = delete;
};
