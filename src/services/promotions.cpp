#include "services/promotions.h"

#include "foundation/endpoints.h"
#include "foundation/http_client.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

QByteArray fetch(const QString& address, std::chrono::seconds deadline, const std::stop_token& stop) {
    try {
        const http::Response response = http::Client().send(
            {.url = address, .deadline = deadline, .answer_size = 5'000'000, .redirections = 5}, stop);
        return response.status == 200 ? response.body : QByteArray();
    } catch (const http::Error&) {
        return {};
    }
}

}  // namespace

namespace promotions {

Json of_today(const std::stop_token& stop) {
    const Json promos = json::try_parse(fetch(endpoints::maker() + u"/api/promo.php"_s, 5s, stop));
    return promos.is_array() ? promos : Json();
}

QByteArray picture(const QUrl& address, const std::stop_token& stop) {
    return fetch(QString::fromLatin1(address.toEncoded()), 10s, stop);
}

}  // namespace promotions
