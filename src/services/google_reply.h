#pragma once

#include "foundation/http_client.h"

#include <QString>

/// Error details in the responses of Google's services.
namespace google_reply {

/// Returns whether the service rejected the API key. Google may report an invalid key with status 400, like any
/// other bad request, so this also checks the response's body.
bool is_key_invalid(const http::Response& response);

/// Returns whether the request failed because the service is not enabled for the API key.
bool is_api_disabled(const http::Response& response);

/// Returns whether the request exceeded the limit per minute rather than the daily limit.
bool is_limit_per_minute(const http::Response& response);

/// Returns the service's own error message; may be empty.
QString raw_message(const http::Response& response);

/// Returns the service's own error message. If there is none, returns the name of the HTTP status or "Unknown".
QString reason(const http::Response& response);

}  // namespace google_reply
