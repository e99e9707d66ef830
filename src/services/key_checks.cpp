/*
 * Checks keys by sending real requests to their services. Each check runs its request inside
 * with_user_message(), which is given a function that words the error for that service. Errors
 * thrown outside that call, for a Gemini key without models and for a failed search status,
 * already carry their final text and so bypass this wording.
 */
#include "services/key_checks.h"

#include "foundation/endpoints.h"
#include "services/gemini_client.h"
#include "services/google_reply.h"

#include <QUrl>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

QString gemini_problem(const TaskError& error) {
    if (error.kind == TaskError::KeyRejected)
        return with_reason(u"Invalid API Key. (Error: PermissionDenied)"_s, error.raw_message);
    return u"The key could not be checked: "_s + with_reason(error);
}

// DeepLClient reports KeyRejected for status 401 or 403, QuotaExceeded for 456 and TooManyRequests
// for 429. Other service errors, such as a status 500, get the general wording.
QString deepl_key_problem(const TaskError& error) {
    if (error.kind == TaskError::KeyRejected)
        return with_reason(u"Authentication failed. Key is invalid."_s, error.raw_message);
    if (is_connection_failure(error.kind)) return u"Network error: "_s + error.message;
    if (error.kind == TaskError::QuotaExceeded)
        return with_reason(u"Quota exceeded. Please check your DeepL plan."_s, error.raw_message);
    if (error.kind == TaskError::TooManyRequests)
        return with_reason(u"Too many requests. Please try again later."_s, error.raw_message);
    return u"An unexpected error occurred: "_s + with_reason(error);
}

QString search_problem(const TaskError& error) { return u"An unexpected error occurred: "_s + error.message; }

/// Throws a ServiceError if the response is not a search result but, for example, the sign-in page of a hotel's Wi-Fi.
void require_search_result(const http::Response& response) {
    const Json answer = reply::parse(response);
    // Either sign is enough, the `kind` of a search result or an `items` array, so a result
    // without hits and `items` still passes by its `kind`.
    if (json::to_text(reply::value_at(answer, "/kind")) != "customsearch#search"_L1 &&
        !reply::value_at(answer, "/items").is_array())
        throw ServiceError(TaskError::InvalidResponse, u"The service returned an unexpected response."_s);
}

ServiceError search_error(const http::Response& response) {
    const QString raw_message = google_reply::raw_message(response);
    // Google can return the same status for an invalid key and a wrong search engine ID. Distinguish them, so that the
    // message names the field that the user must correct.
    if (google_reply::is_key_invalid(response) || google_reply::is_api_disabled(response))
        return {TaskError::KeyRejected,
                with_reason(u"Permission Denied. Check API key or ensure the API is enabled."_s, raw_message)};
    // Comes after the key checks, because Google also uses 400 for an invalid key; what remains
    // points to the engine ID.
    if (response.status == 400)
        return {TaskError::BadRequest, with_reason(u"Bad Request. Check the Search Engine ID (cx)."_s, raw_message)};
    return {TaskError::ServiceFailure, u"An error occurred: "_s + google_reply::reason(response)};
}

}  // namespace

namespace key_checks {

QStringList check_gemini_key(const QString& key) {
    const QStringList models = with_user_message(gemini_problem, [&] { return GeminiClient(key).compatible_models(); });
    if (models.isEmpty())
        throw ServiceError(TaskError::ServiceDisabled, u"API key is valid, but no compatible models were found."_s);
    return models;
}

UsageData check_deepl_key(const QString& key) {
    return with_user_message(deepl_key_problem, [&] { return DeepLClient(key).usage(); });
}

void check_search_key(const QString& key, const QString& engine) {
    const http::Response response = with_user_message(search_problem, [&] {
        ServiceConnection connection(key);
        // Percent-encoding turns a ":" in the engine ID into %3A and keeps an "&" from starting
        // another parameter. One result is enough for the check.
        http::Response answer = connection.send({
            .url = endpoints::search() + "/customsearch/v1?key="_L1 + connection.key_in_url() + "&cx="_L1 +
                   QString::fromLatin1(QUrl::toPercentEncoding(engine)) + "&q=test&num=1"_L1,
            .idle_timeout = 30s,
        });
        // Only a 200 is examined here. Other statuses leave the lambda as they are, so that
        // search_error() can tell a bad key from a wrong engine ID.
        if (answer.status == 200) require_search_result(answer);
        return answer;
    });
    if (response.status != 200) throw search_error(response);
}

}  // namespace key_checks
