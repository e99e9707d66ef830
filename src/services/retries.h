#pragma once

#include "foundation/http_client.h"

#include <functional>

/// Sends a request and returns the response. If the service is overloaded or the connection fails, retries up to twice,
/// with growing delays, and calls `on_retry` with the reason before each retry. Once two minutes have passed, a failed
/// connection is not retried. If all attempts fail, returns the last response or throws the last ServiceError.
http::Response send_with_retries(const std::function<http::Response()>& send,
                                 const std::function<bool(int status)>& is_overload,
                                 const std::function<void(const QString&)>& on_retry = {});
