#pragma once

#include "foundation/http_client.h"

#include <QString>

/// HTTP connection to a web service that requires an API key. In error responses, replaces the key with "***". Cancels
/// requests when the program shuts down.
class ServiceConnection {
public:
    explicit ServiceConnection(const QString& key) : key_(key) {}

    const QString& key() const { return key_; }
    QString key_in_url() const;  ///< the key, percent-encoded for a URL query

    /// Returns the response, whatever its status. Throws a ServiceError if no complete response arrives.
    http::Response send(http::Request request);

private:
    QString key_;
    http::Client client_;
};
