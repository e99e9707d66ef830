#include "services/deepl_api_runnable.h"

using namespace Qt::StringLiterals;

namespace {

QString explanation(const TaskError& error) {
    if (error.kind == failure_kind::PERMISSION_DENIED) return u"Authentication failed. Key is invalid."_s;
    if (error.kind == failure_kind::NETWORK || error.kind == failure_kind::TIMEOUT)
        return u"Network error: "_s + error.message;
    if (error.kind == failure_kind::RESOURCE_EXHAUSTED) return u"Quota exceeded. Please check your DeepL plan."_s;
    if (error.kind == failure_kind::TOO_MANY_REQUESTS) return u"Too many requests. Please try again later."_s;
    return u"An unexpected error occurred: "_s + error.message;
}

}  // namespace

BackgroundTask::Report DeepLApiRunnable::execute() {
    const UsageData usage = DeepLClient(api_key_).usage();
    return [this, usage] { emit signal_holder->validation_finished(true, u"DeepL Key is valid!"_s, usage); };
}

BackgroundTask::Report DeepLApiRunnable::failure(const TaskError& error) {
    const QString message = explanation(error);
    return [this, message] { emit signal_holder->validation_finished(false, message, std::nullopt); };
}
