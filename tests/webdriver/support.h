#pragma once

#include "webdriver/error.h"

#include <QString>

/// A page without a server.
inline QString page(const QString& body) { return QStringLiteral("data:text/html;charset=utf-8,") + body; }

/// The code of the error that the action throws.
template <typename Action>
QString code_of(Action action) {
    try {
        action();
    } catch (const webdriver::WebDriverError& error) {
        return error.code();
    }
    return QStringLiteral("no error");
}
