#pragma once

#include "foundation/json.h"
#include "services/service_connection.h"
#include "services/service_error.h"

#include <QStringList>

#include <functional>

/// Client that sends requests to Google's Gemini API, all with the same API key.
class GeminiClient {
public:
    explicit GeminiClient(const QString& api_key) : connection_(api_key) {}

    /// Returns the body of a generateContent request with the given content parts.
    static QByteArray request_body(Json parts);

    /// Sends a generateContent request and returns the response, whatever its status. Retries if the service is
    /// overloaded or the connection fails, and calls `on_retry` with the reason.
    http::Response generate_content(const QString& model, const QByteArray& body,
                                    const std::function<void(const QString&)>& on_retry = {});

    /// Returns the names of the models that can generate content, in the service's order.
    QStringList compatible_models();

    /// Converts a response with a status other than 200 to an error with a message for the user.
    static ServiceError error_from(const http::Response& response);

private:
    ServiceConnection connection_;
};
