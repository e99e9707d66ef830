#pragma once

#include "foundation/task_result.h"

/// What the user must read about a request to a service before going on.
struct ServiceNotice {
    QString title;
    QString message;
    QString details = {};
    bool is_warning = false;
    bool answers_click = false;  ///< the user waits for it; any other comes by itself
};

/// By the kind of failure, with the service's own words in the details.
ServiceNotice gemini_failure(const TaskError& error);
