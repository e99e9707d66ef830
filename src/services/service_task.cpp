#include "services/service_task.h"

BackgroundTask::Report ServiceTask::execute() {
    try {
        return ask();
    } catch (const ServiceError& error) {
        return failure(error.error());
    }
}
