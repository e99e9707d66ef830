#include "services/promotions.h"

#include "foundation/endpoints.h"
#include "foundation/http_client.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

QByteArray fetch(const QString& address, std::chrono::seconds timeout, const std::stop_token& stop) {
    try {
        const http::Response response = http::Client().send(
            {.url = address, .timeout = timeout, .max_response_size = 5'000'000, .max_redirects = 5}, stop);
        return response.status == 200 ? response.body : QByteArray();
    } catch (const http::Error&) {
        return {};
    }
}

}  // namespace

namespace promotions {

Json fetch_promotions(const std::stop_token& stop) {
    const Json promos = json::try_parse(fetch(endpoints::vendor() + u"/api/promo.php"_s, 5s, stop));
    return promos.is_array() ? promos : Json();
}

QByteArray fetch_picture(const QUrl& address, const std::stop_token& stop) {
    return fetch(QString::fromLatin1(address.toEncoded()), 10s, stop);
}

}  // namespace promotions
