#include "foundation/background_task.h"

#include "foundation/debug_log.h"

void BackgroundTask::run() {
    try {
        Report report;
        try {
            report = execute();
        } catch (const std::exception& error) {
            log_exception(QStringLiteral("BackgroundTask"));
            report = failure({TaskError::UNEXPECTED, QString::fromUtf8(error.what())});
        } catch (...) {
            log_exception(QStringLiteral("BackgroundTask"));
            report = failure({TaskError::UNEXPECTED, QStringLiteral("The task failed for an unknown reason.")});
        }
        if (report) report();
    } catch (...) {
        log_exception(QStringLiteral("BackgroundTask report"));
    }
}

void log_failures(const std::function<void()>& action) {
    try {
        action();
    } catch (...) {
        log_exception(QStringLiteral("background work"));
    }
}
