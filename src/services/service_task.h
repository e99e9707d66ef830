#pragma once

#include "services/service_error.h"

/// A task that asks a service. When the service fails it, failure() learns the kind.
class ServiceTask : public BackgroundTask {
protected:
    virtual Report ask() = 0;  ///< may throw ServiceError

private:
    Report execute() final;
};
