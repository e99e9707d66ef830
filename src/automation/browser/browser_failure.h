#pragma once

#include "foundation/help_step.h"

#include <QList>
#include <QString>

#include <exception>

/// Why the browser did not start, in words that a seller understands.
struct BrowserFailure {
    QString title;
    QString message;
    QString details;             ///< the raw error
    QList<HelpStep> steps = {};  ///< what the user has to do first; none: the next start may do better
};

/// `driver` is the one beside the program, if it was that one.
BrowserFailure explain_browser_failure(const std::exception& error, const QString& profile_folder,
                                       const QString& driver = {});
