#include "services/api_runnable.h"

#include "services/gemini_client.h"

using namespace Qt::StringLiterals;

BackgroundTask::Report ApiRunnable::execute() {
    if (api_key_.isEmpty()) return verdict(false, u"API key cannot be empty."_s);
    const QStringList models = GeminiClient(api_key_).compatible_models();
    if (models.isEmpty()) return verdict(false, u"API key is valid, but no compatible models were found."_s);
    return verdict(true, u"Key is valid, all compatible models loaded!"_s, models);
}

BackgroundTask::Report ApiRunnable::failure(const TaskError& error) {
    if (error.kind == TaskError::KeyRefused)
        return verdict(false, with_reason(u"Invalid API Key. (Error: PermissionDenied)"_s, error.words));
    return verdict(false, u"The key could not be checked: "_s + with_reason(error));
}

BackgroundTask::Report ApiRunnable::verdict(bool valid, const QString& message, const QStringList& models) const {
    return [=, this] { emit signal_holder->validation_finished(valid, message, models); };
}
