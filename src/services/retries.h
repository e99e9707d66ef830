#pragma once

#include "foundation/http_client.h"

#include <functional>

/// Asks a service up to three times, with a growing pause, while it is overloaded or the connection fails. One that has
/// given no answer for two minutes is not asked again.
/// What still fails then comes as it is: the last answer or ServiceError. `notice` hears why an attempt is repeated.
http::Response ask_patiently(const std::function<http::Response()>& ask,
                             const std::function<bool(int status)>& is_overload,
                             const std::function<void(const QString&)>& notice = {});
