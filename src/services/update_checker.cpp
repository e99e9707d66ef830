#include "services/update_checker.h"

#include "foundation/app_meta.h"
#include "foundation/clock.h"
#include "foundation/endpoints.h"
#include "foundation/json.h"
#include "foundation/machine_names.h"
#include "foundation/text.h"

#include <QMessageAuthenticationCode>
#include <QNetworkAccessManager>
#include <QNetworkReply>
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
    const QByteArray key = endpoints::maker_key().toUtf8();
    const QByteArray signed_text =
        QStringList{endpoints::maker_key(), timestamp, nonce, AppMeta::VERSION}.join(u':').toUtf8();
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

/// What scripts call true: the service answers in its own manner.
bool is_true(const Json& value) {
    if (value.is_boolean()) return value.get<bool>();
    if (value.is_number()) return value.get<double>() != 0;
    return value.is_string() ? !value.get_ref<const std::string&>().empty() : !value.empty();
}

QString text_of(const Json& record, const char* key) {
    const auto member = record.find(key);
    if (member == record.end() || member->is_null()) return {};
    return member->is_string() ? json::to_text(*member) : QString::fromStdString(member->dump());
}

QString describe(const QNetworkReply& reply) {
    switch (reply.error()) {
        case QNetworkReply::OperationCanceledError:
        case QNetworkReply::TimeoutError:
            return u"Request timed out - please check your connection"_s;
        case QNetworkReply::SslHandshakeFailedError:
            return u"SSL verification failed - connection may not be secure"_s;
        case QNetworkReply::ConnectionRefusedError:
        case QNetworkReply::RemoteHostClosedError:
        case QNetworkReply::HostNotFoundError:
        case QNetworkReply::TemporaryNetworkFailureError:
        case QNetworkReply::NetworkSessionFailedError:
        case QNetworkReply::ProxyConnectionRefusedError:
        case QNetworkReply::ProxyConnectionClosedError:
        case QNetworkReply::ProxyNotFoundError:
        case QNetworkReply::ProxyTimeoutError:
        case QNetworkReply::UnknownNetworkError:
        case QNetworkReply::UnknownProxyError:
            return u"Connection error - please check your internet connection"_s;
        default:
            return u"Unexpected error: "_s + reply.errorString();
    }
}

}  // namespace

UpdateChecker::UpdateChecker(QObject* parent) : QObject(parent), network_(new QNetworkAccessManager(this)) {
    limit_.setSingleShot(true);
    limit_.setInterval(60s);
    connect(&limit_, &QTimer::timeout, this, [this] {
        if (reply_) reply_->abort();
    });
}

UpdateChecker::~UpdateChecker() {
    if (!reply_) return;
    reply_->disconnect(this);
    reply_->abort();
}

bool UpdateChecker::is_configured() { return !endpoints::maker().isEmpty() && !endpoints::maker_key().isEmpty(); }

void UpdateChecker::start() {
    if (is_running()) return;
    if (!is_configured()) {
        emit update_failed(u"Update check is not configured"_s);
        return;
    }
    constexpr qint64 MOST_BYTES = 1'000'000;
    QNetworkRequest request(QUrl(endpoints::maker() + u"/api/check_updates.php"_s));
    request.setHeader(QNetworkRequest::UserAgentHeader, AppMeta::NAME_BOTH + u'/' + AppMeta::VERSION);
    request.setHeader(QNetworkRequest::ContentTypeHeader, u"application/json"_s);
    request.setTransferTimeout(10'000);
    reply_ = network_->post(request, request_body());
    connect(reply_, &QNetworkReply::finished, this, &UpdateChecker::finish);
    connect(reply_, &QNetworkReply::downloadProgress, this, [this](qint64 received, qint64) {
        if (received > MOST_BYTES) reply_->abort();
    });
    limit_.start();
}

void UpdateChecker::finish() {
    limit_.stop();
    const std::unique_ptr<QNetworkReply, void (*)(QNetworkReply*)> reply(
        std::exchange(reply_, nullptr), [](QNetworkReply* done) { done->deleteLater(); });
    const int status = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    if (status != 0 && status != 200) {
        emit update_failed(u"Server error: HTTP %1"_s.arg(status));
    } else if (reply->error() != QNetworkReply::NoError) {
        emit update_failed(describe(*reply));
    } else {
        read_reply(reply->readAll());
    }
}

void UpdateChecker::read_reply(const QByteArray& body) {
    Json record;
    try {
        record = json::parse(body);
    } catch (const Json::exception& error) {
        emit update_failed(u"Invalid server response format: "_s + QString::fromUtf8(error.what()));
        return;
    }
    if (!record.is_object()) {
        emit update_failed(u"Unexpected error: the reply is no record"_s);
        return;
    }
    if (!is_true(record.value("update_available", Json(false)))) {
        emit no_update_available();
        return;
    }
    const QString download = text_of(record, "download_url");
    const Update update{text_of(record, "latest_version"), text_of(record, "changelog"),
                        text::is_web_address(QUrl(download, QUrl::StrictMode)) ? download : QString()};
    if (update.latest_version.isEmpty())
        emit update_failed(u"The update service sent no version"_s);
    else
        emit update_available(update);
}
