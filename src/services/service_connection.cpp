#include "services/service_connection.h"

#include "foundation/task_pools.h"
#include "services/service_error.h"

#include <QUrl>

using namespace Qt::StringLiterals;

namespace {

// Requests wait for one another: a service that never stops sending would hold up all that come after it.
constexpr std::chrono::minutes LONGEST_ANSWER{5};
constexpr qsizetype LARGEST_ANSWER = 20'000'000;

QString for_address(const QString& key) { return QString::fromLatin1(QUrl::toPercentEncoding(key)); }

/// The text with "***" wherever it repeats the key.
QString without_key(QString text, const QString& key) {
    for (const QString& secret : {key, for_address(key)})
        if (!secret.isEmpty()) text.replace(secret, u"***"_s);
    return text;
}

}  // namespace

QString ServiceConnection::key_in_address() const { return for_address(key_); }

http::Response ServiceConnection::send(http::Request request) {
    request.answer_time = LONGEST_ANSWER;
    request.answer_size = LARGEST_ANSWER;
    try {
        http::Response response = client_.send(request, pools::shutdown_token());
        // In the texts that were asked for, a short key may be part of a word.
        if (response.status != 200) response.body = without_key(QString::fromUtf8(response.body), key_).toUtf8();
        return response;
    } catch (const http::Error& error) {
        throw ServiceError(error);
    }
}
