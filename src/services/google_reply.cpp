#include "services/google_reply.h"

#include "services/service_error.h"

using namespace Qt::StringLiterals;

namespace {

QString status_name(int status) {
    switch (status) {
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

}  // namespace

namespace google_reply {

bool refuses_key(const http::Response& response) {
    if (response.status == 401 || response.status == 403) return true;
    if (response.status != 400) return false;
    return response.body.contains("API_KEY_INVALID") || response.body.contains("API key not valid");
}

QString reason(const http::Response& response) {
    const QString message = reply::text(response, "/error/message");
    return message.isEmpty() ? status_name(response.status) : message;
}

}  // namespace google_reply
