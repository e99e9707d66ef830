#include "support/fake_service.h"

FakeService::FakeService(std::function<Answer(const Call&)> answer) : answer_(std::move(answer)) {
    const auto handler = [this](const httplib::Request& request, httplib::Response& response) {
        serve(request, response);
    };
    server_.site.Get(".*", handler).Post(".*", handler);
    server_.site.set_payload_max_length(100'000'000);
    server_.start();
    for (const char* const service : {"VANTRELLE_GEMINI_URL", "VANTRELLE_DEEPL_URL", "VANTRELLE_SEARCH_URL"})
        qputenv(service, server_.url({}).toUtf8());
}

FakeService::FakeService(std::initializer_list<Answer> list)
    : FakeService([answers = QList<Answer>(list), next = 0](const Call&) mutable {
          const Answer& answer = answers[next];
          if (next + 1 < answers.size()) ++next;
          return answer;
      }) {}

QList<FakeService::Call> FakeService::calls() const {
    const std::lock_guard lock(mutex_);
    return calls_;
}

void FakeService::serve(const httplib::Request& request, httplib::Response& response) {
    const Call call{QByteArray::fromStdString(request.method), QByteArray::fromStdString(request.target),
                    QByteArray::fromStdString(request.get_header_value("Authorization")),
                    request.body.empty() ? Json() : Json::parse(request.body)};
    {
        const std::lock_guard lock(mutex_);
        calls_.append(call);
    }
    const Answer answer = answer_(call);
    if (answer.silent) server_.hold();
    response.status = answer.status;
    if (answer.cut)
        response.set_content_provider(1000, "application/json",
                                      [](std::size_t, std::size_t, httplib::DataSink&) { return false; });
    else
        response.set_content(answer.body.toStdString(), "application/json");
}

namespace fake {

FakeService::Answer gemini_text(const QString& text) {
    Json reply;
    reply["candidates"][0]["content"]["parts"][0]["text"] = text.toStdString();
    reply["candidates"][0]["finishReason"] = "STOP";
    return {.body = json::dump_line(reply)};
}

FakeService::Answer google_error(int status, const QString& message, const QString& reason) {
    Json reply;
    reply["error"]["code"] = status;
    reply["error"]["message"] = message.toStdString();
    if (!reason.isEmpty()) {
        reply["error"]["details"][0]["@type"] = "type.googleapis.com/google.rpc.ErrorInfo";
        reply["error"]["details"][0]["reason"] = reason.toStdString();
    }
    return {.status = status, .body = json::dump_line(reply)};
}

FakeService::Answer deepl_translations(const QStringList& texts) {
    Json reply;
    reply["translations"] = Json::array();
    for (const QString& text : texts)
        reply["translations"].push_back({{"detected_source_language", "EN"}, {"text", text.toStdString()}});
    return {.body = json::dump_line(reply)};
}

}  // namespace fake
