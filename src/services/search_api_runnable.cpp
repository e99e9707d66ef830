#include "services/search_api_runnable.h"

#include "foundation/endpoints.h"
#include "services/google_reply.h"
#include "services/service_connection.h"
#include "services/service_error.h"

#include <QUrl>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// A page of another kind may answer in the service's place, such as the sign-in page of a hotel's network.
bool is_search_result(const Json& answer) {
    return json::to_text(reply::part(answer, "/kind")) == "customsearch#search"_L1 ||
           reply::part(answer, "/items").is_array();
}

}  // namespace

BackgroundTask::Report SearchApiRunnable::execute() {
    if (api_key_.isEmpty()) return verdict(false, u"Search API Key cannot be empty."_s);
    if (cx_.isEmpty()) return verdict(false, u"Search Engine ID (cx) cannot be empty."_s, SearchField::Engine);

    ServiceConnection connection(api_key_);
    const QString engine = QString::fromLatin1(QUrl::toPercentEncoding(cx_));
    const http::Response response = connection.send({
        .url = endpoints::search() + "/customsearch/v1?key="_L1 + connection.key_in_address() + "&cx="_L1 + engine +
               "&q=test&num=1"_L1,
        .silence = 30s,
    });
    if (response.status != 200) return refusal(response);
    if (!is_search_result(reply::parse(response)))
        throw ServiceError(TaskError::UnreadableReply, u"The service's reply is not what was asked for."_s);
    return verdict(true, u"Key and Engine ID are valid!"_s);
}

BackgroundTask::Report SearchApiRunnable::failure(const TaskError& error) {
    return verdict(false, u"An unexpected error occurred: "_s + error.message);
}

BackgroundTask::Report SearchApiRunnable::refusal(const http::Response& response) const {
    const QString words = google_reply::words(response);
    // An invalid key has the status of a wrong engine id, but the user must correct another field.
    if (google_reply::refuses_key(response) || google_reply::lacks_service(response))
        return verdict(false, with_reason(u"Permission Denied. Check API key or ensure the API is enabled."_s, words));
    if (response.status == 400)
        return verdict(false, with_reason(u"Bad Request. Check the Search Engine ID (cx)."_s, words),
                       SearchField::Engine);
    return verdict(false, u"An error occurred: "_s + google_reply::reason(response));
}

BackgroundTask::Report SearchApiRunnable::verdict(bool valid, const QString& message, SearchField to_correct) const {
    return [=, this] { emit signal_holder->validation_finished(valid, message, to_correct); };
}
