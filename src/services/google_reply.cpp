#include "services/google_reply.h"

#include "services/service_error.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

QString status_name(int status) {
    switch (status) {
        case 400:
            return u"Bad Request"_s;
        case 404:
            return u"Not Found"_s;
        case 429:
            return u"Too Many Requests"_s;
        case 500:
            return u"Internal Server Error"_s;
        case 502:
            return u"Bad Gateway"_s;
        case 503:
            return u"Service Unavailable"_s;
        case 504:
            return u"Gateway Timeout"_s;
        default:
            return u"Unknown"_s;
    }
}

bool contains_any(const QByteArray& body, std::initializer_list<const char*> signs) {
    return std::ranges::any_of(signs, [&](const char* sign) { return body.contains(sign); });
}

}  // namespace

namespace google_reply {

bool refuses_key(const http::Response& response) {
    if (lacks_service(response)) return false;
    if (response.status == 401 || response.status == 403) return true;
    if (response.status != 400) return false;
    return response.body.contains("API_KEY_INVALID") || response.body.contains("API key not valid");
}

bool lacks_service(const http::Response& response) {
    return response.status == 403 && contains_any(response.body, {"SERVICE_DISABLED", "API_KEY_SERVICE_BLOCKED",
                                                                  "accessNotConfigured", "it is disabled"});
}

bool is_limit_per_minute(const http::Response& response) {
    const QByteArray body = response.body.toLower();
    return response.status == 429 && contains_any(body, {"perminute", "per minute"}) &&
           !contains_any(body, {"perday", "per day"});
}

QString words(const http::Response& response) { return reply::text(response, "/error/message"); }

QString reason(const http::Response& response) {
    const QString message = words(response);
    return message.isEmpty() ? status_name(response.status) : message;
}

}  // namespace google_reply
