#pragma once

#include "foundation/background_task.h"
#include "foundation/http_client.h"
#include "foundation/json.h"

/// Exception thrown if a web service doesn't respond to a request or responds with an error or unexpected data.
class ServiceError : public TaskFailure {
public:
    using TaskFailure::TaskFailure;
    explicit ServiceError(const http::Error& error);
};

bool is_connection_failure(TaskError::Kind kind);  ///< true for Unreachable, ConnectionLost and TimedOut

/// Returns `sentence`, followed by the service's own error message unless that is empty.
QString with_reason(const QString& sentence, const QString& raw_message);
QString with_reason(const TaskError& error);

/// Runs `work` and returns its result. Replaces any exception with a TaskFailure whose message comes from `explain`.
template <typename Work>
auto with_user_message(QString (*explain)(const TaskError&), Work work) {
    try {
        return work();
    } catch (...) {
        const TaskError error = current_task_error();
        throw TaskFailure(error.kind, explain(error));
    }
}

/// Access to the JSON in a service's response.
namespace reply {

Json parse(const http::Response& response);  ///< throws a ServiceError if the body is not valid JSON

/// Returns the value at the JSON pointer `path`, such as "/error/message"; null if there is none.
Json value_at(const Json& answer, const std::string& path);

/// Returns the string at the JSON pointer `path`, such as "/error/message", in the response's body. Returns an empty
/// string if there is none or the body is not JSON.
QString text_at(const http::Response& response, const std::string& path);

}  // namespace reply
