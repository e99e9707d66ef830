#include "services/service_connection.h"

#include "foundation/task_pools.h"
#include "services/service_error.h"

#include <QUrl>

QString ServiceConnection::key_in_address() const { return QString::fromLatin1(QUrl::toPercentEncoding(key_)); }

http::Response ServiceConnection::send(const http::Request& request) {
    try {
        http::Response response = client_.send(request, pools::shutdown_token());
        for (const QByteArray& secret : {key_.toUtf8(), key_in_address().toLatin1()})
            if (!secret.isEmpty()) response.body.replace(secret, "***");
        return response;
    } catch (const http::Error& error) {
        throw ServiceError(error);
    }
}
