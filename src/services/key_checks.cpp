#include "services/key_checks.h"

#include "foundation/endpoints.h"
#include "services/gemini_client.h"
#include "services/google_reply.h"

#include <QUrl>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

QString gemini_problem(const TaskError& error) {
    if (error.kind == TaskError::KeyRefused)
        return with_reason(u"Invalid API Key. (Error: PermissionDenied)"_s, error.words);
    return u"The key could not be checked: "_s + with_reason(error);
}

QString deepl_key_problem(const TaskError& error) {
    if (error.kind == TaskError::KeyRefused)
        return with_reason(u"Authentication failed. Key is invalid."_s, error.words);
    if (is_connection_failure(error.kind)) return u"Network error: "_s + error.message;
    if (error.kind == TaskError::QuotaUsedUp)
        return with_reason(u"Quota exceeded. Please check your DeepL plan."_s, error.words);
    if (error.kind == TaskError::TooManyRequests)
        return with_reason(u"Too many requests. Please try again later."_s, error.words);
    return u"An unexpected error occurred: "_s + with_reason(error);
}

QString search_problem(const TaskError& error) { return u"An unexpected error occurred: "_s + error.message; }

/// A page of another kind may answer in the service's place, such as the sign-in page of a hotel's network.
void expect_search_result(const http::Response& response) {
    const Json answer = reply::parse(response);
    if (json::to_text(reply::part(answer, "/kind")) != "customsearch#search"_L1 &&
        !reply::part(answer, "/items").is_array())
        throw ServiceError(TaskError::UnreadableReply, u"The service's reply is not what was asked for."_s);
}

ServiceError search_refusal(const http::Response& response) {
    const QString words = google_reply::words(response);
    // An invalid key has the status of a wrong engine id, but the user must correct another field.
    if (google_reply::refuses_key(response) || google_reply::lacks_service(response))
        return {TaskError::KeyRefused,
                with_reason(u"Permission Denied. Check API key or ensure the API is enabled."_s, words)};
    if (response.status == 400)
        return {TaskError::BadRequest, with_reason(u"Bad Request. Check the Search Engine ID (cx)."_s, words)};
    return {TaskError::ServiceTrouble, u"An error occurred: "_s + google_reply::reason(response)};
}

}  // namespace

namespace key_checks {

QStringList gemini(const QString& key) {
    const QStringList models = explained(gemini_problem, [&] { return GeminiClient(key).compatible_models(); });
    if (models.isEmpty())
        throw ServiceError(TaskError::ServiceDisabled, u"API key is valid, but no compatible models were found."_s);
    return models;
}

UsageData deepl(const QString& key) {
    return explained(deepl_key_problem, [&] { return DeepLClient(key).usage(); });
}

void search(const QString& key, const QString& engine) {
    const http::Response response = explained(search_problem, [&] {
        ServiceConnection connection(key);
        http::Response answer = connection.send({
            .url = endpoints::search() + "/customsearch/v1?key="_L1 + connection.key_in_address() + "&cx="_L1 +
                   QString::fromLatin1(QUrl::toPercentEncoding(engine)) + "&q=test&num=1"_L1,
            .silence = 30s,
        });
        if (answer.status == 200) expect_search_result(answer);
        return answer;
    });
    if (response.status != 200) throw search_refusal(response);
}

}  // namespace key_checks
