#pragma once

#include "foundation/http_client.h"

#include <QString>

/// What the answers of Google's services have in common.
namespace google_reply {

/// Whether the key is the trouble. An invalid one comes back as a bad request, and only the reason tells.
bool refuses_key(const http::Response& response);

/// Whether the service must first be switched on for the key, which is a good one.
bool lacks_service(const http::Response& response);

/// Whether too much was asked within a minute, not within a day.
bool is_limit_per_minute(const http::Response& response);

/// What the service says about a failure; may be empty.
QString words(const http::Response& response);

/// The same, else the status' own name, else "Unknown".
QString reason(const http::Response& response);

}  // namespace google_reply
