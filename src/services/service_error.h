#pragma once

#include "foundation/http_client.h"
#include "foundation/json.h"
#include "foundation/task_result.h"

#include <QLatin1StringView>

/// The kinds of failure that a service's caller can tell apart.
namespace failure_kind {
inline constexpr QLatin1StringView RESOURCE_EXHAUSTED{"ResourceExhausted"};  ///< the account's quota is used up
inline constexpr QLatin1StringView PERMISSION_DENIED{"PermissionDenied"};    ///< the key was refused
inline constexpr QLatin1StringView SERVICE_DISABLED{"ServiceDisabled"};  ///< the key is good, but not for this service
inline constexpr QLatin1StringView TOO_MANY_REQUESTS{"TooManyRequests"};
inline constexpr QLatin1StringView INVALID_ARGUMENT{"InvalidArgument"};
inline constexpr QLatin1StringView SERVICE_ERROR{"ServiceError"};
inline constexpr QLatin1StringView UNREADABLE_REPLY{"UnreadableReply"};
inline constexpr QLatin1StringView UNREACHABLE{"Unreachable"};  ///< there was no connection
inline constexpr QLatin1StringView NETWORK{"Network"};          ///< there was one, and it failed
inline constexpr QLatin1StringView TIMEOUT{"Timeout"};

bool is_connection(const QString& kind);  ///< one of the last three
}  // namespace failure_kind

/// A service gave no answer or not the one that was asked for.
class ServiceError : public TaskFailure {
public:
    using TaskFailure::TaskFailure;
    explicit ServiceError(const http::Error& error);
};

/// The sentence, followed by what the service itself said, if anything.
QString with_reason(const QString& sentence, const QString& words);
QString with_reason(const TaskError& error);  ///< its own message and words

/// What a service answered.
namespace reply {

Json parse(const http::Response& response);  ///< throws ServiceError when it is no JSON

/// The part at a path such as "/error/message"; null when there is none.
Json part(const Json& answer, const std::string& path);

/// The text at a path of an answer that may be anything.
QString text(const http::Response& response, const std::string& path);

}  // namespace reply
