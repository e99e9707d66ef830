/*
 * Checks a DeepL key by requesting the account's usage. execute() and failure() do not emit
 * anything themselves: each returns a closure that emits validation_finished, with the figures
 * after a success and std::nullopt after a failure.
 */
#include "services/deepl_api_runnable.h"

using namespace Qt::StringLiterals;

namespace {

QString explanation(const TaskError& error) {
    if (error.kind == TaskError::KeyRefused)
        return with_reason(u"Authentication failed. Key is invalid."_s, error.words);
    if (is_connection_failure(error.kind)) return u"Network error: "_s + error.message;
    if (error.kind == TaskError::QuotaUsedUp)
        return with_reason(u"Quota exceeded. Please check your DeepL plan."_s, error.words);
    if (error.kind == TaskError::TooManyRequests)
        return with_reason(u"Too many requests. Please try again later."_s, error.words);
    return u"An unexpected error occurred: "_s + with_reason(error);
}

}  // namespace

BackgroundTask::Report DeepLApiRunnable::execute() {
    const UsageData usage = DeepLClient(api_key_).usage();
    return [this, usage] { emit signal_holder->validation_finished(true, u"DeepL Key is valid!"_s, usage); };
}

BackgroundTask::Report DeepLApiRunnable::failure(const TaskError& error) {
    const QString message = explanation(error);
    // Captures the finished text rather than `error`, whose reference may no longer be valid when
    // the closure runs.
    return [this, message] { emit signal_holder->validation_finished(false, message, std::nullopt); };
}
