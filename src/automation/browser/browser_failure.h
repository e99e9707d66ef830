#pragma once

#include "foundation/help_step.h"

#include <QList>
#include <QString>

#include <exception>

/// Explanation, for the user, of why the browser did not start.
struct BrowserFailure {
    QString title;
    QString message;
    QString details;             ///< original error message; may be empty
    QList<HelpStep> steps = {};  ///< how to install or update Chrome or ChromeDriver; may be empty
};

/// Translates the error into an explanation for the user. `driver` is the path of the ChromeDriver in the `drivers`
/// folder beside the program; empty if there is none.
BrowserFailure explain_browser_failure(const std::exception& error, const QString& profile_folder,
                                       const QString& driver = {});
