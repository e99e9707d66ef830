#pragma once

#include "webdriver/error.h"

#include <QString>

/// Returns a data URL for a page with this body, so that no server is needed.
inline QString page(const QString& body) { return QStringLiteral("data:text/html;charset=utf-8,") + body; }

/// Returns the code of the WebDriverError that the action throws, or "no error".
template <typename Action>
QString code_of(Action action) {
    try {
        action();
    } catch (const webdriver::WebDriverError& error) {
        return error.code();
    }
    return QStringLiteral("no error");
}
