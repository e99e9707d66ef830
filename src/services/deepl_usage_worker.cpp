/*
 * Requests the account's usage and reports it through finished(). DeepLClient throws on failure,
 * so execute() builds its success report only when figures have arrived; failure() turns the error
 * into a message and passes std::nullopt instead of figures.
 */
#include "services/deepl_usage_worker.h"

using namespace Qt::StringLiterals;

namespace {

QString explanation(const TaskError& error) {
    if (error.kind == TaskError::KeyRefused) return u"Authentication failed: "_s + with_reason(error);
    if (is_connection_failure(error.kind)) return u"Network error: "_s + error.message;
    return u"An unexpected error occurred: "_s + with_reason(error);
}

}  // namespace

BackgroundTask::Report DeepLUsageWorker::execute() {
    const UsageData usage = DeepLClient(api_key_).usage();
    return [this, usage] { emit signal_holder->finished(true, usage, u"Usage data refreshed."_s); };
}

BackgroundTask::Report DeepLUsageWorker::failure(const TaskError& error) {
    const QString message = explanation(error);
    return [this, message] { emit signal_holder->finished(false, std::nullopt, message); };
}
