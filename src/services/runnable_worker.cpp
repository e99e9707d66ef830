#include "services/runnable_worker.h"

#include "services/gemini_client.h"
#include "services/translation.h"

RunnableWorker::RunnableWorker(const QString& api_key, const QString& source_lang_name,
                               const OrderedMap<QString>& data_to_translate,
                               const OrderedMap<QString>& target_languages, const QString& model_name)
    : api_key_(api_key),
      source_lang_name_(source_lang_name),
      data_to_translate_(data_to_translate),
      target_languages_(target_languages),
      model_name_(model_name) {}

BackgroundTask::Report RunnableWorker::execute() {
    Json parts = Json::array({Json::object()});
    parts[0]["text"] = json::from_text(translation::prompt(source_lang_name_, data_to_translate_, target_languages_));
    const http::Response response =
        GeminiClient(api_key_).generate_content(model_name_, GeminiClient::content(std::move(parts)));
    translation::read_reply(
        response, data_to_translate_, target_languages_,
        [this](const QString& language, const OrderedMap<QString>& texts) { results_.set(language, texts); });
    return [this] {
        emit_results();
        emit signal_holder->finished();
    };
}

BackgroundTask::Report RunnableWorker::failure(const TaskError& error) {
    return [this, error] {
        emit_results();
        for (const QString& language : target_languages_.keys()) emit signal_holder->error(language, error);
        emit signal_holder->finished();
    };
}

void RunnableWorker::emit_results() const {
    for (const auto& [language, texts] : results_) emit signal_holder->result(language, texts);
}
