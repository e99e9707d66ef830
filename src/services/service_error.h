#pragma once

#include "foundation/background_task.h"
#include "foundation/http_client.h"
#include "foundation/json.h"

/// A service gave no answer or not the one that was asked for.
class ServiceError : public TaskFailure {
public:
    using TaskFailure::TaskFailure;
    explicit ServiceError(const http::Error& error);
};

bool is_connection_failure(TaskError::Kind kind);  ///< the service gave no answer

/// The sentence, followed by what the service itself said, if anything.
QString with_reason(const QString& sentence, const QString& words);
QString with_reason(const TaskError& error);  ///< its own message and words

/// Does the work. What fails there gets the sentence that `explain` makes of it for the user.
template <typename Work>
auto explained(QString (*explain)(const TaskError&), Work work) {
    try {
        return work();
    } catch (...) {
        const TaskError error = describe_failure();
        throw TaskFailure(error.kind, explain(error));
    }
}

/// What a service answered.
namespace reply {

Json parse(const http::Response& response);  ///< throws ServiceError when it is no JSON

/// The part at a path such as "/error/message"; null when there is none.
Json part(const Json& answer, const std::string& path);

/// The text at a path of an answer that may be anything.
QString text(const http::Response& response, const std::string& path);

}  // namespace reply
