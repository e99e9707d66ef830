#pragma once

#include "foundation/http_client.h"

#include <QString>

/// Requests to one service with one key. A refusal never repeats the key: "***" stands instead. An answer with
/// status 200 comes as it is. The end of the program ends a request at once.
class ServiceConnection {
public:
    explicit ServiceConnection(const QString& key) : key_(key) {}

    const QString& key() const { return key_; }
    QString key_in_address() const;  ///< encoded as the value of a query

    /// The answer, whatever its status. Throws ServiceError when there is none.
    http::Response send(http::Request request);

private:
    QString key_;
    http::Client client_;
};
