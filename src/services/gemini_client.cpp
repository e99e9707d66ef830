/*
 * Builds and sends Gemini generation requests and lists the models that can generate content.
 * generate_content() hands back the response whatever its status, so its caller must check it and
 * can pass a failed one to error_from(); compatible_models() does this itself and throws. Both put
 * the key in the URL.
 */
#include "services/gemini_client.h"

#include "foundation/endpoints.h"
#include "services/google_reply.h"
#include "services/retries.h"

#include <QUrl>

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr int MAX_PAGES = 50;  // prevents an endless loop; the list of models has far fewer pages

void append_compatible(const Json& models, QStringList& names) {
    for (const Json& model : models) {
        const Json methods = reply::value_at(model, "/supportedGenerationMethods");
        if (std::find(methods.begin(), methods.end(), "generateContent") != methods.end())
            names.append(json::to_text(reply::value_at(model, "/name")));
    }
}

}  // namespace

QByteArray GeminiClient::request_body(Json parts) {
    Json body;
    body["contents"][0]["parts"] = std::move(parts);
    return QByteArray::fromStdString(body.dump());
}

http::Response GeminiClient::generate_content(const QString& model, const QByteArray& body,
                                              const std::function<void(const QString&)>& on_retry) {
    // Keeps slashes, so that a name such as "models/abc" stays two path segments; the URL below
    // adds no "models/" itself.
    const QString path = QString::fromLatin1(QUrl::toPercentEncoding(model, "/"));
    const http::Request request{
        .method = "POST",
        .url = endpoints::gemini() + "/v1beta/"_L1 + path + ":generateContent?key="_L1 + connection_.key_in_url(),
        .headers = {{"Content-Type", "application/json"}},
        .body = body,
        .idle_timeout = 120s,
    };
    // Status 503 is the only one that counts as an overload here; a 429 goes back to the caller at
    // once.
    return send_with_retries([&] { return connection_.send(request); }, [](int status) { return status == 503; },
                             on_retry);
}

QStringList GeminiClient::compatible_models() {
    QStringList names;
    QString page;
    QString previous_page;
    int pages = 0;
    // Follows nextPageToken until it is empty. A token equal to the one just used ends the loop,
    // too; tokens that alternate, such as A, B, A, are stopped by MAX_PAGES after 50 requests. The
    // names found so far are then returned without an error.
    do {
        QString url = endpoints::gemini() + "/v1beta/models?key="_L1 + connection_.key_in_url();
        if (!page.isEmpty()) url += "&pageToken="_L1 + QString::fromLatin1(QUrl::toPercentEncoding(page));
        const http::Response response = connection_.send({.url = url, .idle_timeout = 30s});
        if (response.status != 200) throw error_from(response);
        const Json list = reply::parse(response);
        append_compatible(reply::value_at(list, "/models"), names);
        previous_page = std::exchange(page, json::to_text(reply::value_at(list, "/nextPageToken")));
    } while (!page.isEmpty() && page != previous_page && ++pages < MAX_PAGES);
    return names;
}

// The order matters: a 429 for the limit per minute must be recognized before the general 429,
// which reports a used-up quota, and a 400 for an invalid key before the general BadRequest.
ServiceError GeminiClient::error_from(const http::Response& response) {
    const QString raw_message = google_reply::raw_message(response);
    if (google_reply::is_api_disabled(response))
        return {TaskError::ServiceDisabled, u"The Gemini API is not enabled for this API key."_s, raw_message};
    if (google_reply::is_key_invalid(response))
        return {TaskError::KeyRejected, u"Gemini rejected the API key; please check it in the Settings page."_s,
                raw_message};
    if (google_reply::is_limit_per_minute(response))
        return {TaskError::TooManyRequests,
                u"Too many requests to Gemini within a minute; please try again in a minute."_s, raw_message};
    if (response.status == 429)
        return {TaskError::QuotaExceeded, u"Your Gemini quota is used up; please try again later."_s, raw_message};
    // The service's text is filled in last, so that a "%1" inside it is not taken for a
    // placeholder.
    const QString message = u"Gemini returned status %1: %2"_s.arg(response.status);
    return {response.status == 400 ? TaskError::BadRequest : TaskError::ServiceFailure,
            message.arg(google_reply::reason(response))};
}
