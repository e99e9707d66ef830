#pragma once

#include "foundation/task_result.h"

/// Message box about a request to a web service.
struct ServiceNotice {
    QString title;
    QString message;
    QString details = {};
    bool is_warning = false;
    bool show_immediately = false;  ///< if false, the message box must not interrupt the user's typing
};

/// Returns the notice for a failed translation by Gemini, with the service's own message, if any, in the details.
ServiceNotice gemini_failure(const TaskError& error);
