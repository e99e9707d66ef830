#pragma once

#include <QString>

#include <exception>

/// Why the browser did not start, in words that a seller understands.
struct BrowserFailure {
    QString title;
    QString message;
    QString details;  ///< the raw error
};

BrowserFailure explain_browser_failure(const std::exception& error, const QString& profile_folder);
