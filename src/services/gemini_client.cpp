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

constexpr int MOST_PAGES = 50;  // of the list of models, which has a few: one without an end is none

void append_compatible(const Json& models, QStringList& names) {
    for (const Json& model : models) {
        const Json methods = reply::part(model, "/supportedGenerationMethods");
        if (std::find(methods.begin(), methods.end(), "generateContent") != methods.end())
            names.append(json::to_text(reply::part(model, "/name")));
    }
}

}  // namespace

QByteArray GeminiClient::content(Json parts) {
    Json body;
    body["contents"][0]["parts"] = std::move(parts);
    return QByteArray::fromStdString(body.dump());
}

http::Response GeminiClient::generate_content(const QString& model, const QByteArray& content,
                                              const std::function<void(const QString&)>& notice) {
    const QString path = QString::fromLatin1(QUrl::toPercentEncoding(model, "/"));
    const http::Request request{
        .method = "POST",
        .url = endpoints::gemini() + "/v1beta/"_L1 + path + ":generateContent?key="_L1 + connection_.key_in_address(),
        .headers = {{"Content-Type", "application/json"}},
        .body = content,
        .silence = 120s,
    };
    return ask_patiently([&] { return connection_.send(request); }, [](int status) { return status == 503; }, notice);
}

QStringList GeminiClient::compatible_models() {
    QStringList names;
    QString page;
    QString page_before;
    int pages = 0;
    do {
        QString url = endpoints::gemini() + "/v1beta/models?key="_L1 + connection_.key_in_address();
        if (!page.isEmpty()) url += "&pageToken="_L1 + QString::fromLatin1(QUrl::toPercentEncoding(page));
        const http::Response response = connection_.send({.url = url, .silence = 30s});
        if (response.status != 200) throw refusal(response);
        const Json list = reply::parse(response);
        append_compatible(reply::part(list, "/models"), names);
        page_before = std::exchange(page, json::to_text(reply::part(list, "/nextPageToken")));
    } while (!page.isEmpty() && page != page_before && ++pages < MOST_PAGES);
    return names;
}

ServiceError GeminiClient::refusal(const http::Response& response) {
    const QString words = google_reply::words(response);
    if (google_reply::lacks_service(response))
        return {TaskError::ServiceDisabled, u"Gemini is not switched on for this API key."_s, words};
    if (google_reply::refuses_key(response))
        return {TaskError::KeyRefused, u"Gemini refused the API key; please check it in the Settings page."_s, words};
    if (google_reply::is_limit_per_minute(response))
        return {TaskError::TooManyRequests,
                u"Gemini got too many requests within a minute; please try again in a minute."_s, words};
    if (response.status == 429)
        return {TaskError::QuotaUsedUp, u"Your Gemini quota is used up; please try again later."_s, words};
    const QString message = u"Gemini answered with status %1: %2"_s.arg(response.status);
    return {response.status == 400 ? TaskError::BadRequest : TaskError::ServiceTrouble,
            message.arg(google_reply::reason(response))};
}
