#include "services/service_error.h"

using namespace Qt::StringLiterals;

namespace {

/// Returns a message that says why a request got no response and, for common reasons, what the user can do.
QString failure_message(const http::Error& error) {
    switch (error.failure()) {
        case http::Failure::Unreachable:
            return u"The service cannot be reached; please check your internet connection."_s;
        case http::Failure::ConnectionLost:
            return u"The connection was lost; please try again."_s;
        case http::Failure::TimedOut:
            return u"The service did not respond in time; please try again later."_s;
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
        case http::Failure::ResponseTooLarge:
            return TaskError::InvalidResponse;
        default:
            return TaskError::ConnectionLost;
    }
}

}  // namespace

ServiceError::ServiceError(const http::Error& error) : ServiceError(kind_of(error), failure_message(error)) {}

bool is_connection_failure(TaskError::Kind kind) {
    return kind == TaskError::Unreachable || kind == TaskError::ConnectionLost || kind == TaskError::TimedOut;
}

QString with_reason(const QString& sentence, const QString& raw_message) {
    return raw_message.isEmpty() ? sentence : sentence + u" Reason: "_s + raw_message;
}

QString with_reason(const TaskError& error) { return with_reason(error.message, error.raw_message); }

namespace reply {

Json parse(const http::Response& response) {
    try {
        return json::parse(response.body);
    } catch (const Json::exception&) {
        throw ServiceError(TaskError::InvalidResponse, u"The service returned an invalid response."_s);
    }
}

Json value_at(const Json& answer, const std::string& path) {
    const Json::json_pointer pointer(path);
    return answer.contains(pointer) ? answer.at(pointer) : Json();
}

QString text_at(const http::Response& response, const std::string& path) {
    return json::to_text(value_at(json::try_parse(response.body), path));
}

}  // namespace reply
