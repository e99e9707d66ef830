/*
 * Sends usage and translation requests to DeepL and turns the replies into figures or texts. Both
 * public methods go through send(), which picks the host and adds the key, and then through
 * read(), which throws for a status other than 200. Only translate() retries when the service is
 * overloaded.
 */
#include "services/deepl_client.h"

#include "foundation/endpoints.h"
#include "services/retries.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

ServiceError deepl_error(const http::Response& response) {
    const QString raw_message = reply::text_at(response, "/message");
    switch (response.status) {
        case 401:
        case 403:
            return {TaskError::KeyRejected, u"DeepL rejected the API key; please check it in the Settings page."_s,
                    raw_message};
        case 456:
            return {TaskError::QuotaExceeded, u"Your DeepL character quota is used up; please check your DeepL plan."_s,
                    raw_message};
        case 429:
            return {TaskError::TooManyRequests, u"Too many requests to DeepL; please try again later."_s, raw_message};
        // Status 500 without a message gives "DeepL returned status 500."; otherwise DeepL's own
        // text becomes the message and is not stored a second time as the raw message.
        default:
            return {TaskError::ServiceFailure,
                    raw_message.isEmpty() ? u"DeepL returned status %1."_s.arg(response.status) : raw_message};
    }
}

// The used-up quota, status 456, is below 500 and so is not retried; waiting briefly would not
// restore it.
bool is_overload(int status) { return status == 429 || status >= 500; }

Json read(const http::Response& response) {
    if (response.status != 200) throw deepl_error(response);
    return reply::parse(response);
}

ServiceError unexpected_response() { return {TaskError::InvalidResponse, u"DeepL returned an unexpected response."_s}; }

qint64 number(const Json& usage, const char* name) {
    if (!usage.contains(name)) throw unexpected_response();
    // A field that is present but not an integer, such as null, counts as 0; for the limit, this
    // means no limit.
    return usage[name].is_number_integer() ? usage[name].get<qint64>() : 0;
}

}  // namespace

double UsageData::percentage() const {
    return character_limit > 0 ? double(character_count) / double(character_limit) * 100 : 0;
}

// Cuts off the fraction, so 99.9 gives 99 and the bar is not full before the limit is reached; 120
// is clamped to 100.
int UsageData::bar_value() const { return int(qBound(0.0, percentage(), 100.0)); }

UsageData::Level UsageData::level() const {
    if (percentage() > 90) return Level::NearlyAll;
    return percentage() > 70 ? Level::High : Level::Low;
}

// Takes the request by value, so that each retry in translate() adds the Authorization header to a
// fresh copy instead of piling up headers.
http::Response DeepLClient::send(http::Request request, const QString& path) {
    const bool free_plan = connection_.key().endsWith(":fx"_L1);
    request.url = endpoints::deepl(free_plan) + path;
    request.headers.append({"Authorization", "DeepL-Auth-Key " + connection_.key().toUtf8()});
    return connection_.send(request);
}

UsageData DeepLClient::usage() {
    const Json usage = read(send({.idle_timeout = 30s}, u"/v2/usage"_s));
    return {number(usage, "character_count"), number(usage, "character_limit")};
}

QStringList DeepLClient::translate(const QStringList& texts, const QString& source, const QString& target) {
    Json body;
    body["text"] = Json::array();
    for (const QString& text : texts) body["text"].push_back(json::from_text(text));
    body["source_lang"] = json::from_text(source);
    body["target_lang"] = json::from_text(target);

    const http::Request request{.method = "POST",
                                .headers = {{"Content-Type", "application/json"}},
                                .body = QByteArray::fromStdString(body.dump()),
                                .idle_timeout = 60s};
    const Json answer = read(send_with_retries([&] { return send(request, u"/v2/translate"_s); }, is_overload));
    QStringList translated;
    for (const Json& translation : reply::value_at(answer, "/translations")) {
        const Json text = reply::value_at(translation, "/text");
        if (!text.is_string()) throw unexpected_response();
        translated.append(json::to_text(text));
    }
    // Callers pair texts and translations by position, so a missing or extra one would shift texts
    // to the wrong fields.
    if (translated.size() != texts.size()) throw unexpected_response();
    // Reject empty translations unless the source is blank, too: they would erase the listing's texts.
    for (qsizetype i = 0; i < texts.size(); ++i)
        if (translated[i].trimmed().isEmpty() && !texts[i].trimmed().isEmpty()) throw unexpected_response();
    return translated;
}
