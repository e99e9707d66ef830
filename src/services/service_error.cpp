#include "services/service_error.h"

using namespace Qt::StringLiterals;

namespace {

/// What the user can do about a request that got no answer.
QString advice(const http::Error& error) {
    switch (error.failure()) {
        case http::Failure::Unreachable:
            return u"The service cannot be reached; please check your internet connection."_s;
        case http::Failure::ConnectionLost:
            return u"The connection was lost; please try again."_s;
        case http::Failure::TimedOut:
            return u"The service did not answer in time; please try again later."_s;
        default:
            return error.message();
    }
}

TaskError::Kind kind_of(const http::Error& error) {
    switch (error.failure()) {
        case http::Failure::Unreachable:
            return TaskError::Unreachable;
        case http::Failure::TimedOut:
            return TaskError::TimedOut;
        case http::Failure::Endless:
            return TaskError::UnreadableReply;
        default:
            return TaskError::ConnectionLost;
    }
}

}  // namespace

ServiceError::ServiceError(const http::Error& error) : ServiceError(kind_of(error), advice(error)) {}

bool is_connection_failure(TaskError::Kind kind) {
    return kind == TaskError::Unreachable || kind == TaskError::ConnectionLost || kind == TaskError::TimedOut;
}

QString with_reason(const QString& sentence, const QString& words) {
    return words.isEmpty() ? sentence : sentence + u" Reason: "_s + words;
}

QString with_reason(const TaskError& error) { return with_reason(error.message, error.words); }

namespace reply {

Json parse(const http::Response& response) {
    try {
        return json::parse(response.body);
    } catch (const Json::exception&) {
        throw ServiceError(TaskError::UnreadableReply, u"The service's reply cannot be read."_s);
    }
}

Json part(const Json& answer, const std::string& path) {
    const Json::json_pointer place(path);
    return answer.contains(place) ? answer.at(place) : Json();
}

QString text(const http::Response& response, const std::string& path) {
    return json::to_text(part(json::try_parse(response.body), path));
}

}  // namespace reply
