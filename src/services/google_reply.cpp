/*
 * Classifies failed responses of Google's services by status and, where that is ambiguous, by
 * texts in the body, and extracts a message for display. The searches run on the raw bytes, so
 * they also work if the body is not valid JSON. A 403 counts either as a disabled service or as an
 * invalid key, never as both.
 */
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

bool contains_any(const QByteArray& body, std::initializer_list<const char*> texts) {
    return std::ranges::any_of(texts, [&](const char* text) { return body.contains(text); });
}

}  // namespace

namespace google_reply {

bool is_key_invalid(const http::Response& response) {
    if (is_api_disabled(response)) return false;
    if (response.status == 401 || response.status == 403) return true;
    if (response.status != 400) return false;
    // Any other 400 is an ordinary bad request, so the body must name the key.
    return response.body.contains("API_KEY_INVALID") || response.body.contains("API key not valid");
}

bool is_api_disabled(const http::Response& response) {
    return response.status == 403 && contains_any(response.body, {"SERVICE_DISABLED", "API_KEY_SERVICE_BLOCKED",
                                                                  "accessNotConfigured", "it is disabled"});
}

bool is_limit_per_minute(const http::Response& response) {
    // Lower case lets "PerMinute" and "per minute" both match. A body that also names a daily
    // limit does not count, because waiting a minute would not help then.
    const QByteArray body = response.body.toLower();
    return response.status == 429 && contains_any(body, {"perminute", "per minute"}) &&
           !contains_any(body, {"perday", "per day"});
}

QString raw_message(const http::Response& response) { return reply::text_at(response, "/error/message"); }

QString reason(const http::Response& response) {
    const QString message = raw_message(response);
    return message.isEmpty() ? status_name(response.status) : message;
}

}  // namespace google_reply
