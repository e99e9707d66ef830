#include "services/service_connection.h"

#include "foundation/task_pools.h"
#include "services/service_error.h"

#include <QUrl>

using namespace Qt::StringLiterals;

namespace {

// Limits how long a service can keep sending, because the next requests have to wait for the response.
constexpr std::chrono::minutes RESPONSE_TIMEOUT{5};
constexpr qsizetype MAX_RESPONSE_SIZE = 20'000'000;

QString url_encoded(const QString& key) { return QString::fromLatin1(QUrl::toPercentEncoding(key)); }

/// Returns `text` with each occurrence of the key replaced by "***".
QString without_key(QString text, const QString& key) {
    for (const QString& secret : {key, url_encoded(key)})
        if (!secret.isEmpty()) text.replace(secret, u"***"_s);
    return text;
}

}  // namespace

QString ServiceConnection::key_in_url() const { return url_encoded(key_); }

http::Response ServiceConnection::send(http::Request request) {
    request.response_timeout = RESPONSE_TIMEOUT;
    request.max_response_size = MAX_RESPONSE_SIZE;
    try {
        http::Response response = client_.send(request, pools::shutdown_token());
        // Leave successful responses unchanged, because a short key could also be part of a word in them.
        if (response.status != 200) response.body = without_key(QString::fromUtf8(response.body), key_).toUtf8();
        return response;
    } catch (const http::Error& error) {
        throw ServiceError(error);
    }
}
