#pragma once

#include "foundation/http_client.h"

#include <QString>

/// What the answers of Google's services have in common.
namespace google_reply {

/// Whether the key is the trouble. An invalid one comes back as a bad request, and only the reason tells.
bool refuses_key(const http::Response& response);

/// The message of a failure, else the status' own name, else "Unknown".
QString reason(const http::Response& response);

}  // namespace google_reply
