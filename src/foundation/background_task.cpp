#include "foundation/background_task.h"

#include "foundation/debug_log.h"

using namespace Qt::StringLiterals;

void BackgroundTask::run() {
    try {
        Report report;
        try {
            report = execute();
        } catch (const std::exception& error) {
            log_exception(u"BackgroundTask"_s);
            report = failure({TaskError::UNEXPECTED, QString::fromUtf8(error.what())});
        } catch (...) {
            log_exception(u"BackgroundTask"_s);
            report = failure({TaskError::UNEXPECTED, u"The task failed for an unknown reason."_s});
        }
        if (report) report();
    } catch (...) {
        log_exception(u"BackgroundTask report"_s);
    }
}

void log_failures(const std::function<void()>& action) {
    try {
        action();
    } catch (...) {
        log_exception(u"background work"_s);
    }
}
