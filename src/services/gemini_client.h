#pragma once

#include "foundation/json.h"
#include "services/service_connection.h"
#include "services/service_error.h"

#include <QStringList>

#include <functional>

/// The generative-language service, asked with one key.
class GeminiClient {
public:
    explicit GeminiClient(const QString& api_key) : connection_(api_key) {}

    /// The body of a generateContent request whose content has these parts.
    static QByteArray content(Json parts);

    /// The answer to generateContent, whatever its status. An overload is tried again, which `notice` hears about.
    http::Response generate_content(const QString& model, const QByteArray& content,
                                    const std::function<void(const QString&)>& notice = {});

    /// The names of the models that can generate content, in the service's order.
    QStringList compatible_models();

    /// What an answer other than 200 means.
    static ServiceError refusal(const http::Response& response);

private:
    ServiceConnection connection_;
};
