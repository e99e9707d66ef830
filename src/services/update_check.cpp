#include "services/update_check.h"

#include "foundation/app_meta.h"
#include "foundation/clock.h"
#include "foundation/endpoints.h"
#include "foundation/http_client.h"
#include "foundation/json.h"
#include "foundation/machine_names.h"
#include "foundation/task_result.h"
#include "foundation/text.h"
#include "store/records/option_values.h"

#include <QMessageAuthenticationCode>
#include <QRandomGenerator>
#include <QSysInfo>
#include <QUrl>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

QString generate_nonce() {
    std::array<quint32, 4> random{};
    QRandomGenerator::system()->generate(random.begin(), random.end());
    return QString::fromLatin1(QByteArray(reinterpret_cast<const char*>(random.data()), sizeof(random)).toHex());
}

QString platform() {
    const QString kernel = QSysInfo::kernelType();
    return kernel == u"winnt" ? u"win32"_s : kernel;
}

QByteArray request_body() {
    const QString timestamp = QString::number(clock_time::now().time_since_epoch() / 1s);
    const QString nonce = generate_nonce();
    const QByteArray key = endpoints::vendor_key().toUtf8();
    const QByteArray signed_text =
        QStringList{endpoints::vendor_key(), timestamp, nonce, AppMeta::VERSION}.join(u':').toUtf8();
    const QByteArray signature = QMessageAuthenticationCode::hash(signed_text, key, QCryptographicHash::Sha256).toHex();
    Json body = Json::object();
    body["app_name"] = json::from_text(AppMeta::NAME_BOTH);
    body["current_version"] = json::from_text(AppMeta::VERSION);
    body["timestamp"] = json::from_text(timestamp);
    body["nonce"] = json::from_text(nonce);
    body["signature"] = signature.toStdString();
    body["system_info"] = {{"current_version", json::from_text(AppMeta::VERSION)},
                           {"platform", json::from_text(platform())},
                           {"architecture", json::from_text(machine_names().machine)}};
    return json::dump_line(body);
}

QString text_of(const Json& record, const char* key) {
    const auto member = record.find(key);
    if (member == record.end() || member->is_null()) return {};
    return member->is_string() ? json::to_text(*member) : QString::fromStdString(member->dump());
}

QString describe(const http::Error& error) {
    switch (error.failure()) {
        case http::Failure::TimedOut:
            return u"Request timed out - please check your connection"_s;
        case http::Failure::Untrusted:
            return u"SSL verification failed - connection may not be secure"_s;
        case http::Failure::Unreachable:
        case http::Failure::ConnectionLost:
            return u"Connection error - please check your internet connection"_s;
        default:
            return u"Unexpected error: "_s + error.message();
    }
}

/// Returns whether the address is a valid HTTPS URL. With plain HTTP, the download could be altered in transit.
bool is_safe_link(const QUrl& address) { return text::is_web_address(address) && address.scheme() == u"https"; }

[[noreturn]] void fail(const QString& message) { throw TaskFailure(TaskError::ServiceFailure, message); }

http::Response send_request(const std::stop_token& stop) {
    try {
        return http::Client().send({.method = "POST",
                                    .url = endpoints::vendor() + u"/api/check_updates.php"_s,
                                    .headers = {{"User-Agent", (AppMeta::NAME_BOTH + u'/' + AppMeta::VERSION).toUtf8()},
                                                {"Content-Type", "application/json"}},
                                    .body = request_body(),
                                    .timeout = 60s,
                                    .idle_timeout = 10s,
                                    .max_response_size = 1'000'000},
                                   stop);
    } catch (const http::Error& error) {
        fail(describe(error));
    }
}

Json parse(const QByteArray& body) {
    try {
        return json::parse(body);
    } catch (const Json::exception& error) {
        fail(u"Invalid server response format: "_s + QString::fromUtf8(error.what()));
    }
}

}  // namespace

namespace update_check {

bool is_configured() { return !endpoints::vendor().isEmpty() && !endpoints::vendor_key().isEmpty(); }

std::optional<Update> find(const std::stop_token& stop) {
    if (!is_configured()) fail(u"Update check is not configured"_s);
    const http::Response response = send_request(stop);
    if (response.status != 200) fail(u"Server error: HTTP %1"_s.arg(response.status));
    const Json record = parse(response.body);
    if (!record.is_object()) fail(u"Unexpected error: the server's response was invalid"_s);
    // The server may send a number or a string instead of a boolean.
    if (!option_values::is_truthy(record.value("update_available", Json(false)))) return std::nullopt;

    const QString download = text_of(record, "download_url");
    const Update update{text_of(record, "latest_version"), text_of(record, "changelog"),
                        is_safe_link(QUrl(download, QUrl::StrictMode)) ? download : QString()};
    if (update.latest_version.isEmpty()) fail(u"The update server reported no version number"_s);
    return update;
}

}  // namespace update_check
